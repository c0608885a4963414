import type { CorporateBrief } from "../../chat/corporatePrompts/corporateBrief";
import { asRecord, asText, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { asId } from "../../session/requests/replyRecords";

/** Sends a request below the API base and gives the JSON of a success; it fails with the caller's own words. */
export type DraftRequest = (path: string, options: { method: string; body?: object }) => Promise<unknown>;

export interface CorporateDraftReceipt extends ReplyRecord {
  id: string;
  status: string;
}

export interface DraftDiscardReceipt extends ReplyRecord {
  ok: true;
  discarded_id?: unknown;
  /** The draft that is current from now on, {`id`, `blueprint`}. */
  next_draft?: unknown;
}

interface DraftStep {
  request: DraftRequest;
  /** Whether the view that began this is still the one on screen. */
  isCurrent?: () => boolean;
}

interface Submission extends DraftStep {
  blueprint: CorporateBrief;
  draftId?: string | null;
  messages?: readonly { who: string; text: string }[];
  discoveryState?: { workflow_stage: string; completeness: number };
  /** Hears under which id it was saved, so that another try doesn't make a second draft. */
  onSaved?: (draftId: string) => void;
}

export const DRAFT_NOT_CONFIRMED = "The House did not return a confirmed draft. Review Corporate before retrying.";

export const draftPath = (draftId: string) => `/corporate/project-draft/${encodeURIComponent(draftId)}`;

/** Fails with an "AbortError", which callers pass over in silence. */
function requireCurrent(isCurrent: () => boolean): void {
  if (!isCurrent()) throw new DOMException("This project view is no longer active.", "AbortError");
}

function readReceipt(reply: unknown): CorporateDraftReceipt {
  const receipt = asRecord(reply);
  return { ...receipt, id: asId(receipt.id), status: asText(receipt.status) };
}

/** Saves a blueprint and hands it to the House; done only once both are confirmed. */
export async function submitCorporateDraft(submission: Submission): Promise<CorporateDraftReceipt> {
  const { request, blueprint, draftId, messages, discoveryState, onSaved, isCurrent = () => true } = submission;
  requireCurrent(isCurrent);
  const body = {
    blueprint,
    ...(draftId && { draft_id: draftId }),
    ...(messages && { messages }),
    ...(discoveryState && { discovery_state: discoveryState }),
  };
  const saved = readReceipt(await request("/corporate/project-draft", { method: "POST", body }));
  requireCurrent(isCurrent);
  // The answer to an earlier submission was lost.
  if (draftId && saved.id === draftId && saved.status && saved.status !== "draft") return saved;
  if (!saved.id || saved.status !== "draft") throw new Error(DRAFT_NOT_CONFIRMED);
  onSaved?.(saved.id);

  const submitted = readReceipt(
    await request(`${draftPath(saved.id)}/submit`, { method: "POST", body: {} }).catch(async (failure) => {
      // The answer alone may be lost: how the draft stands by now tells.
      const path = `/corporate/project-draft?draft_id=${encodeURIComponent(saved.id)}`;
      const now = await request(path, { method: "GET" }).catch(() => null);
      if (readReceipt(now).status !== "submitted") throw failure;
      return now;
    }),
  );
  requireCurrent(isCurrent);
  if (submitted.id !== saved.id || submitted.status !== "submitted") {
    throw new Error("Submission was not confirmed. Check Corporate before retrying.");
  }
  return submitted;
}

/** Discards a draft; one that was never saved needs no request. */
export async function discardCorporateDraft({
  request,
  draftId,
  isCurrent = () => true,
}: DraftStep & { draftId: string | null | undefined }): Promise<DraftDiscardReceipt> {
  requireCurrent(isCurrent);
  const id = String(draftId ?? "").trim();
  if (!id) return { ok: true, discarded_id: null, next_draft: null };
  const reply = await request(draftPath(id), { method: "DELETE" });
  requireCurrent(isCurrent);
  if (!isRecord(reply) || reply.ok !== true) throw new Error("Draft discard was not confirmed by the House.");
  return { ...reply, ok: true };
}
