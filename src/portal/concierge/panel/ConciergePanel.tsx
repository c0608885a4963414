import { lazy, useMemo, useState, useSyncExternalStore } from "react";
import type { StreamContextPatch } from "../../../chat/composer/contextChips";
import type { OpenPanelItem } from "../../../chat/prompts/panelNote";
import type { AiSurface } from "../../../chat/stream/aiStreamTypes";
import { LazyPart } from "../../../ui/LazyPart";
import type { SendPanelLine } from "../../../workspace/splitView/panelCommand";
import { panelViews } from "../../panels/panelList";
import { conversationTranscript } from "../conversationTranscript";
import { type MessageActions, ThreadActions } from "../rows/threadActions";
import { ThreadView } from "../thread/ThreadView";
import type { ThreadMessages } from "../thread/threadMessages";
import type { Conversation } from "../thread/useConversation";
import type { useConciergeCapabilities } from "../useConciergeCapabilities";
import type { useConciergePanel } from "./useConciergePanel";

const SplitView = lazy(async () => ({ default: (await import("../../../workspace/splitView/SplitView")).SplitView }));

interface ConciergePanelProps {
  panel: ReturnType<typeof useConciergePanel>;
  workflows: ReturnType<typeof useConciergeCapabilities>;
  conversation: Conversation | null;
  clientName: string;
  surface: AiSurface;
  actions: MessageActions;
  onStop: () => void;
  /** Sends what the member wrote in the panel; answers whether it was taken. */
  onSend: (text: string, references: StreamContextPatch | null, about: OpenPanelItem) => boolean;
}

/** How many messages the conversation has. */
function MessageCount({ messages }: { messages: ThreadMessages }) {
  return useSyncExternalStore(messages.onList, messages.ids).length || null;
}

/** The panel beside this conversation. It is loaded when it is first opened, and stays from then on. */
export function ConciergePanel(props: ConciergePanelProps) {
  const { panel, workflows, conversation, clientName, surface, actions, onStop, onSend } = props;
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

  const sayInPanel: SendPanelLine = (text, options) => {
    if (!conversation || !options) return false;
    const { panelContext, localReceipt, references = null } = options;
    const { detailTitle, panelTitle, contextPrefix } = panelContext;
    if (localReceipt) {
      conversation.messages.append({ who: "client", text });
      conversation.messages.append({ who: "staff", by_name: "Panel concierge · instant receipt", text: localReceipt });
      return true;
    }
    return onSend(text, references, { name: detailTitle || panelTitle, title: panelTitle, excerpt: contextPrefix });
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
        onChatCommand={sayInPanel}
        chatBridge={
          conversation
            ? {
                busy: actions.busy,
                onStop,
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
