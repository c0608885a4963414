import type { Domain } from "../domain";
import { marketRoutes } from "./marketRoutes";

export const domain: Domain = {
  routes: [marketRoutes],
};
