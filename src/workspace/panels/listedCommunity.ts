import { liveValue } from "../../shell/liveValue";

/** A community that the listings on screen have homes in; "" when they have none. */
export const listedCommunity = liveValue("");
