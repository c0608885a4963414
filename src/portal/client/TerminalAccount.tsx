/*
 * Connects the account panel to the terminal's store: the standing, autonomy and market it shows
 * are read from there, and each change goes back through an action on that same store.
 */
import { loadStanding, marketOf, saveStanding, setAutonomy, setMarket } from "../state/clientStanding";
import { useClientProfile } from "../state/useClientProfile";
import { useTerminal, useTerminalStore } from "../state/useTerminal";
import { type AccountFocus, ClientAccountPanel } from "./ClientAccountPanel";

/** The account of the client whose terminal this is. */
export function TerminalAccount(focus: AccountFocus) {
  const store = useTerminalStore();
  const client = useClientProfile();
  const readAgain = () => {
    // Dropped before the load begins, so the panel doesn't go on showing the old standing while
    // the new one is on its way.
    store.change(() => ({ standing: undefined }));
    void loadStanding(store);
  };
  return (
    <ClientAccountPanel
      {...focus}
      client={client}
      standing={useTerminal(({ standing }) => standing)}
      saveStanding={(preferences) => saveStanding(store, preferences)}
      autonomy={useTerminal(({ autonomy }) => autonomy?.[client.id])}
      setAutonomy={(clientId, level) => setAutonomy(store, clientId, level)}
      market={useTerminal(marketOf)}
      setMarket={(clientId, key) => setMarket(store, clientId, key)}
      onReadAgain={readAgain}
    />
  );
}
