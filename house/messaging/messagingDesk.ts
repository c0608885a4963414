/*
 * Lets the Desk act in messaging as any seat, through a page section and a few requests. A request
 * first resolves the account, then marks it as online, then finds or opens the conversation, and
 * hands all of it to the matching entry of the acts table. The section shows the newest
 * conversations and gives each person in them buttons whose paths lead to those same requests. A
 * new act needs its entry in the table and, to be seen on the page, a button.
 */
import { asText } from "../../src/session/requests/replyFields";
import { findMember, listSeats, type Seat } from "../accounts";
import type { DeskPart } from "../domain";
import { html, type Markup } from "../markup";
import { action, time } from "../pages/deskParts";
import { Refusal } from "../refusal";
import type { House } from "../sessions";
import type { Store } from "../store";
import { say } from "./assistant";
import { type Chat, type ChatMember, findChat, membersOf, newestChats, openDirect, openHouseRoom } from "./chats";
import { listChats } from "./conversationList";
import { markPresence, markTyping } from "./live/collections";
import { changeMessage, previewOf, readMessages } from "./messages";
import { markRead } from "./posting";

const SHOWN = 8;
const WHATSAPP_STATES = ["queued_window_closed", "sent", "delivered", "read"];

/** A seat by its account or its reference. */
function requireAccount(store: Store, named: unknown): Seat {
  // The match is exact, so a missing name or one in other letters' case ends in the 404 below.
  const seat = listSeats(store).find(({ account_id, ref }) => account_id === named || ref === named);
  if (!seat) throw new Refusal(404, "The House has no such account.");
  return seat;
}

/** A conversation of that seat: by its id, by whom it is held with, or "house". */
function requireConversation(store: Store, seat: Seat, named: unknown): Chat {
  // "house" is settled first; otherwise it would be looked up as an id and then as an account.
  if (named === "house") return openHouseRoom(store, seat).chat;
  // A name that is no conversation of this seat is taken for a person. The id of somebody else's
  // conversation therefore ends in requireAccount's 404, and does not open it.
  return (
    findChat(store, seat, asText(named)) ??
    openDirect(store, seat.account_id, requireAccount(store, named).account_id).chat
  );
}

/** What the Desk does in the name of a seat. */
const acts: Record<string, (house: House, chat: Chat, seat: Seat, given: Record<string, unknown>) => void> = {
  // Goes through say, not addMessage, and writes nothing if the seat has no member.
  write: (house, chat, seat, { body }) => {
    const member = findMember(house.store, seat.member_id);
    if (member) say(house, chat, { seat, member }, body);
  },
  type: ({ store }, chat, { account_id }) => markTyping(store, chat.id, account_id),
  read: (house, chat, seat) => markRead(house, chat, seat),
  whatsapp: ({ store }, chat, { account_id }, { state }) => {
    // Messages come oldest first and without a limit, so this finds the seat's newest one however
    // far back it stands.
    const message = readMessages(store, chat.id).findLast(({ sender_id }) => sender_id === account_id);
    if (!message) throw new Refusal(409, "They have written nothing there.");
    // A message without a state has index -1 and so gets the first one; "delivered" at 2 moves to
    // "read" at 3; after "read" the round begins again.
    const next = WHATSAPP_STATES[(WHATSAPP_STATES.indexOf(message.wa_delivery) + 1) % WHATSAPP_STATES.length] ?? "";
    // A state that was given wins over the next in turn, and must be one of the list.
    const wa_delivery = asText(state) || next;
    if (!WHATSAPP_STATES.includes(wa_delivery)) throw new Refusal(400, `A state is ${WHATSAPP_STATES.join(", ")}.`);
    changeMessage(store, message, { wa_delivery });
  },
};

/** One person of a conversation, with all that they could do there. */
function person({ id }: Chat, { account_id, name }: ChatMember): Markup {
  // With an empty act the path serves as the element's id, distinct for each person in each
  // conversation.
  const path = (act: string) => `/messaging/${account_id}/${id}/${act}`;
  return html`<details><summary class="button small" id="${path("")}">${name}</summary>
<div class="present"><form class="fields" data-post="${path("write")}" data-done="${name} has written.">
<label class="field wide"><span>Message</span><textarea class="control area" name="body" rows="2" required></textarea></label>
<div class="actions"><button class="button small">Write</button></div></form>
<div class="actions">${action("Types", path("type"), `${name} types.`)}
${action("Reads", path("read"), `${name} has read it.`)}
${action("Moves on at WhatsApp", path("whatsapp"), `${name}’s last message has moved on at WhatsApp.`)}
${action("Is here", `/messaging/${account_id}/online`, `${name} is online for a minute.`)}
${action("Is away", `/messaging/${account_id}/away`, `${name} is away.`)}</div></div></details>`;
}

function conversations({ store }: House): Markup {
  return html`<ul>${newestChats(store, SHOWN).map((chat) => {
    const people = membersOf(store, chat);
    const [last] = readMessages(store, chat.id, { limit: 1 });
    return html`<li>
<div class="line"><h3>${chat.title || people.map(({ name }) => name).join(", ")}</h3>${time(chat.last_at)}</div>
${last && html`<p>${previewOf(last)}</p>`}
<div class="actions">${people.map((each) => person(chat, each))}</div></li>`;
  })}</ul>`;
}

/*
 * Accounts are named by their references, such as "BR-2001"; conversations by their id, by whom they are held with, or as
 * "house".
 *
 * GET  /messaging/<account>                               {conversations}, as that account lists them
 * POST /messaging/<account>/<conversation>/write          {body}
 * POST /messaging/<account>/<conversation>/type, /read    {}
 * POST /messaging/<account>/<conversation>/whatsapp       {state?}: their last message there is "delivered" or whatever
 *                                                         comes next at WhatsApp
 * POST /messaging/<account>/online, /away                 {}
 */
export const messagingDesk: DeskPart = {
  sections: [{ id: "conversations", title: "Conversations", present: conversations }],
  requests: ({ anyone }, house) => {
    const { store } = house;
    anyone.get("/messaging/:id", ({ id }) => ({ conversations: listChats(store, requireAccount(store, id)) }));

    // Presence belongs to the account, so these paths name no conversation.
    for (const presence of ["online", "away"]) {
      anyone.post(`/messaging/:id/${presence}`, ({ id }) => {
        markPresence(store, requireAccount(store, id).account_id, presence === "online");
        return {};
      });
    }

    for (const [act, carryOut] of Object.entries(acts)) {
      anyone.post(`/messaging/:id/:conversation/${act}`, ({ id, given }) => {
        const seat = requireAccount(store, id);
        // Whoever acts is online. This stands after requireAccount, so an unknown account changes
        // nothing, but before the conversation is resolved: a refusal there leaves the seat
        // online.
        markPresence(store, seat.account_id, true);
        carryOut(house, requireConversation(store, seat, given.conversation), seat, given);
        return {};
      });
    }
  },
};
