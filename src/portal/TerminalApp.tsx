import { useEffect, useState } from "react";
import { hearReturn } from "../session/loading/houseReading";
import { readStoredMember } from "../session/sessionStore";
import { hear } from "../shell/houseEvents";
import { useHouseEvent } from "../shell/useHouseEvent";
import { whenIdle } from "../shell/whenIdle";
import "../vault/kyc/kycRequests";
import { Dialog } from "../ui/dialogs/Dialog";
import { LazyPart } from "../ui/lazy/LazyPart";
import { lazyView } from "../ui/lazy/lazyView";
import { ClientEntryScreen } from "./ClientEntryScreen";
import { CLIENT_VIEWS } from "./clientViews";
import { LinkedDocument } from "./LinkedDocument";
import { followDealRooms } from "./navigation/dealRoomLinks";
import { followHouseMode } from "./navigation/followHouseMode";
import { bridgePushMessages } from "./navigation/pushBridge";
import { followViewHistory } from "./navigation/viewHistory";
import { PortalShell } from "./PortalShell";
import { loadStanding } from "./state/clientStanding";
import { adoptStoredThreads } from "./state/conciergeThreads";
import { openTerminal, takeSeat } from "./state/openTerminal";
import type { PortalSeat } from "./state/terminalStore";
import { TerminalProvider, useTerminal, useTerminalStore } from "./state/useTerminal";

const KycDocumentsPanel = lazyView(async () => (await import("../vault/kyc/KycDocumentsPanel")).KycDocumentsPanel);

const TerminalConsole = lazyView(async () => (await import("./console/TerminalConsole")).TerminalConsole);

/** The House's line under each view that is no conversation with the House itself. */
function ConsoleUnderView() {
  const isThere = useTerminal(({ view }) => view !== "concierge" && view !== "corporate");
  return isThere ? (
    <LazyPart>
      <TerminalConsole />
    </LazyPart>
  ) : null;
}

/** The view that the member is in. */
function ActiveView() {
  const view = useTerminal(({ view }) => view);
  return CLIENT_VIEWS[view]?.();
}

/** The terminal of the client whose seat it is. */
function ClientTerminal() {
  const store = useTerminalStore();
  const [papersOpen, setPapersOpen] = useState(false);
  const closePapers = () => setPapersOpen(false);
  // To leave for the account would cost the member the request that asks for their papers.
  useHouseEvent("zq:open-account-kyc", () => setPapersOpen(true));

  useEffect(() => {
    // The conversation on screen is read by itself; the others come after it.
    void whenIdle().then(() => adoptStoredThreads(store));
    void loadStanding(store);
    const stops = [
      hear("zq:session-restored", () => {
        store.change(() => ({ member: readStoredMember() }));
        void loadStanding(store);
      }),
      hearReturn(() => void loadStanding(store, true)),
    ];
    return () => {
      for (const stop of stops) stop();
    };
  }, [store]);
  useEffect(() => followHouseMode(store), [store]);
  useEffect(() => followViewHistory(store), [store]);
  useEffect(() => followDealRooms(store), [store]);
  useEffect(() => bridgePushMessages(store), [store]);

  return (
    <>
      <PortalShell>
        <ActiveView />
        <ConsoleUnderView />
      </PortalShell>
      <LinkedDocument />
      {papersOpen ? (
        <LazyPart dialog={{ label: "Account KYC", onClose: closePapers }}>
          <Dialog label="Account KYC" width={640} onClose={closePapers}>
            <KycDocumentsPanel />
          </Dialog>
        </LazyPart>
      ) : null}
    </>
  );
}

/** The terminal, or its entry until somebody has taken a seat. */
function Seated() {
  const store = useTerminalStore();
  const clientId = useTerminal(({ seat }) => seat?.clientId);
  return clientId ? <ClientTerminal key={clientId} /> : <ClientEntryScreen onEnter={(seat) => takeSeat(store, seat)} />;
}

/** The Client Terminal's root. */
export function TerminalApp({ seat }: { seat?: PortalSeat }) {
  const [store] = useState(() => openTerminal(seat));
  return (
    <TerminalProvider value={store}>
      <Seated />
    </TerminalProvider>
  );
}
