import { sendOnce } from "../../session/actions/sendOnce";
import { askHouse, HouseRefusal } from "../../session/requests/askHouse";
import { asList, asRecord, asText } from "../../session/requests/replyFields";
import { asCount, asId, listOf, record } from "../../session/requests/replyRecords";
import { getStoredToken, readStoredMember } from "../../session/sessionStore";
import { lastingStorage } from "../../shell/browserStorage";
import { readShareTargets } from "../documents/documentRecords";

const readTargets = record({
  conversations: listOf(record({ conversation_id: asId, kind: asText, title: asText, member_count: asCount })),
  accounts: listOf(record({ account_id: asId, name: asText, label: asText })),
});
const readMembers = record({ members: listOf(record({ id: asId })) });

export type TokenGetter = () => string | null | undefined;

/** The session to share with; "" leaves only the direct link. */
export function readShareToken(getToken?: TokenGetter): string {
  try {
    const given = getToken?.();
    if (given) return given;
  } catch {
    // The stored session does as well.
  }
  return getStoredToken() || lastingStorage.read("zq.corp.token") || "";
}

export const resolveShareRole = (role?: string) => (role || readStoredMember()?.role || "").toLowerCase();

/** Asks for what the share views and the messaging groups need. */
export function shareServiceRequest(
  apiBase: string | undefined,
  token: string,
  path: string,
  request: { method?: string; body?: object; signal?: AbortSignal } = {},
): Promise<unknown> {
  return askHouse(path, { apiBase, token, ...request });
}

const UNREACHABLE = "Unable to reach Zorv Qent sharing service. Please check your connection and try again.";

export function shareErrorMessage(failure: unknown, otherwise = "Sharing request failed."): string {
  if (failure instanceof HouseRefusal && failure.status === undefined) return UNREACHABLE;
  const message = typeof failure === "string" ? failure : asText(asRecord(failure).message);
  if (/failed to fetch|load failed|networkerror|network request failed/i.test(message)) return UNREACHABLE;
  return message || otherwise;
}

/** The conversations and accounts that the member may share into. */
export async function fetchChatTargets(token: string, query: string, signal?: AbortSignal) {
  const ask = (path: string, asked: string) =>
    shareServiceRequest(undefined, token, path + encodeURIComponent(asked), { signal });
  const { conversations, accounts } = readTargets(await ask("/messaging/share-targets?q=", query));
  const names = [...conversations.map(({ title }) => title), ...accounts.map(({ name }) => name)];

  /** Where the person's firm is needed to tell them from another of that name. */
  async function firmOf({ conversation_id, kind, title }: (typeof conversations)[number]): Promise<string> {
    if (kind === "group" || names.indexOf(title) === names.lastIndexOf(title)) return "";
    const { members } = readMembers(await ask("/messaging/conversations/", conversation_id));
    const people = readShareTargets(await ask("/documents/share-targets?q=", title));
    return people.find(({ account_id }) => members.some(({ id }) => id === account_id))?.label ?? "";
  }
  const firms = await Promise.all(conversations.map((each) => firmOf(each).catch(() => "")));
  return { accounts, conversations: conversations.map((each, index) => ({ ...each, firm: firms[index] })) };
}

interface SharedCard {
  item_kind: "property" | "document";
  item_id: string;
  note: string;
}

/** Nothing tells what has been shared. */
const shareOnce = (token: string, path: string, body: SharedCard) =>
  sendOnce(path, body, { send: () => shareServiceRequest(undefined, token, path, { body }) });

/** Puts a card into conversations. Answers how many received it. */
export async function shareIntoChat(
  token: string,
  body: SharedCard & { conversation_ids: string[]; account_ids: string[] },
): Promise<{ reply: unknown; count: number }> {
  const reply = await shareOnce(token, "/messaging/share-chat", body);
  return { reply, count: asList(asRecord(reply).conversation_ids).length || 1 };
}

export const shareByEmail = (token: string, body: SharedCard & { to_email: string; subject: string }) =>
  shareOnce(token, "/messaging/share-email", body);
