import { isHouseRole } from "../src/session/houseRoles";
import type { Seat } from "./accounts";
import { Refusal } from "./refusal";

/** For what concerns the House's own people alone. */
export function requireHouseSeat({ role }: Pick<Seat, "role">): void {
  if (!isHouseRole(role)) throw new Refusal(403, "Only the House’s own people can do that.");
}
