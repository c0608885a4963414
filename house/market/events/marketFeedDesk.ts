/*
 * Lets the Desk cut off a market event feed and bring it back. The section lists each feed with a
 * button that posts to the route below, which updates the House's list of lost feeds. The calendar
 * route reads that same list at each request, so a change shows at once.
 */
import { MARKET_FEEDS } from "../../../src/market/events/marketEvents";
import type { DeskPart } from "../../domain";
import { html } from "../../markup";
import { ordersOf } from "../../orders";
import { action } from "../../pages/deskParts";
import { Refusal } from "../../refusal";

/** Feeds of market events that the House can't reach for now. */
export const lostFeeds = ordersOf<string>("lost market feeds");

/*
 * POST /market-feeds/<feed>       {reached: boolean}: whether the House reaches "economic", "earnings", "dividends",
 *                                 "splits" or "ipos"
 */
export const marketFeedDesk: DeskPart = {
  sections: [
    {
      id: "market-feeds",
      title: "Market events",
      // The button sends the opposite of the present state: for a lost feed isLost is true, so it
      // posts reached: true.
      present: (house) =>
        html`<ul>${MARKET_FEEDS.map(({ name, label }) => {
          const isLost = lostFeeds(house).includes(name);
          const [press, done] = isLost ? ["Reach it again", "It is reached."] : ["Lose it", "It can’t be reached."];
          return html`<li><div class="line"><h3>${label}</h3><span class="quiet">${isLost ? "unreachable" : "reached"}</span></div>
<div class="actions">${action(press, `/market-feeds/${name}`, done, { body: { reached: isLost } })}</div></li>`;
        })}</ul>`,
    },
  ],
  requests: ({ anyone }, house) => {
    anyone.post("/market-feeds/:id", ({ id, given: { reached } }) => {
      if (!MARKET_FEEDS.some(({ name }) => name === id)) throw new Refusal(404, "There is no such feed.");
      // Only a real boolean will do; the text "false" would otherwise count as true below.
      if (typeof reached !== "boolean") throw new Refusal(400, 'Say whether it is "reached": true or false.');
      const lost = lostFeeds(house);
      const others = lost.filter((feed) => feed !== id);
      // Rewrites the list in place, because a new array would not be the one that other callers of
      // lostFeeds get. The feed is taken out before it is put back, so losing it twice lists it
      // once.
      lost.splice(0, lost.length, ...others, ...(reached ? [] : [id]));
      return { reached };
    });
  },
};
