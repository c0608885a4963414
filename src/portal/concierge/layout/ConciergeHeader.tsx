import { SpacedLabel } from "../../../ui/primitives/SpacedLabel";
import { WordButton } from "../../../ui/primitives/WordButton";
import { useNarrowWindow } from "../../../ui/useNarrowWindow";
import { pageHasPanel } from "../../../workspace/panels/pageViews";
import { changeConcierge, modeInForce } from "../../state/terminalStore";
import { useTerminal, useTerminalStore } from "../../state/useTerminal";
import { useConciergeDesk } from "../conciergeDesk";
import { followPanelRequest, openPanel, setPanelOpen } from "../state/openPanelRequests";
import styles from "./ConciergeHeader.module.css";
import { INTELLIGENCE } from "./suggestions";
import { transcriptActions, transcriptTitle } from "./transcript";

export const QUOTES = { type: "custom", key: "corporate_quotes", title: "Corporate Projects & Quotations" } as const;

/** Names the desk that the member speaks with, and what can be done with the whole conversation. */
export function ConciergeHeader({ onSave }: { onSave: () => void }) {
  const store = useTerminalStore();
  const { startConversation } = useConciergeDesk();
  const isOffice = useTerminal(modeInForce) === "corporate";
  const panelOpen = useTerminal(({ concierge }) => concierge.panel.open);
  const narrow = useNarrowWindow();
  const startAtHome = () => {
    startConversation();
    changeConcierge(store, { home: true });
  };
  return (
    <header className={styles.head}>
      <SpacedLabel>
        {isOffice ? (
          <>
            Corporate Desk <span>· AI engineering, international structuring & private mandates</span>
          </>
        ) : (
          <>
            The Concierge <span>· speak plainly, show anything — the House will structure it</span>
          </>
        )}
      </SpacedLabel>
      {narrow && !isOffice && pageHasPanel(INTELLIGENCE.id) ? (
        <WordButton
          sign="spark"
          title={`Open ${INTELLIGENCE.title}`}
          onClick={() => void followPanelRequest(store, INTELLIGENCE)}
        >
          RE INTELLIGENCE
        </WordButton>
      ) : null}
      {narrow ? null : (
        <div className={styles.actions}>
          {isOffice && pageHasPanel(QUOTES.key) ? (
            <WordButton onClick={() => openPanel(store, QUOTES)}>CORPORATE PROJECTS & QUOTES</WordButton>
          ) : null}
          <span className={styles.group}>
            <WordButton onClick={startAtHome}>+ NEW CHAT</WordButton>
            <WordButton aria-pressed={panelOpen} onClick={() => setPanelOpen(store, !panelOpen)}>
              PANEL
            </WordButton>
          </span>
          <span className={styles.group}>
            {transcriptActions(store, transcriptTitle(store)).map(({ label, onClick }) => (
              <WordButton key={label} quiet onClick={onClick}>
                {label}
              </WordButton>
            ))}
            <WordButton quiet onClick={onSave}>
              SAVE
            </WordButton>
          </span>
        </div>
      )}
    </header>
  );
}
