import { useMemo, useState, useSyncExternalStore } from "react";
import type { OpenPanelItem } from "../../../chat/prompts/panelNote";
import type { AiSurface } from "../../../chat/stream/aiStreamTypes";
import { LazyPart } from "../../../ui/LazyPart";
import { lazyView } from "../../../ui/lazyView";
import type { SendPanelLine } from "../../../workspace/splitView/panelCommand";
import { panelViews } from "../../panels/panelList";
import { Composer } from "../composer/Composer";
import { conversationTranscript } from "../conversationTranscript";
import { type MessageActions, ThreadActions } from "../rows/threadActions";
import { ThreadView } from "../thread/ThreadView";
import type { ThreadMessages } from "../thread/threadMessages";
import type { Conversation } from "../thread/useConversation";
import type { TurnContents } from "../turn/runTurn";
import type { useConciergeCapabilities } from "../useConciergeCapabilities";
import type { useConciergePanel } from "./useConciergePanel";

const SplitView = lazyView(async () => (await import("../../../workspace/splitView/SplitView")).SplitView);

interface ConciergePanelProps {
  panel: ReturnType<typeof useConciergePanel>;
  workflows: ReturnType<typeof useConciergeCapabilities>;
  conversation: Conversation | null;
  clientName: string;
  surface: AiSurface;
  actions: MessageActions;
  onStop: () => void;
  opening: boolean;
  /** Sends what the member wrote in the panel; answers whether it was taken. */
  onSend: (text: string, contents: TurnContents, about?: OpenPanelItem) => boolean;
}

/** How many messages the conversation has. */
function MessageCount({ messages }: { messages: ThreadMessages }) {
  return useSyncExternalStore(messages.onList, messages.ids).length || null;
}

/** The panel beside this conversation. It is loaded when it is first opened, and stays from then on. */
export function ConciergePanel(props: ConciergePanelProps) {
  const { panel, workflows, conversation, clientName, surface, actions, onStop, opening, onSend } = props;
  const [used, setUsed] = useState(false);
  if (panel.open && !used) setUsed(true);
  const views = useMemo(
    () => ({
      ...workflows.views,
      ...panelViews(
        conversation && {
          convId: conversation.convId,
          title: "Concierge",
          source: surface,
          transcript: () => conversationTranscript(conversation.messages, clientName),
        },
      ),
    }),
    [workflows.views, conversation, clientName, surface],
  );
  if (!used) return null;

  const sendWith =
    (contents: TurnContents): SendPanelLine =>
    (text, options) => {
      if (!conversation) return false;
      if (!options) return onSend(text, contents);
      const { panelContext, localReceipt } = options;
      const { detailTitle, panelTitle, contextPrefix } = panelContext;
      if (localReceipt) {
        conversation.messages.append({ who: "client", text });
        conversation.messages.append({
          who: "staff",
          by_name: "Panel concierge · instant receipt",
          text: localReceipt,
        });
        return true;
      }
      // On a phone there is no other way to ask about the document on screen: the House must have read it too.
      const { title, excerpt } = panel.context ?? {};
      return onSend(text, contents, {
        name: detailTitle || panelTitle,
        title: title || panelTitle,
        excerpt: [contextPrefix, excerpt].filter(Boolean).join("\n"),
      });
    };
  return (
    <LazyPart>
      <SplitView
        docked
        open={panel.open}
        command={panel.command}
        customViews={views}
        panelFilters={workflows.panelFilters}
        onClose={panel.close}
        onContext={panel.setContext}
        onChatCommand={sendWith({ attachments: [], references: null })}
        chatBridge={
          conversation
            ? {
                busy: actions.busy,
                field: ({ onSay, ...line }) => (
                  <Composer
                    line={line}
                    busy={actions.busy}
                    opening={opening}
                    commands={workflows.commands}
                    onStop={onStop}
                    onSend={(text, contents) =>
                      onSay(text, sendWith(contents), contents.attachments.length === 0 && !contents.references)
                    }
                  />
                ),
                count: <MessageCount messages={conversation.messages} />,
                thread: (
                  <ThreadActions value={actions}>
                    <ThreadView key={conversation.convId} messages={conversation.messages} />
                  </ThreadActions>
                ),
              }
            : undefined
        }
      />
    </LazyPart>
  );
}
