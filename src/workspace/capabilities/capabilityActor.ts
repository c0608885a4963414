import { asRecord, firstId, firstText } from "../../session/requests/replyFields";
import { decodeTokenPayload, readStoredMember } from "../../session/sessionStore";

/** Whose capabilities they are, for what is kept of them. */
export interface CapabilityActor {
  /** Never empty: a session without a known member still has its own. */
  actorSub: string;
  actorRole: string;
  /** What outlives the session is kept under the member alone; "anon" when nobody knows who that is. */
  storageSub: string;
}

/** The member whom a session belongs to. `catalogActor` is who the House says it is. */
export function resolveCapabilityActor(token: string, catalogActor?: object | null): CapabilityActor {
  const claims = decodeTokenPayload(token);
  const actor = asRecord(catalogActor);
  const member = asRecord(readStoredMember());
  const subject =
    firstId(claims, "sub") ||
    firstId(actor, "sub", "account_id", "id") ||
    firstId(member, "sub", "account_id", "id", "ref");
  return {
    actorSub: subject || (token ? `tok_${token.slice(-24)}` : "anon"),
    actorRole: firstText(actor, "role") || firstText(claims, "role") || firstText(member, "role") || "unknown",
    storageSub: subject || "anon",
  };
}
