import { resolve } from "node:path";

/** Holds built pages, caches and the local House's data. Several copies of the product each get their own. */
export const localFolder = resolve(process.env.ZORV_LOCAL ?? ".local");
