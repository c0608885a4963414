/** The Chromium that the tests drive, or "" when there is none. */
export function findChromium(): string;
export function installChromium(): string;
