/*
 * Offers the web page routes as one domain.
 */
import type { Domain } from "../domain";
import { webPageRoutes } from "./webPageRoutes";

export const domain: Domain = {
  routes: [webPageRoutes],
};
