import { type ComponentProps, use, useMemo, useSyncExternalStore } from "react";
import { useComposerContext } from "../../chat/composer/useComposerContext";
import { answerToText } from "../../chat/questions/questionAnswers";
import type { ChatTurnContext } from "../../chat/stream/aiStreamTypes";
import { ownVisibility } from "../../session/firmPrivacy";
import { type TextUpdate, useKeptText } from "../../session/keptText/useKeptText";
import { getStoredToken } from "../../session/sessionStore";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { AttachContext } from "../../workspace/composer/AttachContext";
import { WritingField } from "../../workspace/composer/WritingField";
import type { AnswerParts } from "../../workspace/conversation/answerPart";
import { MessageRows } from "../../workspace/conversation/MessageRows";
import { QuestionPart } from "../../workspace/conversation/QuestionPart";
import { type ThreadActions, ThreadActionsContext } from "../../workspace/conversation/threadActions";
import styles from "./CorporateThread.module.css";
import type { DeskConversation } from "./deskConversation";

interface CorporateThreadProps
  extends Pick<ComponentProps<typeof WritingField>, "placeholder" | "tools" | "sendLabel" | "maxHeight"> {
  conversation: DeskConversation;
  /** What the one who writes here is called. */
  speaker: "YOU" | "OFFICER";
  /** The key of the text that is being written. */
  draft: string;
  /**
   * Gets a typed message with what it refers to, or a card's answer with its block. A promise says later whether the
   * message is taken, perhaps its words "alone": until then it stays in its field.
   */
  onSend: (text: string, context?: ChatTurnContext) => Promise<boolean | "alone"> | undefined;
  /** What can stand below a message's words; one list for the page. */
  parts?: AnswerParts;
}

export const questionPart: AnswerParts = {
  question: (props) => (props.message.ask ? <QuestionPart {...props} /> : null),
};

/** A conversation with the Corporate Desk, and where it is written. */
export function CorporateThread({ conversation, speaker, parts = questionPart, ...field }: CorporateThreadProps) {
  const { messages, busy: isBusy } = conversation;
  const busy = useSyncExternalStore(isBusy.subscribe, isBusy.get);
  const around = use(ThreadActionsContext);
  const { onSend } = field;
  const actions = useMemo<ThreadActions>(
    () => ({
      ...around,
      busy,
      allowUnsure: true,
      onAnswer: async ({ request, rid }, answers) => {
        if (isBusy.get()) throw new Error("Wait for the current reply to finish, then continue.");
        onSend(answerToText(request, answers, rid));
      },
    }),
    [around, busy, isBusy, onSend],
  );
  return (
    <div className={styles.talk}>
      <ThreadActionsContext value={actions}>
        <MessageRows messages={messages} parts={parts} clientName={speaker} houseName="THE DESK" />
      </ThreadActionsContext>
      <Writing {...field} busy={busy} />
    </div>
  );
}

type WritingProps = Omit<CorporateThreadProps, "conversation" | "speaker" | "parts"> & { busy: boolean };

/** A part of its own, so that a key redraws no message. */
function Writing({ draft, onSend, busy, sendLabel = "SEND", ...field }: WritingProps) {
  const [text, setText] = useKeptText(draft);
  const context = useComposerContext({
    draft,
    apiBase: API_BASE_URL,
    getToken: getStoredToken,
    // A project is its member's own, and so is what they attach to its conversation.
    seenBy: ownVisibility,
  });
  const send = (written: string) => {
    const words = written.trim();
    if (!words) return;
    const references = context.buildStreamContextPatch();
    context.closeAtMenu();
    const clear = (update: TextUpdate, isAlone = false) => {
      setText(update);
      if (!isAlone) context.clearContextItems(references);
    };
    const taken = onSend(words, references ? { ...references } : undefined);
    if (!taken) clear("");
    // What was written meanwhile stays.
    else void taken.then((part) => part && clear((now) => (now.trim() === words ? "" : now), part === "alone"));
  };
  return (
    <div className={styles.foot} data-writing-foot>
      <WritingField
        {...field}
        text={text}
        setText={setText}
        context={context}
        onSend={send}
        isEmpty={!text.trim()}
        busy={busy}
        closedWhileBusy
        label="Message"
        sendLabel={sendLabel}
        sendAside
        attach={<AttachContext context={context} busy={busy} />}
      />
    </div>
  );
}
