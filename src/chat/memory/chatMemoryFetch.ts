import { asRecord, asText, type ReplyRecord, readReply } from "../../session/replyFields";
import { corpAuthHeaders } from "../../session/requestHeaders";

export interface ChatMemoryRequest extends Omit<RequestInit, "headers"> {
  headers?: Record<string, string>;
}

/** A refusal of the chat memory, with the House's own sentence about it when it gave one. */
export class ChatMemoryError extends Error {
  readonly status: number;
  readonly detail: string;

  constructor(path: string, status: number, detail: string) {
    super(`chat memory ${path} failed (${status})`);
    this.status = status;
    this.detail = detail;
  }
}

/** The reply of a chat memory request; `path` lies below the API base. */
export async function chatMemoryFetch(
  apiBase: string,
  token: string,
  path: string,
  request: ChatMemoryRequest = {},
): Promise<ReplyRecord> {
  const reply = await fetch(apiBase + path, {
    ...request,
    headers: { ...corpAuthHeaders(token), ...request.headers },
  });
  if (!reply.ok) throw new ChatMemoryError(path, reply.status, asText((await readReply(reply)).detail));

  const body = await reply.text();
  // A change may be answered with nothing at all, a question may not.
  return !body && request.method ? {} : asRecord(JSON.parse(body));
}

/** A path with those of the parameters that have a value, in their order. */
export function memoryPath(path: string, parameters: Record<string, string | number | null | undefined>): string {
  const query = new URLSearchParams();
  for (const [name, value] of Object.entries(parameters)) if (value) query.append(name, String(value));
  return query.size > 0 ? `${path}?${query}` : path;
}
