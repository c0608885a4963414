import { useState } from "react";
import { afterOpenCall } from "../../meetings/launch/openCall";
import { houseLogout } from "../../session/houseLogout";
import { isLetterBegun } from "../../session/keptText/useKeptText";
import { isAnyPageHeld, WHAT_EXIT_LOSES } from "../../shell/leaveReasons";
import { Dialog } from "../../ui/dialogs/Dialog";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { useSingleAction } from "../../ui/timing/useSingleAction";
import styles from "./useExit.module.css";

async function isAnythingUnsent(): Promise<boolean> {
  try {
    return await (await import("../../messaging/cache/messageOutbox")).isAnythingUnsent();
  } catch {
    // Without its code nothing was sent from here.
    return false;
  }
}

/** The way out of the terminal, with the question that stands before it where something would be lost. */
export function useExit() {
  const [isAsking, setIsAsking] = useState(false);
  const [runOnce] = useSingleAction();
  const stay = () => setIsAsking(false);
  const exit = () =>
    // An open call holds the page until it has saved what is the member's.
    afterOpenCall(() =>
      runOnce(async () => {
        if ((await isAnyPageHeld()) || isLetterBegun() || (await isAnythingUnsent())) setIsAsking(true);
        else houseLogout();
      }),
    );
  const question = isAsking ? (
    <Dialog role="alertdialog" label="Not everything is saved" width={420} onClose={stay}>
      <p className={styles.question}>{WHAT_EXIT_LOSES}</p>
      <div className={styles.choices}>
        <PortalButton primary onClick={stay}>
          Stay
        </PortalButton>
        <PortalButton
          danger
          onClick={() => {
            stay();
            houseLogout();
          }}
        >
          Exit and lose it
        </PortalButton>
      </div>
    </Dialog>
  ) : null;
  return { exit, question };
}
