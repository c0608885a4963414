import { askHouse } from "../../session/requests/askHouse";
import { asList } from "../../session/requests/replyFields";
import { readTurnContext } from "../memory/chatTurns";
import { extractWebResults, type WebResultsPayload } from "./webResultsPayload";

const MAX_RUN_IDS = 8;
const MAX_RUN_ID_LENGTH = 100;
/** How many searches of one reply are told apart. */
const MAX_KEPT_RUN_IDS = 64;

function cleanRunIds(ids: readonly unknown[], limit: number): string[] {
  const texts = ids.flatMap((id) => (typeof id === "string" ? [id.trim()] : []));
  return [...new Set(texts)].filter((id) => id !== "" && id.length <= MAX_RUN_ID_LENGTH).slice(0, limit);
}

/** The searches that payloads come from, in order of first appearance. */
export function webResultRunIds(payloads: readonly WebResultsPayload[], limit = MAX_RUN_IDS): string[] {
  const ids = payloads.flatMap(({ run_ids, blocks }) => [...asList(run_ids), ...blocks.map((block) => block.run_id)]);
  return cleanRunIds(ids, limit);
}

/**
 * A reply's web results together with those of another tool event. The same list comes back when the event brings
 * nothing new.
 */
export function keepWebResults(kept: readonly WebResultsPayload[], toolEvent: unknown): readonly WebResultsPayload[] {
  const payload = extractWebResults(toolEvent);
  if (!payload) return kept;
  const ids = webResultRunIds([payload], MAX_KEPT_RUN_IDS);
  const known = new Set(webResultRunIds(kept, MAX_KEPT_RUN_IDS));
  return ids.length > 0 && ids.every((id) => known.has(id)) ? kept : [...kept, payload];
}

/** The searches that a stored turn's context names; null when it names none. */
export function webRunIdsFromContext(context: unknown, limit = MAX_RUN_IDS): string[] | null {
  const ids = cleanRunIds(asList(readTurnContext(context).web_run_ids), limit);
  return ids.length > 0 ? ids : null;
}

async function loadRun(apiBase: string, token: string, runId: string): Promise<WebResultsPayload | null> {
  try {
    const path = `/workspace/web-results/${encodeURIComponent(runId)}`;
    return extractWebResults(await askHouse(path, { apiBase: apiBase.replace(/\/+$/, ""), token }));
  } catch {
    return null;
  }
}

/** Fetches the results of earlier searches again. It never fails: a search that no longer answers is left out. */
export async function loadWebResultsForRunIds(
  apiBase: unknown,
  token: string | null | undefined,
  runIds: readonly unknown[],
): Promise<WebResultsPayload[]> {
  if (typeof apiBase !== "string") return [];
  const runs = cleanRunIds(asList(runIds), MAX_RUN_IDS).map((id) => loadRun(apiBase, token ?? "", id));
  return (await Promise.all(runs)).filter((payload) => payload !== null);
}
