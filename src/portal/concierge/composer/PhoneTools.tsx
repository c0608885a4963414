/*
 * Renders two buttons: one opens the tools drawer through the concierge state, the other names the
 * desk in use. What the second does depends on whether the terminal holds corporate data: with it
 * a press flips the house mode, without it a press only leaves the home board.
 */
import { switchHouseMode } from "../../../session/houseMode";
import { SignButton, WordButton } from "../../../ui/primitives/WordButton";
import { changeConcierge, modeInForce } from "../../state/terminalStore";
import { useTerminal, useTerminalStore } from "../../state/useTerminal";
import styles from "./ComposerRegion.module.css";

/** What a phone's composer has beside the way to attach: the drawer of tools, and the desk that it writes to. */
export function PhoneTools() {
  const store = useTerminalStore();
  const mode = useTerminal(modeInForce);
  // Null means that there is no second desk to switch to, so the "▾" is left off the label too.
  const hasOffice = useTerminal(({ corporate }) => corporate !== null);
  const isOffice = mode === "corporate";
  return (
    <>
      <SignButton
        sign="menu"
        label="Open tools"
        title="Open client tools"
        aria-haspopup="dialog"
        onClick={() => changeConcierge(store, { toolsOpen: true })}
      />
      <WordButton
        quiet
        className={styles.desk}
        onClick={() =>
          hasOffice ? switchHouseMode(isOffice ? "real_estate" : "corporate") : changeConcierge(store, { home: false })
        }
      >
        {isOffice ? "Corporate" : "The Qent"}
        {hasOffice ? " ▾" : ""}
      </WordButton>
    </>
  );
}
