import { asText } from "./requests/replyFields";
import { decodeTokenPayload, type MemberProfile } from "./sessionStore";

export type SeatChangeKind = "switched" | "signed_out";

/** Tells seats apart by their tokens: a renewed token of one seat has the same identity. Empty means no seat. */
export function seatIdentity(token: unknown): string {
  if (typeof token !== "string" || !token) return "";
  const { sub, role } = decodeTokenPayload(token);
  const seat = `${asText(sub)}|${asText(role)}`;
  return seat === "|" ? `raw:${token}` : seat;
}

/** The person a token names, or "". One person may hold several seats. */
export function tokenPerson(token: unknown): string {
  return asText(decodeTokenPayload(asText(token)).sub);
}

/** Who a sign-in belongs to: the token's subject, else the member's reference or id. */
export function personOf(token: string, member: MemberProfile | null): string {
  return tokenPerson(token) || member?.ref || member?.id || "";
}

/** The role a token names, or "". */
export function tokenRole(token: unknown): string {
  return asText(decodeTokenPayload(asText(token)).role);
}

/** What the change of a stored token means for a page opened under the old one. */
export function seatChangeKind(oldToken: unknown, newToken: unknown): SeatChangeKind | undefined {
  const before = seatIdentity(oldToken);
  const after = seatIdentity(newToken);
  if (!before || before === after) return undefined;
  return after ? "switched" : "signed_out";
}
