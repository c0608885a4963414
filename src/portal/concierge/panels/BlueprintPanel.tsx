/*
 * Shows the concierge desk's project, with the banner for a saved draft above the blueprint, both
 * working on the same desk.
 */
import { useSavedDraft } from "../../../corporate/drafts/useProjectDesk";
import { ProjectBlueprint } from "../../../corporate/workspace/ProjectBlueprint";
import { SavedDraftBanner } from "../../../corporate/workspace/SavedDraftBanner";
import { useConciergeDesk } from "../conciergeDesk";
import styles from "./BlueprintPanel.module.css";

/** The concierge's project at the Private Office, beside its conversation. */
export function BlueprintPanel() {
  const { blueprint } = useConciergeDesk();
  // Called for what it does to the desk; its result is not used here, and the two children get the
  // desk alone.
  useSavedDraft(blueprint);
  return (
    <div className={styles.panel}>
      <SavedDraftBanner desk={blueprint} />
      <div className={styles.blueprint}>
        <ProjectBlueprint desk={blueprint} />
      </div>
    </div>
  );
}
