/*
 * Asks the House who may join a group, creates the group, and renames it or changes its members.
 * The candidates and a created group pass through record readers, so callers get typed fields
 * instead of raw JSON. Renaming and member changes are single requests whose reply is returned as
 * it comes; creation goes through sendIntoList, which can find the group by its title in the
 * conversation list when the answer to the POST was lost.
 */
import { sendIntoList } from "../../session/actions/sendOnce";
import type { JsonRequest } from "../../session/requests/askHouse";
import { asList, asText } from "../../session/requests/replyFields";
import { asCount, asId, asTrue, listOf, maybeText, record } from "../../session/requests/replyRecords";
import { holdsAll } from "../../session/requests/sameFields";
import { readShareToken } from "../../vault/sharing/shareService";
import { conversationPath, messagingFetch } from "../conversations/messagingRequests";

const readCandidate = record({ account_id: asId, name: asText, label: asText, role: asText });
export type GroupCandidate = ReturnType<typeof readCandidate>;

const readCandidates = record({
  accounts: listOf(readCandidate),
  org_scope_available: asTrue,
  can_create_org_group: asTrue,
  org_name: maybeText,
  house_supervised: asTrue,
  /** 0 for any number. */
  max_clients_per_group: asCount,
});
/** Whom the member may add to a group. */
export type GroupCandidateList = ReturnType<typeof readCandidates>;

/** "org" for the member's own organisation, "external" for people beyond it, whom the House supervises. */
export type GroupScope = "external" | "org";

/**
 * The token comes after the spread, so it is read anew for each request and replaces one that the
 * caller's request may carry.
 */
const ask = (path: string, request?: JsonRequest) => messagingFetch(path, { ...request, token: readShareToken() });

export const mayAskForGroups = (): boolean => readShareToken() !== "";

export async function fetchGroupCandidates(
  query: string,
  scope: GroupScope,
  signal?: AbortSignal,
): Promise<GroupCandidateList> {
  const search = new URLSearchParams({ q: query.trim(), scope });
  return readCandidates(await ask(`/messaging/group-candidates?${search}`, { signal }));
}

const readGroup = record({ id: asId, title: asText });

/** Answers the new conversation's id. */
export async function createGroup(title: string, scope: GroupScope, members: readonly string[]): Promise<string> {
  const path = "/messaging/conversations";
  // org_scope is true for "org" and false for "external". The trimmed title is also what isIt
  // compares, so " Palm deal " is looked for as "Palm deal", the form that was sent.
  const body = { kind: "group", new_group: true, org_scope: scope === "org", title: title.trim(), members };
  const created = await sendIntoList(path, body, {
    // A reply such as {} has no id to confirm the creation and counts as no answer.
    send: async () => readGroup(await ask(path, { body, confirms: ({ id }) => asId(id) })),
    read: async () => asList(await ask(path)).map(readGroup),
    isIt: (group) => holdsAll(group, { title: body.title }),
  });
  return created.id;
}

export const renameGroup = (cid: string, title: string) =>
  ask(conversationPath(cid), { method: "PATCH", body: { title: title.trim() } });

export const addGroupMember = (cid: string, account: string) =>
  ask(conversationPath(cid, "members"), { body: { members: [account] } });

export const changeGroupRole = (cid: string, account: string, role: "admin" | "member") =>
  ask(conversationPath(cid, "members", account), { method: "PATCH", body: { role } });

export const removeGroupMember = (cid: string, account: string) =>
  ask(conversationPath(cid, "members", account), { method: "DELETE" });
