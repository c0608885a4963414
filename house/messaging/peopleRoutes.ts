import { isHouseRole } from "../../src/session/houseRoles";
import { asList, asText } from "../../src/session/replyFields";
import type { Seat } from "../accounts";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import type { Store } from "../store";
import { postCard, readCard } from "./cards";
import { type Chat, chatsOf, membersOf, openDirect, requireChat } from "./chats";
import { clientsOf, findPeople, partnerOf, requirePeople } from "./people";
import { mayWrite, postMessage } from "./posting";

const MOST_TARGETS = 20;

/** A conversation as its reader calls it. */
export function titleFor(store: Store, { account_id }: Pick<Seat, "account_id">, chat: Chat): string {
  const others = membersOf(store, chat).filter((member) => member.account_id !== account_id);
  const isHouseRoom = chat.handoff !== "" && others.every(({ role }) => isHouseRole(role));
  return isHouseRoom ? "Zorv Qent" : chat.title || others.map(({ name }) => name).join(", ");
}

/** Whom a member writes with: their agent, their broker, the clients of either, and whoever a card is shared with. */
export const peopleRoutes: Routes = ({ members }, house) => {
  const { store } = house;

  for (const role of ["agent", "broker"] as const) {
    members.post(`/messaging/my-${role}`, ({ seat }) => {
      const partner = partnerOf(store, seat, role);
      if (!partner) throw new Refusal(404, `You have no ${role} with the House.`);
      return { id: openDirect(store, seat.account_id, partner.account_id).chat.id };
    });

    members.post(`/messaging/${role}-client/:client`, ({ seat, given }) => {
      const client = clientsOf(store, seat).find(({ id }) => id === given.client);
      if (client?.status !== "approved") throw new Refusal(403, "The House has not approved that client for you.");
      return { id: openDirect(store, seat.account_id, client.account_id).chat.id };
    });

    members.get(role === "agent" ? "/agent/clients" : "/partner/clients", ({ seat }) =>
      clientsOf(store, seat).map(({ id, name, status }) => ({ id, name, status })),
    );
  }

  members.get("/messaging/share-targets", ({ given, ...speaker }) => {
    const { seat } = speaker;
    const query = asText(given.q).trim().toLowerCase();
    const chats = chatsOf(store, seat).map((chat) => ({ ...chat, people: membersOf(store, chat) }));
    const isWrittenWith = (id: string) =>
      chats.some(
        ({ kind, people }) => kind === "dm" && people.length === 2 && people.some((each) => each.account_id === id),
      );
    return {
      conversations: chats
        .filter((chat) => mayWrite(store, chat, seat))
        .map((chat) => ({
          conversation_id: chat.id,
          kind: chat.kind,
          title: titleFor(store, seat, chat),
          member_count: chat.people.length,
        }))
        .filter(({ title }) => title.toLowerCase().includes(query))
        .slice(0, MOST_TARGETS),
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
    const people = requirePeople(store, asked, asList(given.account_ids).map(asText));
    return store.inTransaction(() => {
      const chats = [
        ...asList(given.conversation_ids).map((id) => requireChat(store, seat, asText(id))),
        ...people.map(({ account_id }) => openDirect(store, seat.account_id, account_id).chat),
      ];
      if (chats.length === 0) throw new Refusal(400, "Choose at least one conversation.");
      const distinct = new Map(chats.map((chat) => [chat.id, chat]));
      for (const chat of distinct.values()) {
        postCard(house, seat, chat, card);
        if (note) postMessage(house, chat, seat, { body: note });
      }
      return { conversation_ids: [...distinct.keys()] };
    });
  });
};
