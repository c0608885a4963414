import type { Domain } from "../domain";
import { offplanRoutes } from "./offplanRoutes";
import { seedManagedProperties } from "./seedManagedProperties";

export const domain: Domain = {
  routes: [offplanRoutes],
  seed: { managedProperties: seedManagedProperties },
};
