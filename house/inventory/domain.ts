/*
 * Joins the land routes to the House as one domain.
 */
import type { Domain } from "../domain";
import { landRoutes } from "./landRoutes";

export const domain: Domain = { routes: [landRoutes] };
