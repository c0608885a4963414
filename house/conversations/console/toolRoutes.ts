/*
 * Lets the House's own people list the changes they asked for in one conversation and approve or
 * reject each by its id. Both paths check the role first, then leave the rest to the stored runs.
 */
import { isHouseRole } from "../../../src/session/houseRoles";
import type { Seat } from "../../accounts";
import { Refusal } from "../../refusal";
import type { Routes } from "../../routes";
import { approvalOf, decideRun, toolRuns } from "./toolRuns";

function requireHouse({ role }: Seat): void {
  if (!isHouseRole(role)) throw new Refusal(403, "Only the House’s own people have its intelligence change something.");
}

/** What the House's intelligence has done for its people, and what waits for their word. */
export const toolRoutes: Routes = ({ members }, house) => {
  members.get("/ai/tools", ({ seat, given }) => {
    requireHouse(seat);
    // Taken for the seat first, since two consoles may use one conversation name.
    const runs = toolRuns.of(house.store, seat).filter((run) => run.conversation_id === given.conversation_id);
    return { runs: runs.map((run) => ({ ...approvalOf(run), created_at: run.created_at })) };
  });

  for (const verdict of ["approve", "reject"] as const) {
    members.post(`/ai/tools/:id/${verdict}`, ({ seat, id }) => {
      // Comes before the lookup, so a client gets 403 whatever the id.
      requireHouse(seat);
      const { status } = decideRun(house, seat, id, verdict === "approve");
      return { id, status };
    });
  }
};
