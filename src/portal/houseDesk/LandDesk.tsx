/*
 * Renders a short invitation to register a plot, together with the modal where that is done. One
 * boolean links the two: the button sets it and the modal's `onClose` clears it, while `role`
 * passes straight through.
 */
import { useState } from "react";
import { LandOpportunityModal } from "../../inventory/landIntake/LandOpportunityModal";
import { PanelHead } from "../../ui/panels/PanelHead";
import { Part } from "../../ui/panels/Part";
import { PortalButton } from "../../ui/primitives/PortalButton";
import styles from "./HouseDesk.module.css";

/** Where the House's own people register plots that can be built on. */
export function LandDesk({ role }: { role: string }) {
  // The modal stays mounted while this is false: closing it passes `open={false}` and does not
  // unmount it.
  const [open, setOpen] = useState(false);
  return (
    <div className={styles.land}>
      <PanelHead title="Development land" />
      <Part>
        <p>Register a plot with its papers, and read what building on it would cost and bring.</p>
        <div>
          <PortalButton primary onClick={() => setOpen(true)}>
            Register a plot
          </PortalButton>
        </div>
      </Part>
      <LandOpportunityModal open={open} role={role} onClose={() => setOpen(false)} />
    </div>
  );
}
