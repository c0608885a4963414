import type { DraftContents } from "../../../workspace/composer/messageDraft";
import type { SendPanelLine } from "../../../workspace/splitView/panelCommand";
import { currentThread, type TerminalStore } from "../../state/terminalStore";
import type { ConciergeDesk } from "../conciergeDesk";
import { forgetReferences } from "../turn/threadFilings";
import { toTurnInput } from "../turn/turnInput";

/** Brings what is said in the panel into the conversation, with what the panel shows and, from its composer, `contents`. */
export function panelChatCommand(
  store: TerminalStore,
  send: ConciergeDesk["send"],
  contents?: DraftContents,
): SendPanelLine {
  return (text, options) => {
    const thread = currentThread(store.get());
    if (!thread) return false;
    if (!options) return send(toTurnInput(text), contents);
    const { panelContext, localReceipt } = options;
    const { detailTitle, panelTitle, contextPrefix } = panelContext;
    const messages = store.messagesOf(thread.id);
    // From now on the conversation is about what the panel shows.
    forgetReferences(messages);
    if (localReceipt) {
      messages.append({ who: "client", text });
      messages.append({ who: "staff", by_name: "Panel concierge · instant receipt", text: localReceipt });
      return true;
    }
    // On a phone there is no other way to ask about the document on screen: the House must have read it too.
    const { title, excerpt } = store.get().concierge.panel.context ?? {};
    return send(toTurnInput(text), contents, {
      title: detailTitle || panelTitle || title,
      excerpt: [contextPrefix, excerpt].filter(Boolean).join("\n"),
    });
  };
}
