/*
 * Runs hands-free talk in three steps: "asks" wants consent, "talks" holds a running browser talk,
 * and "deaf" offers a live call instead. An effect starts the talk on entering "talks", puts it
 * into the concierge state and ends it on leaving. The talk calls back to send what it heard and
 * to report its own end.
 */
import { useEffect, useEffectEvent, useState, useSyncExternalStore } from "react";
import { useKeptText } from "../../../session/keptText/useKeptText";
import { ConfirmBox } from "../../../ui/dialogs/ConfirmBox";
import { NoticeStrip } from "../../../ui/primitives/ErrorStrip";
import { isNarrowWindow } from "../../../ui/window/useNarrowWindow";
import { clearCarried, readCarried } from "../../../workspace/composer/messageDraft";
import { changeConcierge } from "../../state/terminalStore";
import { useTerminal, useTerminalStore } from "../../state/useTerminal";
import { useConciergeDesk } from "../conciergeDesk";
import { setPanelOpen } from "../state/openPanelRequests";
import { toTurnInput } from "../turn/turnInput";
import { type BrowserLiveTalk, startBrowserLiveTalk } from "./browserLiveTalk";
import { startLiveCall } from "./composerToolbar";
import { CONCIERGE_DRAFT } from "./conciergeDraft";
import { allowReading } from "./readAloud";

/** The member knows, for as long as the page lives, who may receive what they say. */
let isAgreed = false;

/** Hands-free from the first press to its end, with the questions that it asks above the composer. */
export function HandsFree({ onClose }: { onClose: () => void }) {
  const store = useTerminalStore();
  const { send } = useConciergeDesk();
  const [written] = useKeptText(CONCIERGE_DRAFT);
  const talk = useTerminal(({ concierge }) => concierge.liveTalk);
  // Read at mount: once the member has agreed, a later opening on the same page starts to talk
  // without the question.
  const [step, setStep] = useState<"asks" | "talks" | "deaf">(isAgreed ? "talks" : "asks");

  // As effect events, this and `onEnd` see the current draft and props at each call, though the
  // talk itself was started once.
  const onSaid = useEffectEvent((text: string): boolean => {
    // Files that wait beside a message begun in writing belong to it.
    const isFree = !written.trim();
    // With "Half a letter" written, spoken words go out without attachments and the draft keeps
    // its own. With a blank draft they take the attachments along, which are cleared only when the
    // send was accepted.
    const contents = isFree ? readCarried(CONCIERGE_DRAFT) : { attachments: [], references: null };
    const isTaken = send(toTurnInput(text), contents);
    if (isTaken && isFree) clearCarried(CONCIERGE_DRAFT);
    return isTaken;
  });
  const onEnd = useEffectEvent((isDeaf: boolean) => {
    if (!isDeaf) return onClose();
    setStep("deaf");
    // It covers the question there.
    if (isNarrowWindow()) setPanelOpen(store, false);
  });
  useEffect(() => {
    if (step !== "talks") return;
    const liveTalk = startBrowserLiveTalk(store, { send: (text) => onSaid(text), onEnd: (isDeaf) => onEnd(isDeaf) });
    changeConcierge(store, { liveTalk });
    return () => {
      // The talk leaves the state before it ends, so nobody finds an ended one there. `end`
      // returns at once when the talk is already over; otherwise it moves unsent words into the
      // draft.
      changeConcierge(store, { liveTalk: null });
      liveTalk.end();
    };
  }, [store, step]);

  if (step === "talks") return talk ? <Beginning talk={talk} /> : null;
  return step === "asks" ? (
    <ConfirmBox
      confirmLabel="Begin"
      onCancel={onClose}
      onConfirm={() => {
        // Consent is recorded before the step changes, because that change is what starts the
        // talk.
        isAgreed = true;
        allowReading();
        setStep("talks");
      }}
    >
      Your browser turns your speech into text and reads the replies aloud. Its maker may receive both.
    </ConfirmBox>
  ) : (
    <ConfirmBox
      confirmLabel="Open a live call"
      onCancel={onClose}
      onConfirm={() => {
        onClose();
        startLiveCall();
      }}
    >
      Your browser can't listen here. Open a live call instead?
    </ConfirmBox>
  );
}

function Beginning({ talk }: { talk: BrowserLiveTalk }) {
  const { isNew, heard } = useSyncExternalStore(talk.shown.subscribe, talk.shown.get);
  // The prompt goes as soon as the first words are heard, and stays away after they are sent,
  // since `isNew` is false by then.
  return <NoticeStrip>{isNew && !heard ? "Live voice session active — speak directly to the House" : ""}</NoticeStrip>;
}
