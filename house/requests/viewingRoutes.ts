import { makeMove } from "../moves";
import type { Routes } from "../routes";
import { viewingSteps } from "./viewingMoves";
import { shownViewing, viewings } from "./viewings";

/** Viewings of homes, once a member has asked for them. */
export const viewingRoutes: Routes = ({ members }, house) => {
  const { store } = house;

  // The House's own people have none of their own, and see none of the members' here.
  for (const desk of ["client", "book"]) {
    members.get(`/${desk}/viewings`, ({ seat, given }) => ({
      viewings: viewings
        .of(store, seat)
        .filter(({ ref }) => !given.ref || ref === given.ref)
        .map(shownViewing),
    }));
  }

  for (const step of Object.keys(viewingSteps.moves)) {
    members.post(`/client/viewings/:id/${step}`, ({ seat, id, given }) => {
      viewings.require(store, id, seat);
      makeMove(house, viewingSteps, id, step, given);
      return { viewing: shownViewing(viewings.require(store, id)) };
    });
  }
};
