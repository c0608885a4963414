/*
 * Shows the home under discussion in a bar and offers actions that depend on whose sale it is. For
 * the member's own disposal the buttons pass finished or begun sentences to the parent through
 * onSend and onWrite. For another home they raise a window-wide command instead, and are drawn
 * only while isShown says that the listings are there to hear it. The close button calls onLetGo
 * and leaves the clearing to the parent.
 */
import { raise } from "../../../shell/houseEvents";
import { SignButton, WordButton } from "../../../ui/primitives/WordButton";
import type { ActivePropertyContext } from "../../../workspace/activePropertyContext";
import { isOwnDisposal } from "../state/activeListing";
import styles from "./ActiveContextBar.module.css";

interface ActiveContextBarProps {
  listing: ActivePropertyContext;
  /** The listings stand open and hear what is asked of the home. */
  isShown: boolean;
  /** Sends a message about the member's own sale. */
  onSend: (text: string) => void;
  /** Begins one. */
  onWrite: (text: string) => void;
  onLetGo: () => void;
}

/** Names the home that the conversation is about, and what can be done with it. */
export function ActiveContextBar({ listing, isShown, onSend, onWrite, onLetGo }: ActiveContextBarProps) {
  const { ref, priceFormatted } = listing;
  // A listing without a title goes by its ref, which then stands both as the name and in the
  // brackets.
  const title = listing.title || ref;
  const isDisposal = isOwnDisposal(listing);
  // Returns a click handler and raises nothing while rendering. The ref goes with the action so
  // that the listener knows which home is meant.
  const ask = (action: string) => () => raise("zq:listings-detail-command", { action, ref });
  return (
    <section className={styles.bar} aria-label="Active property">
      <div className={styles.text}>
        <span className={styles.name}>
          ◆ {isDisposal ? "YOUR DISPOSAL MANDATE (SELLING)" : "ACTIVE PROPERTY"}: {title} ({ref})
          {priceFormatted ? ` · ${priceFormatted}` : ""}
        </span>
        {isDisposal ? (
          <span className={styles.actions}>
            <WordButton
              onClick={() =>
                onSend(`Provide a status and buyer-interest update on my disposal mandate ${ref} (${title}).`)
              }
            >
              REQUEST DESK UPDATE
            </WordButton>
            <WordButton
              onClick={() =>
                onWrite(
                  `I would like to update the asking expectation for my disposal mandate ${ref} (${title}) to AED `,
                )
              }
            >
              UPDATE EXPECTATION
            </WordButton>
          </span>
        ) : isShown ? (
          <span className={styles.actions}>
            <WordButton onClick={ask("book_viewing")}>BOOK VIEWING</WordButton>
            <WordButton onClick={ask("make_offer")}>MAKE OFFER</WordButton>
          </span>
        ) : null}
      </div>
      <SignButton sign="close" label="Clear active property context" onClick={onLetGo} />
    </section>
  );
}
