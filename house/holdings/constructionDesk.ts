/*
 * Lets the House's desk record how far a client's home is built and tells the client so. The
 * section lists the homes for which `isBeingBuilt` holds, each with an action that posts to the
 * route below. That route checks the home again, stores the figure and only then sends the
 * notification.
 */
import { findSeat } from "../accounts";
import type { DeskPart } from "../domain";
import { html } from "../markup";
import { tell } from "../notifications/notifications";
import { writtenAction } from "../pages/deskParts";
import { Refusal } from "../refusal";
import { givenFigure } from "../requests/offerTerms";
import { isBeingBuilt, managedProperties, nameOf } from "./managedProperties";

/*
 * POST /holdings/<id>/verify    {construction_progress_pct: 0 to 100}: how far a client's home is built
 */
export const constructionDesk: DeskPart = {
  sections: [
    {
      id: "construction",
      title: "Homes being built for clients",
      present: ({ store }) => {
        const homes = managedProperties.all(store).filter(isBeingBuilt);
        if (homes.length === 0) return html`<p class="quiet">Nothing is being built for a client.</p>`;
        // Null means that nobody has verified the progress, while 0 is a verified figure and shows
        // as "0% built".
        return html`${homes.map((home) => {
          const { id, account_id, construction_progress_pct: built } = home;
          const asks = { construction_progress_pct: "Built, in per cent" };
          return html`<p>${nameOf(home)} · ${findSeat(store, account_id)?.ref ?? ""} · ${built === null ? "not verified" : `${built}% built`}</p>
<div class="actions">${writtenAction("Verify", `/holdings/${id}/verify`, "The client knows how far it is.", { asks })}</div>`;
        })}`;
      },
    },
  ],
  requests: ({ anyone }, house) => {
    anyone.post("/holdings/:id/verify", ({ id, given }) => {
      // No seat is passed, as the desk works on the homes of all clients.
      const home = managedProperties.require(house.store, id);
      const built = givenFigure(given.construction_progress_pct, "how much is built");
      // The page may be older than the home's state: it can have been handed over or archived
      // since the list was drawn.
      if (!isBeingBuilt(home)) throw new Refusal(409, `${nameOf(home)} is no longer being built.`);
      if (built === null || built < 0 || built > 100) throw new Refusal(400, "Say how much is built, from 0 to 100%.");
      managedProperties.change(house.store, id, { construction_progress_pct: built });
      tell(house, home.account_id, {
        title: `${nameOf(home)} is ${built}% built`,
        body: "The House has verified how far the construction is.",
        event_type: "holding.construction_verified",
        category: "capital_portfolio",
        target_panel_id: "portfolio",
        entity_id: home.id,
      });
      return {};
    });
  },
};
