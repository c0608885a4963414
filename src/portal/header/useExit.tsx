import { useState } from "react";
import { afterOpenCall } from "../../meetings/launch/openCall";
import { houseLogout } from "../../session/houseLogout";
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

/** The way out of the terminal, with the question that stands before it where something sent would be lost. */
export function useExit() {
  const [isAsking, setIsAsking] = useState(false);
  const [runOnce] = useSingleAction();
  const leave = () => afterOpenCall(houseLogout);
  const stay = () => setIsAsking(false);
  const exit = () =>
    void runOnce(async () => {
      if (await isAnythingUnsent()) setIsAsking(true);
      else leave();
    });
  const question = isAsking ? (
    <Dialog role="alertdialog" label="Not everything is sent" width={420} onClose={stay}>
      <p className={styles.question}>
        What you have sent into a conversation hasn't gone out yet. If you exit now, it is lost.
      </p>
      <div className={styles.choices}>
        <PortalButton primary onClick={stay}>
          Stay
        </PortalButton>
        <PortalButton
          danger
          onClick={() => {
            stay();
            leave();
          }}
        >
          Exit and lose it
        </PortalButton>
      </div>
    </Dialog>
  ) : null;
  return { exit, question };
}
