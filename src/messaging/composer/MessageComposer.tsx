/*
 * Joins the writing field of one conversation with its attachments, voice recorder and writing
 * help. The text, the failure notice and the waiting files live in stores outside the component,
 * looked up by conversation, so they can change while it isn't shown. Edits pass through setText,
 * which also reports typing; files and finished voice notes go to attachFile, while the text and
 * its chips go to the caller. The recorder is made once and keeps the conversation it was made
 * with, so the component must be mounted anew for another one.
 */
import { useEffect, useRef, useState, useSyncExternalStore } from "react";
import { useComposerContext } from "../../chat/composer/useComposerContext";
import { useKeptValue } from "../../session/keptText/keptList";
import { type TextUpdate, useKeptText } from "../../session/keptText/useKeptText";
import { getStoredToken } from "../../session/sessionStore";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { SignButton } from "../../ui/primitives/WordButton";
import { useSingleAction } from "../../ui/timing/useSingleAction";
import { WritingField } from "../../workspace/composer/WritingField";
import { attachFile, conversationDraft, sendFailures } from "../sending/sendMessage";
import { createVoiceRecorder } from "../sending/voiceNotes";
import { waitingFiles } from "../sending/waitingFiles";
import { improveDraft } from "../tools/toolRequests";
import { AttachSheet, FileChooser } from "./AttachSheet";
import styles from "./MessageComposer.module.css";
import { useCountedComposer } from "./openComposers";
import { VoiceRecordingBar } from "./VoiceRecordingBar";
import { voiceGestures } from "./voiceGestures";

/** Puts "@" behind a text, as a word of its own. */
const withAt = (text: string) => `${text}${!text || text.endsWith(" ") ? "" : " "}@`;

interface MessageComposerProps {
  cid: string;
  placeholder: string;
  onTyping: () => void;
  /** Answers whether there was something to send. */
  onSend: (text: string, chips: ReturnType<typeof useComposerContext>["contextItems"]) => void;
  /** Nothing is written yet that the House's assistant could improve: it is asked for a draft. */
  onAskHouse: () => void;
  /** Another one each time that the text should get the focus. */
  focusSignal?: string;
}

/** Where a member writes into one conversation, attaches files and records voice notes. Shown anew for each. */
export function MessageComposer({
  cid,
  placeholder,
  onTyping,
  onSend,
  onAskHouse,
  focusSignal = "",
}: MessageComposerProps) {
  useCountedComposer();
  // The kept text and the context chips share this one key, so both belong to the same
  // conversation.
  const draft = conversationDraft(cid);
  const [text, keepText] = useKeptText(draft);
  const context = useComposerContext({
    draft,
    apiBase: API_BASE_URL,
    getToken: getStoredToken,
    kinds: "vault,property",
  });
  // Both failed sends and a recorder that was refused can speak through this one sentence;
  // dismissing it stores an empty one.
  const failure = useKeptValue(sendFailures, cid);
  // Files of other conversations, and those in another state than "sending", don't make the paper
  // clip look busy.
  const isUploading = useSyncExternalStore(waitingFiles.listen, waitingFiles.read).some(
    (file) => file.cid === cid && file.state === "sending",
  );
  // Counts presses of the "@" button. It becomes part of the focus signal, " 1" and then " 2", so
  // each press is a new signal and brings the focus back. Without a press or a signal from
  // outside, the field gets undefined.
  const [timesAt, setTimesAt] = useState(0);
  const chooser = useRef<HTMLInputElement>(null);
  // The initialiser runs only for the first render's state, so later renders keep the same
  // recorder, and a running recording with it. Its callbacks hold the first cid.
  const [recorder] = useState(() =>
    createVoiceRecorder({
      onNote: (note, seconds, isSent) => attachFile(cid, note, seconds, isSent),
      onRefused: (sentence) => sendFailures.change(cid, () => sentence),
    }),
  );
  const [gestures] = useState(() => voiceGestures(recorder));
  // The snapshot is only true or false, so the composer renders again when a recording starts or
  // ends, not at each new level or second. The bar reads those itself.
  const isRecording = useSyncExternalStore(recorder.recording.subscribe, () => recorder.recording.get() !== undefined);
  // Returned as the effect's cleanup: the recorder is told when the composer goes away.
  useEffect(() => recorder.leaveVoiceRecording, [recorder]);

  // An update given as a function can't be checked for blanks without running it, so it counts as
  // typing; a plain text counts only if it holds more than spaces.
  const setText = (update: TextUpdate) => {
    keepText(update);
    if (typeof update === "function" || update.trim()) onTyping();
  };
  // "see" becomes "see @", and an empty text becomes "@".
  const nameSomething = () => {
    const next = withAt(text);
    setText(next);
    setTimesAt((times) => times + 1);
    // The button changes the text without a keystroke in the field, so the menu is told the new
    // text and the caret's place at its end.
    context.handleTextChangeForAt(next, next.length);
  };
  const [runOnce, isImproving] = useSingleAction();
  // The answer is built on the text as it was when asked. If "helo" was sent and "helo there"
  // stands there when "Hello" comes back, the result is "Hello there". If the beginning was
  // changed meanwhile, the answer is dropped. It uses keepText, so it isn't reported as typing.
  const improve = async () => {
    const better = await improveDraft(cid, text.trim());
    // What was written since stays as it is.
    if (better) keepText((now) => (now.startsWith(text) ? better + now.slice(text.length) : now));
  };
  // The "@" menu closes first, so it doesn't stay open over a text that has been sent.
  const send = (written: string) => {
    context.closeAtMenu();
    onSend(written, context.contextItems);
  };

  // A message counts as empty only if the text is blank and no chip is ready, so a ready chip can
  // go out without words. The spark button improves a text that exists, and asks the House for a
  // draft where there is none.
  return (
    <div className={styles.composer} data-writing-foot>
      <ErrorStrip
        data-testid="send-error"
        dismissLabel="Dismiss notice"
        onDismiss={() => sendFailures.change(cid, () => "")}
      >
        {failure}
      </ErrorStrip>
      <WritingField
        text={text}
        setText={setText}
        context={context}
        onSend={send}
        isEmpty={!text.trim() && !context.contextItems.some(({ status }) => status === "ready")}
        isMuted={isRecording}
        label="Message"
        placeholder={placeholder}
        focusSignal={timesAt || focusSignal ? `${focusSignal} ${timesAt}` : undefined}
        sendLabel="SEND"
        above={isRecording ? <VoiceRecordingBar recorder={recorder} gestures={gestures.bar} /> : null}
        tools={
          <SignButton
            sign={isImproving ? "dots" : "spark"}
            size={15}
            label="Improve / draft with AI"
            aria-busy={isImproving}
            onClick={() => (text.trim() ? void runOnce(improve) : onAskHouse())}
          />
        }
        attach={
          <>
            <AttachSheet onFile={(file) => attachFile(cid, file)} onOpenVault={() => context.setVaultOpen(true)} />
            <SignButton
              sign={isUploading ? "dots" : "clip"}
              size={15}
              label="Attach a file"
              aria-busy={isUploading}
              onClick={() => chooser.current?.click()}
            />
            <FileChooser ref={chooser} onFile={(file) => attachFile(cid, file)} />
            <SignButton
              sign="vault"
              size={15}
              label="Attach from Vault (PDF, ZIP, files)"
              data-testid="msg-vault-picker-trigger"
              aria-expanded={context.vaultOpen}
              onClick={() => context.setVaultOpen(true)}
            />
            <button
              type="button"
              aria-label="Search & attach @ Vault, ZIP or Property"
              title="Search & attach @ Vault, ZIP or Property"
              data-testid="msg-at-trigger"
              aria-expanded={context.atMenu.open}
              className={styles.at}
              onClick={nameSomething}
            >
              @
            </button>
            <SignButton
              {...gestures.button}
              sign="voiceNote"
              size={15}
              label={isRecording ? "Stop and send the voice note" : "Hold to record or tap to toggle voice message"}
              data-testid="voice-record-btn"
              aria-pressed={isRecording}
              className={styles.record}
            />
          </>
        }
      />
    </div>
  );
}
