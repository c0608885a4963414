import { liveValue } from "../../shell/liveValue";

/** Where a talk with the House has its pill while a view covers the button that began it. */
export const voicePlace = liveValue<HTMLElement | null>(null);
