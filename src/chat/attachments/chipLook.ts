import { lookProperties } from "../../ui/styles/themeColours";

/** The colours of what waits in a message, and of the camera. */
export const chipLook = lookProperties({ panel: "#14120e", line: "#3a352a", gold: "#a08c4a", mut: "#8a8578" });
