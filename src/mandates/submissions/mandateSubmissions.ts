import { fetchFromHouse, HouseRefusal, maybeTaken } from "../../session/requests/askHouse";
import { replyFailureText } from "../../session/requests/replyFailure";
import { asText, firstId, type ReplyRecord, readReply } from "../../session/requests/replyFields";
import { getMandateDraft, upsertMandateDraft } from "../drafts/mandateDraftStore";
import { mandateRecorded, mandateSaved } from "../drafts/mandateNews";
import { clientDisposals } from "../records/clientLists";
import type { MandateType } from "../records/mandateRecords";
import { MANDATE_LISTS } from "../records/recordedMandates";
import { refuseSecondSale } from "../sales/salesOnRecord";
import { cardSubmission, disposalSubmission, type MandateInWords, type MandateSetting } from "./submissionBodies";

const routes = {
  purchase: { path: "/client/requirements", name: "Purchase Mandate" },
  disposal: { path: "/client/disposals", name: "Disposal Mandate" },
};

/** Only a plain refusal says that the House hasn't recorded what it was sent. */
const mayBeRecorded = (failure: unknown): boolean => failure instanceof HouseRefusal && (failure.status ?? 500) >= 500;

/** Answers the House's record of what it was sent, which counts only with an id. */
async function send(type: MandateType, submission: ReplyRecord, otherwise?: string): Promise<ReplyRecord> {
  const { path, name } = routes[type];
  const reply = await fetchFromHouse(path, {
    body: submission,
    otherwise: (status) => otherwise ?? `${name} could not be submitted (${status}).`,
  });
  const recorded = await readReply(reply);
  if (firstId(recorded, "id")) return recorded;
  const words = replyFailureText(recorded, "", ["detail", "detail.detail", "message"]);
  throw words ? new Error(words) : maybeTaken();
}

/** Gives a mandate to the House as its draft stands, and keeps the draft in step with what the House has then. */
export async function submitMandate(
  type: MandateType,
  clientId: string,
  submission: ReplyRecord,
  otherwise?: string,
): Promise<ReplyRecord> {
  const key = asText(submission.dedup_key);
  const given = getMandateDraft(key);
  const sent = { draft: given?.draft ?? {}, docs: given?.docs ?? [] };
  // What is changed from here on isn't in it.
  if (given) upsertMandateDraft(key, { sent });
  let receipt: ReplyRecord;
  try {
    if (type === "disposal") {
      const rows = await clientDisposals.read(clientId).catch(() => clientDisposals.known(clientId).answer);
      refuseSecondSale(rows, submission);
    }
    receipt = await send(type, submission, otherwise);
  } catch (failure) {
    if (given && !mayBeRecorded(failure)) upsertMandateDraft(key, { sent: given.sent });
    throw failure;
  }
  if (submission.auto_activate === false) {
    mandateSaved(type, key, sent, receipt);
    return receipt;
  }
  // The receipt needn't say on which terms: another window may have submitted this mandate before, with others.
  const rows = await MANDATE_LISTS[type].read(clientId).catch(() => []);
  const recorded = { ...receipt, ...rows.find((row) => firstId(row, "id") === firstId(receipt, "id")) };
  mandateRecorded(type, key, recorded);
  return recorded;
}

/** The same for a mandate's card. Fails with a `MandateLack` when nothing was sent. */
export async function submitMandateCard(
  { type, draft }: MandateInWords,
  setting: MandateSetting,
): Promise<ReplyRecord> {
  const submission = type === "purchase" ? cardSubmission(draft, setting) : disposalSubmission(draft, setting);
  return submitMandate(type, setting.clientId, submission);
}
