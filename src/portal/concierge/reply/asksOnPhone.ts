import type { ChatMessage } from "../../../chat/memory/chatMessage";
import { isNarrowWindow } from "../../../ui/window/useNarrowWindow";

/** On a phone a panel lies over the conversation: none opens by itself over what a reply asks. */
export const asksOnPhone = ({ text, ask }: Pick<ChatMessage, "text" | "ask">): boolean =>
  isNarrowWindow() && (Boolean(ask) || /[?؟]["”’)*_]*$/.test(text.trimEnd()));
