import { asList, asRecord, asText } from "../../src/session/replyFields";
import type { House, SignedIn } from "../sessions";
import type { Reply } from "./replyStream";

/** The member's last words, from a text or from the text blocks beside their attachments. */
export function lastWords(messages: unknown): string {
  const { content } = asRecord(asList(messages).findLast((message) => asRecord(message).role === "user"));
  if (typeof content === "string") return content;
  return asList(content)
    .map((block) => asText(asRecord(block).text))
    .filter(Boolean)
    .join("\n");
}

/** What the concierge answers from the House's records. */
export function composeReply(_house: House, { member }: SignedIn, words: string): Reply {
  const name = member.name.split(" ")[0];
  return {
    text: `Certainly, ${name}. The House has noted “${words.slice(0, 200)}” and is looking into it.`,
    events: [],
  };
}
