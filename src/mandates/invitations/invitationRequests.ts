import { sendOnce } from "../../session/actions/sendOnce";
import { askHouse } from "../../session/requests/askHouse";
import { asRecord, asText } from "../../session/requests/replyFields";
import { type PrivateInvitation, readInvitation } from "./invitationRecords";

const pathOf = (id: string) => `/client/invitation/${encodeURIComponent(id)}`;

/** Opens an invitation: the House notes that the client has seen it. */
export async function loadInvitation(id: string, signal?: AbortSignal): Promise<PrivateInvitation> {
  const invitation = readInvitation(await askHouse(pathOf(id), { signal }));
  if (invitation.id !== id) throw new Error("Invitation record did not match.");
  return invitation;
}

/** Puts an invitation on the client's shortlist, or takes it off. */
export async function saveInvitation(id: string, saved: boolean): Promise<void> {
  const otherwise = () => "The desk could not record the shortlist just now.";
  await askHouse(`${pathOf(id)}/shortlist`, { body: { saved }, mayBeEmpty: true, otherwise });
}

export type InvitationAnswer =
  | { action: "interested"; confirm: true }
  | { action: "information_requested"; note: string }
  | { action: "passed"; note?: string };

/** Answers the desk's word for the client; "" without one. The invitation itself tells what was answered last. */
export function answerInvitation(id: string, answer: InvitationAnswer): Promise<string> {
  const path = `${pathOf(id)}/respond`;
  const otherwise = () => "The desk could not record the response just now.";
  return sendOnce(path, answer, {
    send: async () => asText(asRecord(await askHouse(path, { body: answer, mayBeEmpty: true, otherwise })).note),
    arrived: async () => ((await loadInvitation(id)).status === answer.action ? "" : undefined),
  });
}
