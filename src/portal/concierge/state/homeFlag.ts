import { OPEN_HOME_KEY } from "../../../session/houseMode";
import { tabStorage } from "../../../shell/browserStorage";
import { isMember } from "../../../workspace/conversation/threadMessages";
import { changeConcierge, currentThread, type TerminalStore } from "../../state/terminalStore";

export const forgetHome = () => tabStorage.remove(OPEN_HOME_KEY);

/**
 * The concierge begins with the home board when the member hasn't spoken yet in the conversation that has arrived. Later
 * on only what the member does shows or hides it.
 */
export function settleHome(store: TerminalStore): void {
  const thread = currentThread(store.get());
  if (!thread) return;
  const isAsked = tabStorage.read(OPEN_HOME_KEY) === "1";
  forgetHome();
  const { home } = store.get().concierge;
  if (isAsked) changeConcierge(store, { home: true });
  else if (home === null) changeConcierge(store, { home: !store.messagesOf(thread.id).all().some(isMember) });
}
