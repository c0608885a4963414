import { useChatCapabilities } from "../../workspace/capabilities/useChatCapabilities";
import { PANELS } from "../panels/panelList";
import type { useConciergePanel } from "./panel/useConciergePanel";
import { placeInlineCard } from "./thread/inlineCards";
import type { Conversation } from "./thread/useConversation";

const nativePanels = Object.keys(PANELS);

/** What the open conversation can do beside its words, with its own messages and panel. */
export function useConciergeCapabilities(
  conversation: Conversation | null,
  { show }: Pick<ReturnType<typeof useConciergePanel>, "show">,
) {
  const { commands, ...workflows } = useChatCapabilities({
    conversationId: conversation?.convId,
    nativePanels,
    onOpen: show,
    onMessage: (text) => void conversation?.messages.append({ who: "agent", text }),
    onInlineCard: (card) => {
      if (conversation) placeInlineCard(conversation, card);
    },
  });
  const items = commands.map(({ label, prompt }) => ({ label, example: prompt }));
  return { ...workflows, commands: items.length > 0 ? [{ title: "CONNECTED WORKFLOWS", items }] : [] };
}
