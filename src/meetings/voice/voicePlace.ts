import { liveValue } from "../../shell/liveValue";

/** Where a talk with the House has its pill while a view covers the composer that it began in. */
export const voicePlace = liveValue<HTMLElement | null>(null);
