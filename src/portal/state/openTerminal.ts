import { readHouseMode } from "../../session/houseMode";
import { readStoredMember } from "../../session/sessionStore";
import { terminalHasView } from "../../workspace/panels/pageViews";
import { goto } from "../navigation/viewRouting";
import { ensureGeneralThreads } from "./conciergeThreads";
import { createTerminalStore, type PortalSeat, type TerminalRecord, type TerminalStore } from "./terminalStore";

/** The view that the page's address asks for, and what it is to begin with. */
function firstView(): Pick<TerminalRecord, "view" | "viewRequest"> {
  const asked = new URLSearchParams(window.location.search);
  const isForMessages =
    asked.has("email") || asked.get("panel") === "messages" || asked.has("cid") || asked.has("conversation_id");
  if (isForMessages && terminalHasView("messages")) return { view: "messages", viewRequest: null };
  // From the page where a mail service asked for the member's consent.
  if (asked.has("mailbox")) return { view: "account", viewRequest: { seq: 1, tab: "email" } };
  return { view: "concierge", viewRequest: null };
}

/** The page's store as its session and address begin it. */
export function openTerminal(seat?: PortalSeat): TerminalStore {
  const member = readStoredMember();
  const own: PortalSeat | null =
    member?.role === "client" ? { role: "client", clientId: member.ref || "CL-001" } : null;
  const store = createTerminalStore({ seat: seat ?? own, member, ...firstView(), houseMode: readHouseMode() });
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
