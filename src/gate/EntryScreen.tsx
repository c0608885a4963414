import { SpacedLabel } from "../ui/primitives/SpacedLabel";
import styles from "./EntryScreen.module.css";
import type { GateScreen } from "./gateAddress";
import { GateButton, GateEmblem, GateWordmark } from "./gateViewKit";

/** The front door. */
export function EntryScreen({ go }: { go: (screen: GateScreen) => void }) {
  return (
    <div className={styles.door}>
      <SpacedLabel reading>
        <h1 className={styles.title}>Private Entry</h1>
      </SpacedLabel>
      <GateWordmark large />
      <div className={styles.lines}>
        <p>An institutional trading house for UAE property.</p>
        <p>Positions taken, held and settled with discretion.</p>
      </div>
      <div className={styles.buttons}>
        <GateButton primary onClick={() => go("enter")}>
          Enter
        </GateButton>
        <GateButton onClick={() => go("request")}>Request Access</GateButton>
      </div>
      <p className={styles.note}>Access is extended by the desk, not requested lightly.</p>
      <GateEmblem />
    </div>
  );
}
