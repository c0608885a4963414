import { isPageHeld } from "../leaveReasons";

/**
 * Marks an element that a reload would take from the member for good, such as a code that is shown once or a message
 * half written. Reloads that nobody asked for wait for another time while one is on screen.
 */
export const UNREPEATABLE = { "data-zq-unrepeatable": "" } as const;

export const UNREPEATABLE_ELEMENT = "[data-zq-unrepeatable]";

export const holdsUnrepeatable = () => isPageHeld() || document.querySelector(UNREPEATABLE_ELEMENT) !== null;
