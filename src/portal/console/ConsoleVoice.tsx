/*
 * Turns a spoken exchange into ordinary messages of the console's conversation. The member's words
 * are appended or patched into `messages`, and replies go out through `say` with whatever the
 * tools found since the reply before. Tool events and approvals also call `onRun`, whatever their
 * status. Two refs carry state from one transcript to the next without causing a render.
 */
import { useRef } from "react";
import { TalkToQentButton } from "../../meetings/voice/TalkToQentButton";
import { keepNewest, nextConsoleMessageId } from "./consoleMessages";
import { type ConsoleTalk, createFindings } from "./useConsoleTurn";

interface ConsoleVoiceProps {
  talk: ConsoleTalk;
  conversationId: string;
  corporate: boolean;
  /** The House has done something, or asks to. */
  onRun: () => void;
}

/** Talking with the House, which is written down in the console's conversation. */
export function ConsoleVoice({ talk: { messages, say }, conversationId, corporate, onRun }: ConsoleVoiceProps) {
  const findings = useRef(createFindings());
  const question = useRef({ id: "", text: "" });

  const appendConsoleVoiceTranscript = ({ role, text: given }: { role: string; text: string }) => {
    const text = given.trim();
    if (!text) return;
    if (role === "user") {
      // What is being said comes again with every word that is added to it.
      const { id, text: before } = question.current;
      // A message grows only while it is still the newest and the new text begins with the old
      // one: "Show my" and then "Show my calendar" patch one message, while "So my calendar" would
      // start another.
      const isGrowing = id !== "" && messages.ids().at(-1) === id && text.startsWith(before);
      question.current = { id: isGrowing ? id : nextConsoleMessageId(), text };
      if (isGrowing) messages.patch(id, { text });
      else messages.append({ who: "client", localId: question.current.id, text });
    } else {
      say(text, findings.current.partsFor(question.current.text));
      // Findings belong to one reply, so the next one starts with none.
      findings.current = createFindings();
    }
    keepNewest(messages);
  };

  return (
    <TalkToQentButton
      iconOnly
      scope="desk"
      houseMode={corporate ? "corporate" : "real_estate"}
      convId={conversationId}
      label="Talk to the Qent"
      onTranscript={appendConsoleVoiceTranscript}
      onTool={(event) => {
        if (event.status === "succeeded") findings.current.take(event);
        onRun();
      }}
      onApproval={onRun}
    />
  );
}
