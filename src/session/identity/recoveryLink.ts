import { API_BASE_URL } from "../../shell/apiAddresses";
import { parsedRecord, type ReplyRecord } from "../requests/replyFields";
import { jsonPost } from "../requests/requestHeaders";
import { fetchWithTimeout } from "../requests/timedRequest";
import { ownAnswer } from "./authRequest";

interface RecoveryReply {
  ok: boolean;
  status: number;
  body: ReplyRecord;
}

/** Asks the House to mail a link to a new access code. It fails only where the House wasn't reached. */
export async function requestRecoveryLink(email: string): Promise<RecoveryReply> {
  const reply = await fetchWithTimeout(`${API_BASE_URL}/auth/recover`, jsonPost({ email: email.trim() }));
  const { ok, status } = reply;
  const text = await reply.text();
  return { ok, status, body: ok ? ownAnswer(text) : parsedRecord(text) };
}
