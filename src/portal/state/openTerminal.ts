import { readHouseMode } from "../../session/houseMode";
import { readStoredMember } from "../../session/sessionStore";
import { terminalHasView } from "../../workspace/panels/pageViews";
import { goto } from "../viewRouting";
import { ensureGeneralThreads } from "./conciergeThreads";
import { createTerminalStore, type PortalSeat, type TerminalStore } from "./terminalStore";

/** The view that the page's address asks for. */
function firstView(): string {
  const asked = new URLSearchParams(window.location.search);
  const isForMessages =
    asked.has("email") || asked.get("panel") === "messages" || asked.has("cid") || asked.has("conversation_id");
  const view = isForMessages ? "messages" : asked.has("mailbox") ? "account" : "concierge";
  return terminalHasView(view) ? view : "concierge";
}

/** The page's store as its session and address begin it. */
export function openTerminal(seat?: PortalSeat): TerminalStore {
  const member = readStoredMember();
  const own: PortalSeat | null =
    member?.role === "client" ? { role: "client", clientId: member.ref || "CL-001" } : null;
  const store = createTerminalStore({ seat: seat ?? own, member, view: firstView(), houseMode: readHouseMode() });
  const { clientId } = store.get().seat ?? {};
  if (clientId) ensureGeneralThreads(store, clientId);
  return store;
}

/** Lets the client in whom the House has admitted without saying who they are. */
export function takeSeat(store: TerminalStore, seat: PortalSeat): void {
  store.change(() => ({ seat }));
  ensureGeneralThreads(store, seat.clientId);
  goto(store, window.innerWidth < 768 ? "concierge" : "home");
}
