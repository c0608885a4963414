import { ProjectBlueprint } from "../../../corporate/workspace/ProjectBlueprint";
import { useConciergeDesk } from "../conciergeDesk";

/** The concierge's project at the Private Office, beside its conversation. */
export const BlueprintPanel = () => <ProjectBlueprint desk={useConciergeDesk().blueprint} />;
