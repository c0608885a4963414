/*
 * Opens direct conversations between clients and their agents or brokers, and shares cards with
 * several conversations at once. Who may be reached comes from the representation records and from
 * `findPeople` and `requirePeople`; `openDirect` then supplies the conversation. The share targets
 * offer conversations and people apart, and the share request takes ids of both kinds and brings
 * them together into one set of chats.
 */
import { conversationTitle } from "../../src/messaging/conversations/conversationLabels";
import { readConversation } from "../../src/messaging/conversations/conversationRecords";
import { asList, asText } from "../../src/session/requests/replyFields";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import { postCard, readCard } from "./cards";
import { openDirect, requireChat } from "./chats";
import { listChats } from "./conversationList";
import { clientsOf, findPeople, partnerOf, requirePeople } from "./people";
import { mayWrite, postMessage } from "./posting";

/**
 * Caps each of the two lists by itself and after filtering, so one reply holds at most 40 targets.
 */
const MOST_TARGETS = 20;

/** Whom a member writes with: their agent, their broker, the clients of either, and whoever a card is shared with. */
export const peopleRoutes: Routes = ({ members }, house) => {
  const { store } = house;

  for (const role of ["agent", "broker"] as const) {
    members.post(`/messaging/my-${role}`, ({ seat }) => {
      // Only an approved representation counts here, so a client whose broker is still pending
      // gets the 404.
      const partner = partnerOf(store, seat, role);
      if (!partner) throw new Refusal(404, `You have no ${role} with the House.`);
      return { id: openDirect(store, seat.account_id, partner.account_id).chat.id };
    });

    members.post(`/messaging/${role}-client/:client`, ({ seat, given }) => {
      // The id compared is the client's seat reference, not the account id. Pending clients are in
      // this list too, which is why the status is checked; an unknown id gives undefined and ends
      // in the same refusal.
      const client = clientsOf(store, seat).find(({ id }) => id === given.client);
      if (client?.status !== "approved") throw new Refusal(403, "The House has not approved that client for you.");
      return { id: openDirect(store, seat.account_id, client.account_id).chat.id };
    });

    // Pending clients are listed with their status, while the account id is held back from the
    // reply.
    members.get(role === "agent" ? "/agent/clients" : "/partner/clients", ({ seat }) =>
      clientsOf(store, seat).map(({ id, name, status }) => ({ id, name, status })),
    );
  }

  members.get("/messaging/share-targets", ({ given, ...speaker }) => {
    const { seat } = speaker;
    const query = asText(given.q).trim().toLowerCase();
    const chats = listChats(store, seat).map(readConversation);
    // True for a direct conversation with exactly one participant, who is this account. Such a
    // person already stands among the conversations and is left out of the accounts.
    const isWrittenWith = (id: string) =>
      chats.some(({ kind, participants: [one, another] }) => kind === "dm" && one?.id === id && !another);
    // An empty query matches every title, whereas `findPeople` then narrows the accounts to people
    // already known, the same firm and the House.
    return {
      conversations: chats
        .filter((chat) => mayWrite(store, chat, seat) && conversationTitle(chat).toLowerCase().includes(query))
        .slice(0, MOST_TARGETS)
        .map((chat) => ({
          conversation_id: chat.id,
          kind: chat.kind,
          title: conversationTitle(chat),
          member_count: chat.participants.length + 1,
        })),
      accounts: findPeople(store, speaker, query)
        .filter(({ account_id }) => !isWrittenWith(account_id))
        .slice(0, MOST_TARGETS)
        .map(({ account_id, name, label }) => ({ account_id, name, label })),
    };
  });

  members.post("/messaging/share-chat", (asked) => {
    const { seat, given } = asked;
    const card = readCard(store, seat, given.item_kind, asText(given.item_id));
    const note = asText(given.note).trim();
    // Repeated account ids do no harm, as `requirePeople` counts distinct ones; an empty list
    // passes.
    const people = requirePeople(store, asked, asList(given.account_ids).map(asText));
    // One refused conversation undoes the whole share, including direct conversations just opened.
    // `postMessage` starts a transaction of its own within this one.
    return store.inTransaction(() => {
      const chats = [
        ...asList(given.conversation_ids).map((id) => requireChat(store, seat, asText(id))),
        ...people.map(({ account_id }) => openDirect(store, seat.account_id, account_id).chat),
      ];
      if (chats.length === 0) throw new Refusal(400, "Choose at least one conversation.");
      // Somebody may choose a direct conversation and also the person in it. Keyed by id, the two
      // become one entry and the card is posted once.
      const distinct = new Map(chats.map((chat) => [chat.id, chat]));
      for (const chat of distinct.values()) {
        postCard(house, seat, chat, card, note);
        if (note) postMessage(house, chat, seat, { body: note });
      }
      return { conversation_ids: [...distinct.keys()] };
    });
  });
};
