import type { ChatMessage } from "../../chat/memory/chatMessage";
import { withQuestionBlock } from "../../chat/questions/questionDirective";
import { hydrateQuestionMessage } from "../../chat/questions/questionHistory";
import { asText, type ReplyRecord } from "../../session/requests/replyFields";
import { type LiveValue, liveValue } from "../../shell/liveValue";
import { isMember } from "../../workspace/conversation/threadMessages";
import { refreshCorporateBooks } from "../books/corporateBooks";
import { type DeskConversation, openDeskConversation } from "../conversation/deskConversation";
import type { DraftMessage } from "../drafts/draftContent";
import { discoveryState, type ProjectHost } from "../drafts/projectDesk";
import type { WorkspaceTab } from "./WorkspaceTabs";

/** A workspace with a conversation and a project of its own, outside React. */
export interface OwnWorkspace {
  /** Another project brings another conversation: a reply that still arrives in the last one isn't seen here. */
  talk: LiveValue<DeskConversation>;
  /** What is under way, or has failed. */
  status: LiveValue<string>;
  host: ProjectHost;
}

const storedMessages = ({ messages }: DeskConversation): DraftMessage[] =>
  messages
    .all()
    .filter(({ streaming }) => !streaming)
    .map((message) => ({
      who: isMember(message) ? "member" : "desk",
      text: withQuestionBlock(message.text, message.ask ?? null),
    }));

const shownMessage = ({ who, text }: ReplyRecord | DraftMessage): ChatMessage =>
  hydrateQuestionMessage({ who: who === "member" ? who : "desk", text: asText(text) });

export function openWorkspace(greeting: string): OwnWorkspace {
  const talk = liveValue(openDeskConversation(greeting));
  const status = liveValue("");
  const tab = liveValue<WorkspaceTab>("build");
  const host: ProjectHost = {
    sourceId: `cws-${Array.from({ length: 8 }, () => Math.floor(Math.random() * 36).toString(36)).join("")}`,
    form: {
      body: ({ blueprint, messages }) => ({ blueprint, messages, discovery_state: discoveryState(blueprint) }),
      notCreated: undefined,
      notSaved: undefined,
    },
    trackedUnder: "Projects",
    notDiscarded: (reason) => reason || "Unable to discard draft.",
    confirmsDiscard: false,
    conversation: {
      stored: () => storedMessages(talk.get()),
      show: (messages) => {
        const next = openDeskConversation(greeting);
        if (messages.length > 0) {
          for (const { localId } of next.messages.all()) next.messages.remove(localId);
          next.messages.prepend(messages.map(shownMessage));
        }
        talk.set(next);
      },
      insert: (at, said) => {
        const { messages } = talk.get();
        const all = messages.all();
        const next = all.filter(({ streaming }) => !streaming)[at];
        const later = next ? all.slice(all.indexOf(next)) : [];
        for (const { localId } of later) messages.remove(localId);
        for (const message of [...said.map(shownMessage), ...later]) messages.append(message, false);
      },
    },
    tab,
    show: () => tab.set("build"),
    say: (text) => void talk.get().messages.append({ who: "desk", text }),
    submitted: () => {
      tab.set("projects");
      void refreshCorporateBooks();
    },
    fail: status.set,
    progress: status.set,
  };
  return { talk, status, host };
}
