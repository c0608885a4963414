import { join } from "node:path";
import { localFolder } from "../scripts/localFolder";
import { buildPages, PAGES } from "../web/pageBuild";

/** Apart from the pages of a House that may be running beside the tests. */
export const BUILT_PAGES = join(localFolder, "journeyPages");

/** Runs once, before the workers start. */
export default () => buildPages(PAGES, BUILT_PAGES);
