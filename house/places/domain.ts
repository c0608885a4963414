import type { Domain } from "../domain";
import { mapRoutes } from "./mapRoutes";
import { placeRoutes } from "./placeRoutes";

export const domain: Domain = {
  routes: [placeRoutes, mapRoutes],
};
