/*
 * Shows the Desk the open meetings and lets it ring a client, answer a ring, end a room or stop
 * taking calls. The buttons and the form in the section post to the requests registered further
 * down, so both ways lead to the same acts. No state is kept here: each view is put together from
 * rooms, rings and attendance as they stand at that moment.
 */
import { asText } from "../../src/session/requests/replyFields";
import { PORTAL_DEV_PORTS } from "../../src/shell/deploymentSettings";
import { requireClient } from "../clients/clientRecords";
import type { DeskPart } from "../domain";
import { html, type Markup } from "../markup";
import { action, clientField, field } from "../pages/deskParts";
import { Refusal } from "../refusal";
import type { House } from "../sessions";
import { insideOf, waitingAt } from "./attendance";
import { callerForHouse, DESK_NAME, endRoom, ring, rings, settle } from "./ringing";
import { areCallsOn, switchCalls } from "./roomRoutes";
import { joinPath, type Room, rooms } from "./rooms";

/**
 * Limits the section on the page; GET /meetings lists all open rooms.
 */
const SHOWN = 8;

/**
 * Relies on joinPath ending in a query, since the name is joined on with "&".
 */
const linkOf = (room: Room) =>
  `http://localhost:${PORTAL_DEV_PORTS.client}${joinPath(room)}&name=${encodeURIComponent(DESK_NAME)}`;

function meeting({ store }: House, room: Room): Markup {
  const { id, title } = room;
  const ringing = rings.find(store, id);
  // Stays undefined for a room that has no ring, and is then filtered out of the line below the
  // title.
  const rang = ringing && `${callerForHouse(store, ringing)} rang: ${ringing.status}`;
  const here = insideOf(store, id).map(({ name }) => name);
  const waiting = waitingAt(store, id).map(({ name }) => `${name} waits`);
  const path = `/meetings/${id}`;
  // Accept and Decline show only while the ring is unanswered and names an account.
  const isAsked = ringing?.status === "ringing" && ringing.account_id !== "";
  return html`<li><div class="line"><h3>${title}</h3><span class="quiet">${room.status}</span></div>
<p class="quiet">${[rang, ...here, ...waiting].filter(Boolean).join(" · ") || "Nobody is there."}</p>
<div class="actions">${isAsked && action("Accept", `${path}/accept`, "Accepted. Open the room to be there.")}
${isAsked && action("Decline", `${path}/decline`, "Declined.")}
<a class="button small" href="${linkOf(room)}" target="_blank">Open as a guest</a>
${action("End the meeting", `${path}/end`, "The meeting has ended.")}</div></li>`;
}

function present(house: House): Markup {
  const { store } = house;
  const open = rooms.all(store).filter(({ status }) => status === "open");
  // The button offers the opposite of what holds now: while calls are taken, it posts "off".
  const [to, label] = areCallsOn(store) ? (["off", "Take no calls"] as const) : (["on", "Take calls again"] as const);
  return html`${action(label, "/meetings/calls", "Done.", { body: { to } })}
<ul>${open
    .slice(-SHOWN)
    .reverse()
    .map((room) => meeting(house, room))}</ul>`;
}

/**
 * The field names title and context_ref have to match what /meetings/ring reads.
 */
const form = ({ store }: House): Markup => html`<form class="fields" data-post="/meetings/ring" data-done="It rings.">
${clientField(store)}
${field("What for", "title")}
${field("Home that it is about", "context_ref")}
<div class="actions"><button class="button small">Ring</button></div></form>`;

/*
 * GET  /meetings                              {meetings: [{id, title, link, ring, here, waiting}]}, the open ones, the newest first
 * POST /meetings/ring                         {client: <ref>, title?, context_ref?}: the Desk calls; {room_id, link}
 * POST /meetings/<room>/accept, /decline      the Desk answers; {link}
 * POST /meetings/<room>/end                   {}
 * POST /meetings/calls                        {to: "on" or "off"}
 */
export const meetingDesk: DeskPart = {
  sections: [{ id: "meetings", title: "Meetings and calls", present, form }],
  requests: ({ anyone }, house) => {
    const { store } = house;
    // filter gives a new array, so reverse leaves the one from rooms.all as it was.
    anyone.get("/meetings", () => ({
      meetings: rooms
        .all(store)
        .filter(({ status }) => status === "open")
        .reverse()
        .map((room) => ({
          id: room.id,
          title: room.title,
          link: linkOf(room),
          ring: rings.find(store, room.id)?.status ?? "",
          here: insideOf(store, room.id).map(({ name }) => name),
          waiting: waitingAt(store, room.id).map(({ name }) => name),
        })),
    }));

    anyone.post("/meetings/ring", ({ given }) => {
      const callee = requireClient(store, asText(given.client));
      // The Desk rings with undefined in the caller's place. A title of nothing but spaces is
      // trimmed away and becomes "Video Call".
      const { room } = ring(house, undefined, [callee.account_id], {
        title: asText(given.title).trim() || "Video Call",
        context_ref: asText(given.context_ref).trim(),
      });
      return { room_id: room.id, link: linkOf(room) };
    });

    // Both answers run the same steps and differ only in the status that they settle.
    for (const [answer, status] of [
      ["accept", "accepted"],
      ["decline", "declined"],
    ] as const) {
      anyone.post(`/meetings/:id/${answer}`, ({ id }) => {
        // When settle reports no success, the Desk gets 409 instead of a link.
        if (!settle(house, id, status, "desk")) throw new Refusal(409, "That call has ended.");
        return { link: linkOf(rooms.require(store, id)) };
      });
    }

    anyone.post("/meetings/:id/end", ({ id }) => {
      endRoom(house, rooms.require(store, id).id);
      return {};
    });

    anyone.post("/meetings/calls", ({ given }) => {
      // Whatever isn't exactly "off" counts as "on", a missing value too.
      switchCalls(store, given.to === "off" ? "off" : "on");
      return {};
    });
  },
};
