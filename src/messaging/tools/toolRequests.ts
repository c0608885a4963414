import { askHouse } from "../../session/requests/askHouse";
import { asList, asRecord, asText } from "../../session/requests/replyFields";
import { asFileName, asId, asTrue, listOf, record, textOf } from "../../session/requests/replyRecords";
import { factLine } from "../../ui/primitives/FactLine";
import { conversationPath } from "../conversations/messagingRequests";

const readHit = record({
  conversation_id: asId,
  message_id: asId,
  conv_title: asText,
  sender_name: asText,
  snippet: asText,
  /** "attachment" for words inside a file. */
  matched_in: asText,
});

export async function searchMessages(query: string, signal?: AbortSignal) {
  return asList(await askHouse(`/messaging/search?q=${encodeURIComponent(query)}`, { signal })).map(readHit);
}

const readDeal = record({
  linked: asTrue,
  project: asText,
  community: asText,
  status: textOf("status_label", "status"),
  execution_ready: asTrue,
});

/** The purchase or sale that a conversation is about. */
export async function readLinkedDeal(cid: string, signal?: AbortSignal) {
  return readDeal(await askHouse(conversationPath(cid, "deal"), { signal }));
}

interface AiQuestion {
  mode: "summary" | "actions" | "draft" | "ask" | "professional";
  question?: string;
  text?: string;
}

/** What the House's assistant says about a conversation; "" for nothing. */
export async function askHouseAi(cid: string, body: AiQuestion): Promise<string> {
  return asText(asRecord(await askHouse(conversationPath(cid, "ai"), { body, repeatable: true })).answer);
}

/** A draft in better words; "" when there are none. */
export const improveDraft = (cid: string, text: string): Promise<string> =>
  askHouseAi(cid, { mode: "professional", text }).catch(() => "");

/** A line about something that came up, and a quieter one below it. */
const entriesOf = (first: string, ...others: string[]) =>
  listOf((value) => {
    const given = asRecord(value);
    return { title: asText(given[first]) || "—", about: factLine(others.map((name) => asText(given[name]))) };
  });

const readIntelligence = record({
  summary: asText,
  properties: entriesOf("label", "detail"),
  contacts: entriesOf("name", "role", "detail"),
  commitments: entriesOf("what", "who", "due"),
  dates: entriesOf("what", "when"),
  tasks: entriesOf("text", "pri", "due"),
});

/** What a conversation comes to. */
export async function askIntelligence(cid: string, signal?: AbortSignal) {
  const reply = await askHouse(conversationPath(cid, "intel"), { method: "POST", signal, repeatable: true });
  return readIntelligence(asRecord(reply).intel);
}

const readDetails = record({
  participants: listOf(record({ id: asId, name: asText, role: asText, avatar_url: asText })),
  media: listOf(record({ message_id: asId, name: asFileName })),
  files: listOf(record({ message_id: asId, name: asFileName, ext: asText })),
  links: listOf(record({ url: asText })),
  cards: asList,
  /** The same as it came, for what a group has besides. */
  context: (_value, given) => given,
});

/** Who belongs to a conversation, and what was shared in it. */
export async function readConversationDetails(cid: string, signal?: AbortSignal) {
  return readDetails(await askHouse(conversationPath(cid, "context"), { signal }));
}

const readWhatsAppLinkStatus = record({
  enabled: asTrue,
  /** This member may link a number. */
  can_connect: asTrue,
  verified: asTrue,
  linked: textOf("wa_id_masked", "wa_profile_name"),
});

export async function readWhatsAppStatus(signal?: AbortSignal) {
  return readWhatsAppLinkStatus(await askHouse("/messaging/whatsapp/status", { signal }));
}

const readWhatsAppConnectLink = record({
  qr_svg_data_uri: asText,
  short_code: asText,
  address: textOf("wa_me_url", "connect_url"),
});
export type WhatsAppConnectLink = ReturnType<typeof readWhatsAppConnectLink>;

export async function askWhatsAppConnectLink(): Promise<WhatsAppConnectLink> {
  return readWhatsAppConnectLink(await askHouse("/messaging/whatsapp/connect-link", { method: "POST" }));
}

export const disconnectWhatsApp = (): Promise<unknown> =>
  askHouse("/messaging/whatsapp/disconnect", { method: "POST", mayBeEmpty: true });
