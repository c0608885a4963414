import { useLoaded } from "../../session/loading/useLoaded";
import { askHouse } from "../../session/requests/askHouse";
import { asText } from "../../session/requests/replyFields";
import { asTrue, record } from "../../session/requests/replyRecords";
import { WordButton } from "../../ui/primitives/WordButton";
import { useEvery } from "../../ui/timing/useEvery";
import { useSingleAction } from "../../ui/timing/useSingleAction";
import { conversationPath, messagingFetch } from "../conversations/messagingRequests";
import styles from "./partner.module.css";

const READ_EVERY = 30_000;

const readHandoff = record({
  house_room: asTrue,
  /** "assistant", "requested", "human" or something else. */
  state: asText,
  assistant_active: asTrue,
  handoff_available: asTrue,
  claimed_by_name: asText,
});

/** Who answers in a conversation with the House: its assistant, or a person, who can be asked for. */
export function HandoffChip({ cid }: { cid: string }) {
  const path = () => conversationPath(cid, "handoff");
  const { answer, error, reload } = useLoaded(cid, async (signal) => readHandoff(await askHouse(path(), { signal })));
  useEvery(READ_EVERY, reload);
  const [runOnce, isAsking] = useSingleAction();
  const ask = async () => {
    // The record tells what came of it.
    await messagingFetch(path(), { method: "POST" }).catch(() => {});
    await reload();
  };

  if (!answer?.house_room || error) return null;
  const { state, assistant_active, handoff_available, claimed_by_name } = answer;
  if (state === "assistant" && !assistant_active) return null;
  if (state === "requested" || state === "human") {
    return (
      <span className={styles.tag} data-testid="qent-handoff-chip">
        {state === "requested"
          ? "A ZORV QENT TEAM MEMBER WILL JOIN"
          : `${claimed_by_name.toUpperCase() || "ZORV QENT"} HAS JOINED`}
      </span>
    );
  }
  if (!handoff_available) return null;
  return (
    <WordButton data-testid="qent-handoff-request" disabled={isAsking} onClick={() => void runOnce(ask)}>
      Speak to a Zorv Qent member
    </WordButton>
  );
}
