import type { Domain } from "../domain";
import { roomRoutes } from "./roomRoutes";

export const domain: Domain = {
  routes: [roomRoutes],
};
