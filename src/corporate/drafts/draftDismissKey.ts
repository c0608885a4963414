import { firstId, firstText, isRecord } from "../../session/requests/replyFields";

/**
 * Names a corporate draft, so that the home screen's banner stays away once the member has dismissed it: by its id, else
 * by its title. "" when there is nothing to name it by.
 */
export function makeCorporateDraftDismissKey(draft: unknown, fallback = ""): string {
  if (!isRecord(draft)) return String(draft || fallback);
  const { blueprint } = draft;
  const title = firstText(draft, "title") || (isRecord(blueprint) ? firstText(blueprint, "title") : "");
  return firstId(draft, "id", "draftId") || title || fallback;
}
