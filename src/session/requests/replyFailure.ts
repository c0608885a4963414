import { asRecord, asText } from "./replyFields";

/**
 * The sentence of a refusal that the member may read. `members` says where to look and in which order, "detail" alone
 * unless a caller says otherwise ("detail.detail" reaches into a nested record). Only texts count: a list of
 * validation errors is no sentence.
 */
export function replyFailureText(body: unknown, otherwise: string, members: readonly string[] = ["detail"]): string {
  for (const member of members) {
    const value = member.split(".").reduce<unknown>((record, name) => asRecord(record)[name], body);
    if (asText(value).trim()) return asText(value);
  }
  return otherwise;
}

/** A thrown value's own words, or the given sentence when it has none for a member. */
export function failureText(failure: unknown, otherwise: string): string {
  // Browsers word a lost connection for developers.
  if (failure instanceof TypeError) return otherwise;
  return asText(asRecord(failure).message).trim() || otherwise;
}
