import { useClientProfile } from "../state/useClientProfile";
import { ClientNoticesPanel } from "./ClientNoticesPanel";

/** The notices of the client whose terminal this is. */
export const TerminalNotices = () => <ClientNoticesPanel client={useClientProfile()} />;
