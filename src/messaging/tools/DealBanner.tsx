/*
 * Draws a strip for the deal linked to a conversation: its names, its status and, if the caller
 * gives a handler, a button that leads to it. The deal is loaded under the conversation's id, and
 * nothing is drawn until a reply says that one is linked.
 */
import { useLoaded } from "../../session/loading/useLoaded";
import { factLine } from "../../ui/primitives/FactLine";
import { SignGlyph } from "../../ui/primitives/SignGlyph";
import { WordButton } from "../../ui/primitives/WordButton";
import styles from "./strips.module.css";
import { readLinkedDeal } from "./toolRequests";

interface DealBannerProps {
  cid: string;
  /** Without it, nothing leads to the deal. */
  onOpenDeal?: () => void;
}

/** The deal that a conversation is about, if there is one. */
export function DealBanner({ cid, onOpenDeal }: DealBannerProps) {
  const { answer: deal } = useLoaded(cid, (signal) => readLinkedDeal(cid, signal), { onReturn: true });
  // Covers a reply still on its way as well as one that isn't linked, even if that one names a
  // project.
  if (!deal?.linked) return null;
  const { project, community, status, execution_ready } = deal;
  // Empty parts drop out of each line: no project, community "Palm", status "Signing" and a ready
  // deal give "Palm" with "Signing · READY".
  return (
    <div className={styles.strip}>
      <span className={styles.deal}>
        <SignGlyph sign="house" size={14} />
      </span>
      <div className={styles.matter}>
        {factLine([project, community]) || "Your deal"}
        <span className={styles.caption}>{factLine([status, execution_ready && "READY"])}</span>
      </div>
      {onOpenDeal ? <WordButton onClick={onOpenDeal}>Open deal →</WordButton> : null}
    </div>
  );
}
