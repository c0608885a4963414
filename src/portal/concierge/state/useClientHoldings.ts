import { useEffect } from "react";
import { hear } from "../../../shell/houseEvents";
import { changeConcierge, type TerminalStore } from "../../state/terminalStore";
import { useTerminal } from "../../state/useTerminal";
import { type ClientHoldings, HOLDINGS_LOADING, loadClientHoldings } from "./clientHoldings";

/** Keeps what the client holds for the model to answer from, and reads it again with a renewed session. */
export function useClientHoldings(store: TerminalStore): void {
  const clientId = useTerminal(({ seat }) => seat?.clientId ?? "");
  useEffect(() => {
    let reading = new AbortController();
    const change = (read: Partial<ClientHoldings>) =>
      changeConcierge(store, { holdings: { ...store.get().concierge.holdings, ...read } });
    const read = () => {
      reading.abort();
      reading = new AbortController();
      void loadClientHoldings(clientId, change, reading.signal);
    };
    change(HOLDINGS_LOADING);
    read();
    const stopHearing = hear("zq:session-restored", read);
    return () => {
      reading.abort();
      stopHearing();
    };
  }, [store, clientId]);
}
