import { useEffect } from "react";
import { hear } from "../../../shell/houseEvents";
import { changeConcierge, type TerminalStore } from "../../state/terminalStore";
import { useTerminal } from "../../state/useTerminal";
import { type ClientHoldings, HOLDINGS_LOADING, loadClientHoldings } from "./clientHoldings";

/** Keeps what the client holds for the model to answer from, and reads it again with a renewed session or after a sale was begun. */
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
    const stops = [hear("zq:session-restored", read), hear("zq:disposals-updated", read)];
    return () => {
      reading.abort();
      for (const stop of stops) stop();
    };
  }, [store, clientId]);
}
