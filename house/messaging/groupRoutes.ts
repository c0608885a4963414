/*
 * Serves the routes that create groups, rename them and change who belongs to them. A handler
 * first settles whether the seat may act, through requireChat, requireGroup or
 * requireAdministered, then reads and checks the input, and writes last, so a refusal leaves
 * nothing half done. Renaming, adding and removing also write a system message in the same
 * transaction as the change. Two rules run through it: an agent's group holds at most one client,
 * and a group with members keeps an administrator.
 */
import { isHouseRole } from "../../src/session/houseRoles";
import { asList, asText } from "../../src/session/requests/replyFields";
import type { Seat } from "../accounts";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import type { SignedIn } from "../sessions";
import type { Store } from "../store";
import {
  addMembers,
  type Chat,
  changeRole,
  createChat,
  housePeople,
  membersOf,
  removeMember,
  requireChat,
  touchChat,
} from "./chats";
import { addMessage, tellMessage } from "./messages";
import { findPeople, requirePeople } from "./people";

const LONGEST_TITLE = 160;
const MOST_CANDIDATES = 50;

function readTitle(given: unknown): string {
  const title = asText(given).trim();
  if (!title) throw new Refusal(400, "Enter a group name.");
  if (title.length > LONGEST_TITLE) throw new Refusal(400, `A group name has at most ${LONGEST_TITLE} characters.`);
  return title;
}

/** An agent brings one client at most into a group. */
const clientLimit = ({ role }: Seat) => (role === "agent" ? 1 : null);

function requireWithinLimit(seat: Seat, roles: readonly string[]): void {
  const limit = clientLimit(seat);
  // For an agent one client passes and two give a 409. For other roles the limit is null and
  // nothing is counted.
  if (limit !== null && roles.filter((role) => role === "client").length > limit) {
    throw new Refusal(409, "An agent group may include at most one client alongside Zorv Qent.");
  }
}

/** The people asked for; with an organisation those of it alone. */
function readPeople(store: Store, speaker: SignedIn, given: unknown, orgId: string) {
  const ids = asList(given).map(asText).filter(Boolean);
  // Blank entries are dropped before this check, so a list of nothing but blanks counts as nobody.
  if (ids.length === 0) throw new Refusal(400, "Select at least one participant.");
  const people = requirePeople(store, speaker, ids);
  // An empty orgId skips this check. Otherwise one outsider refuses the whole request; they aren't
  // quietly left out.
  if (orgId && people.some(({ org_id }) => org_id !== orgId)) {
    throw new Refusal(403, "Only people of your organisation belong to this group.");
  }
  return people;
}

/** A group whose members its administrators choose. */
function requireGroup(store: Store, seat: Seat, id: string): Chat {
  const chat = requireChat(store, seat, id);
  // Being a group isn't enough: one with a channel_kind keeps its members and its name as well,
  // since every change below passes through here.
  if (chat.kind !== "group" || chat.channel_kind)
    throw new Refusal(409, "The members of this conversation stay as they are.");
  return chat;
}

function requireAdministered(store: Store, seat: Seat, id: string): Chat {
  const chat = requireGroup(store, seat, id);
  const own = membersOf(store, chat).find(({ account_id }) => account_id === seat.account_id);
  if (own?.member_role !== "admin") throw new Refusal(403, "Only administrators of the group can do that.");
  return chat;
}

/** Groups: who may belong to them, and who decides that. */
export const groupRoutes: Routes = ({ members }, house) => {
  const { store } = house;

  /** What happened to a group stands among its messages. */
  const note = (chat: Pick<Chat, "id">, body: string) =>
    tellMessage(store, addMessage(store, chat, { sender_id: "", kind: "system", body }));

  members.get("/messaging/group-candidates", ({ given, ...speaker }) => {
    const { seat } = speaker;
    const ofOrganisation = given.scope === "org";
    // The test for an empty org_id matters: a seat without an organisation would otherwise match
    // everybody else who has none.
    const found = findPeople(store, speaker, asText(given.q)).filter(
      ({ org_id }) => !ofOrganisation || (org_id !== "" && org_id === seat.org_id),
    );
    // The cut comes after the filter, so people outside the organisation don't use up any of the
    // 50 places.
    return {
      accounts: found
        .slice(0, MOST_CANDIDATES)
        .map(({ account_id, name, label, role }) => ({ account_id, name, label, role })),
      org_scope_available: seat.org_id !== "",
      can_create_org_group: seat.org_id !== "",
      house_supervised: !ofOrganisation,
      org_name: seat.org_name || null,
      max_clients_per_group: clientLimit(seat),
    };
  });

  members.post("/messaging/conversations", (asked) => {
    const { seat, given } = asked;
    const title = readTitle(given.title);
    const ofOrganisation = given.org_scope === true;
    // An empty org_id must not get past here: readPeople would take it as "no organisation asked
    // for" and skip its own check, while the group would be stored as not supervised.
    if (ofOrganisation && !seat.org_id) throw new Refusal(403, "You belong to no organisation.");
    const people = readPeople(store, asked, given.members, ofOrganisation ? seat.org_id : "");
    requireWithinLimit(
      seat,
      people.map(({ role }) => role),
    );
    const ids = people.map(({ account_id }) => account_id);
    // A group outside an organisation is supervised and takes in the House's people besides those
    // chosen. An organisation's group is stored with 0 and gets the chosen people alone.
    const chat = createChat(store, {
      title,
      org_id: ofOrganisation ? seat.org_id : "",
      house_supervised: Number(!ofOrganisation),
      admin: seat.account_id,
      members: ofOrganisation ? ids : [...ids, ...housePeople(store)],
    });
    return { id: chat.id };
  });

  members.post("/messaging/conversations/:id/with-house", ({ seat, id }) => {
    const chat = requireChat(store, seat, id);
    const people = membersOf(store, chat);
    // Somebody of the House takes part already, so the same conversation is the answer and no
    // second one is made.
    if (people.some(({ role }) => isHouseRole(role))) return { id };
    // The members go into a new group and the old conversation stays as it was. The title is cut
    // to 160 characters because it is put together here and never passes readTitle.
    const group = createChat(store, {
      title: [...people.map(({ name }) => name), "Zorv Qent"].join(", ").slice(0, LONGEST_TITLE),
      house_supervised: 1,
      admin: seat.account_id,
      members: [...people.map(({ account_id }) => account_id), ...housePeople(store)],
    });
    return { id: group.id };
  });

  members.patch("/messaging/conversations/:id", ({ seat, member, id, given }) => {
    const chat = requireAdministered(store, seat, id);
    const title = readTitle(given.title);
    store.inTransaction(() => {
      touchChat(store, chat.id, { title });
      note(chat, `${member.name} named the group “${title}”.`);
    });
    return {};
  });

  members.post("/messaging/conversations/:id/members", (asked) => {
    const { seat, member, id, given } = asked;
    const chat = requireAdministered(store, seat, id);
    const present = membersOf(store, chat);
    // People who belong already are passed over without an error. If nobody is left, the request
    // succeeds with no write and no note.
    const added = readPeople(store, asked, given.members, chat.org_id).filter(
      ({ account_id }) => !present.some((each) => each.account_id === account_id),
    );
    if (added.length === 0) return {};
    // Those present count too: with one client in the group, an agent who adds another comes to
    // two and is refused.
    requireWithinLimit(
      seat,
      [...present, ...added].map(({ role }) => role),
    );
    store.inTransaction(() => {
      const ids = added.map(({ account_id }) => account_id);
      addMembers(store, chat.id, ids, "member");
      note(chat, `${member.name} added ${added.map(({ name }) => name).join(", ")}.`);
    });
    return {};
  });

  /** The member that a path names. */
  function requireMemberOf(chat: Chat, account: unknown) {
    const found = membersOf(store, chat).find(({ account_id }) => account_id === account);
    if (!found) throw new Refusal(404, "They no longer belong to this group.");
    return found;
  }

  members.patch("/messaging/conversations/:id/members/:account", ({ seat, id, given }) => {
    const chat = requireAdministered(store, seat, id);
    const { role } = given;
    if (role !== "admin" && role !== "member") throw new Refusal(400, "A member is an administrator or none.");
    const { account_id } = requireMemberOf(chat, given.account);
    const others = membersOf(store, chat).filter((each) => each.account_id !== account_id);
    // The caller is an administrator, so this can only refuse those who give up their own role
    // while nobody else holds it. Taking the role from another member leaves the caller in others.
    if (role === "member" && !others.some(({ member_role }) => member_role === "admin")) {
      throw new Refusal(409, "A group keeps one administrator: choose another first.");
    }
    changeRole(store, chat.id, account_id, role);
    return {};
  });

  members.delete("/messaging/conversations/:id/members/:account", ({ seat, member, id, given }) => {
    const leaves = given.account === seat.account_id;
    // Leaving needs no administrator's role; removing somebody else does.
    const chat = (leaves ? requireGroup : requireAdministered)(store, seat, id);
    // Looked up before the removal, because the note afterwards still needs the name.
    const { account_id, name } = requireMemberOf(chat, given.account);
    store.inTransaction(() => {
      removeMember(store, chat.id, account_id);
      // Read again after the removal, so the one who went can't be chosen. If the only
      // administrator leaves B and C behind, B, the first in the list, takes over. If nobody is
      // left, next is undefined and no role changes.
      const [next, ...others] = membersOf(store, chat);
      // Somebody has to be able to look after the group.
      if (next && ![next, ...others].some(({ member_role }) => member_role === "admin")) {
        changeRole(store, chat.id, next.account_id, "admin");
      }
      note(chat, leaves ? `${name} left the group.` : `${member.name} removed ${name}.`);
    });
    return {};
  });
};
