import { lazy, useMemo, useState } from "react";
import type { AiSurface } from "../../../chat/stream/aiStreamTypes";
import { LazyPart } from "../../../ui/LazyPart";
import { panelViews } from "../../panels/panelList";
import { conversationTranscript } from "../conversationTranscript";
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
}

/** The panel beside this conversation. It is loaded when it is first opened, and stays from then on. */
export function ConciergePanel({ panel, workflows, conversation, clientName, surface }: ConciergePanelProps) {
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
      />
    </LazyPart>
  );
}
