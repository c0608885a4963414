import { askHouse, HouseRefusal, type HouseRequest } from "../../session/requests/askHouse";
import { asList, asRecord, asText, firstText } from "../../session/requests/replyFields";

/** The session that asks, and what may stop it. */
export type CapabilitySession = Pick<HouseRequest, "apiBase" | "token" | "signal">;

/** What a refusal's `detail` tells the member, which may also be a list of complaints or a record. */
export function capabilityErrorDetail(detail: unknown): string {
  if (Array.isArray(detail)) {
    return asList(detail)
      .map((complaint) => firstText(asRecord(complaint), "msg") || "Invalid action input")
      .join("; ");
  }
  return asText(detail) || firstText(asRecord(detail), "message");
}

/** Asks for or about an action. A refusal keeps the House's whole reply, which may be the action's receipt. */
export async function capabilityApiRequest(path: string, request: HouseRequest = {}): Promise<unknown> {
  try {
    const otherwise = (status: number) => `The action could not be confirmed (${status}).`;
    return await askHouse(path, { ...request, otherwise, repeatable: true, mayBeEmpty: true });
  } catch (failure) {
    if (!(failure instanceof HouseRefusal)) throw failure;
    const { reply, message, status, words } = failure;
    throw new HouseRefusal(capabilityErrorDetail(reply.detail) || message, status, reply, words);
  }
}
