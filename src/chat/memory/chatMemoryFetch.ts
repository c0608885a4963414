import { askHouse, HouseRefusal, type HouseRequest } from "../../session/requests/askHouse";
import { asRecord, type ReplyRecord } from "../../session/requests/replyFields";

/** The reply of a chat memory request; `path` lies below the API base. */
export async function chatMemoryFetch(
  apiBase: string,
  token: string,
  path: string,
  request: Pick<HouseRequest, "method" | "body" | "keepalive"> = {},
): Promise<ReplyRecord> {
  const otherwise = (status: number) => `chat memory ${path} failed (${status})`;
  // A change may be answered with nothing at all, a question may not.
  const mayBeEmpty = request.method !== undefined;
  return asRecord(await askHouse(path, { ...request, apiBase, token: token || undefined, otherwise, mayBeEmpty }));
}

/** The House has the conversation no more, or shows it to this member no more. */
export const isGone = (failure: unknown): boolean => failure instanceof HouseRefusal && failure.status === 404;

/** A path with those of the parameters that have a value, in their order. */
export function memoryPath(path: string, parameters: Record<string, string | number | null | undefined>): string {
  const query = new URLSearchParams();
  for (const [name, value] of Object.entries(parameters)) if (value) query.append(name, String(value));
  return query.size > 0 ? `${path}?${query}` : path;
}
