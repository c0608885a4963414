import { withQuestionBlock } from "../../chat/questions/questionDirective";
import { hydrateQuestionMessage } from "../../chat/questions/questionHistory";
import { asText } from "../../session/requests/replyFields";
import { type LiveValue, liveValue } from "../../shell/liveValue";
import { isMember } from "../../workspace/conversation/threadMessages";
import { refreshCorporateBooks } from "../books/corporateBooks";
import { type DeskConversation, openDeskConversation } from "../conversation/deskConversation";
import type { DraftMessage } from "../drafts/draftSaves";
import { discoveryState, type ProjectHost } from "../drafts/projectDesk";
import type { WorkspaceTab } from "./WorkspaceTabs";

/** A workspace with a conversation and a project of its own, outside React. */
export interface OwnWorkspace {
  /** Another project brings another conversation: a reply that still arrives in the last one isn't seen here. */
  talk: LiveValue<DeskConversation>;
  /** What is under way, or has failed. */
  status: LiveValue<string>;
  tab: LiveValue<WorkspaceTab>;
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

export function openWorkspace(greeting: string): OwnWorkspace {
  const talk = liveValue(openDeskConversation(greeting));
  const status = liveValue("");
  const tab = liveValue<WorkspaceTab>("build");
  const host: ProjectHost = {
    sourceId: `cws-${Array.from({ length: 8 }, () => Math.floor(Math.random() * 36).toString(36)).join("")}`,
    dismissedIn: "zq.dismissed.corpWsResume",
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
          for (const { who, text } of messages) {
            next.messages.append(hydrateQuestionMessage({ who: who === "member" ? who : "desk", text: asText(text) }));
          }
        }
        talk.set(next);
      },
    },
    show: () => tab.set("build"),
    say: (text) => void talk.get().messages.append({ who: "desk", text }),
    submitted: () => {
      tab.set("projects");
      void refreshCorporateBooks();
    },
    fail: status.set,
    progress: status.set,
  };
  return { talk, status, tab, host };
}
