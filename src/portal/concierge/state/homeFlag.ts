import { OPEN_HOME_KEY } from "../../../session/houseMode";
import { tabStorage } from "../../../shell/browserStorage";
import { changeConcierge, currentThread, type TerminalStore } from "../../state/terminalStore";
import { isMember } from "../turn/modelTurns";

export const forgetHome = () => tabStorage.remove(OPEN_HOME_KEY);

/** The home board stands for a conversation in which the member hasn't spoken yet, or when they asked for it. */
export function settleHome(store: TerminalStore): void {
  const thread = currentThread(store.get());
  if (!thread) return;
  const isAsked = tabStorage.read(OPEN_HOME_KEY) === "1";
  forgetHome();
  changeConcierge(store, { home: isAsked || !store.messagesOf(thread.id).all().some(isMember) });
}
