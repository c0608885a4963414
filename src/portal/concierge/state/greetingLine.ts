import { corporateGreeting } from "../../../corporate/conversation/corporateGreeting";
import { isNarrowWindow } from "../../../ui/window/useNarrowWindow";
import { isMember } from "../../../workspace/conversation/threadMessages";
import { REAL_ESTATE_GREETING } from "../../state/conciergeThreads";
import { isCorporate, type TerminalStore } from "../../state/terminalStore";
import { BRIEFING_MARK } from "../turn/modelTurns";

/** It may stand behind the home board, and isn't read out once the member has spoken there. */
const NO_NEWS = 0;

/** Gives a conversation in which the member hasn't spoken the opening line of the desk that it is held with. */
export function greet(store: TerminalStore, threadId: string): void {
  const { threads, member, seat } = store.get();
  const thread = threads.find(({ id }) => id === threadId);
  const messages = store.messagesOf(threadId);
  const [only, ...others] = messages.all();
  if (!thread || others.length > 0 || (only && isMember(only))) return;
  const name = member?.ref === seat?.clientId ? member?.name : "";
  const corporate = corporateGreeting({ role: "client", name });
  if (isCorporate(thread.surface)) {
    if (!only) messages.append({ who: "agent", text: corporate, ts: NO_NEWS });
    else if (!only.text.startsWith(BRIEFING_MARK)) messages.patch(only.localId, { text: corporate });
  } else if (!only) {
    // On a phone the ways to begin take the place of an empty conversation.
    if (!isNarrowWindow()) messages.append({ who: "agent", text: REAL_ESTATE_GREETING, ts: NO_NEWS });
  } else if (only.text === corporate) {
    messages.patch(only.localId, { text: REAL_ESTATE_GREETING });
  }
}
