import { askHouse, HouseRefusal } from "../../session/requests/askHouse";
import { asText, firstText, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { asCount, asTrue, listOf, record } from "../../session/requests/replyRecords";
import { raise } from "../../shell/houseEvents";
import { displayValue } from "../land/looseValues";

declare module "../../shell/houseEvents" {
  interface HouseEvents {
    /** The network's terms must be accepted before the House imports links; the detail says which. */
    "zorv:terms-acceptance-required": ReplyRecord;
  }
}

export type ImportLane = "house" | "partner" | "agent";

const LANES: Readonly<Record<string, ImportLane>> = {
  staff: "house",
  mlro: "house",
  admin: "house",
  broker: "partner",
  developer: "partner",
  agent: "agent",
};

/** Where a seat's imports go; clients and investors have none. */
export function importLaneForRole(role: string): ImportLane | null {
  const name = role.toLowerCase();
  return Object.hasOwn(LANES, name) ? (LANES[name] ?? null) : null;
}

const importConsoleBase = (lane?: ImportLane | null) =>
  lane === "house" ? "/book/import-console" : "/partner/import-console";

export const IMPORT_OUTAGE_COPY =
  "THE HOUSE COULD NOT BE ASKED WHETHER LINK IMPORT IS AVAILABLE — this is an outage, not a refusal. Nothing about this link has been decided. Try again in a moment; if it persists, the desk should be told.";
export const IMPORT_TERMS_COPY =
  "Link imports open once the Zorv Qent network terms are accepted — press ACCEPT in the network terms strip at the top of the desk, then try again.";

/** The one way in which anything is written: terms that aren't accepted are asked for. */
export async function postImportConsole(path: string, body: object = {}, repeatable = false): Promise<unknown> {
  try {
    return (await askHouse(path, { body, repeatable, mayBeEmpty: true })) ?? null;
  } catch (failure) {
    if (!(failure instanceof HouseRefusal) || !failure.status) throw failure;
    const { status, reply } = failure;
    if (status === 428) {
      raise("zorv:terms-acceptance-required", reply);
      throw new HouseRefusal(IMPORT_TERMS_COPY, status, reply);
    }
    throw new HouseRefusal(firstText(reply, "detail", "message") || "request failed", status, reply);
  }
}

/** Whether a seat may import links now. */
export interface ImportProbe {
  enabled: boolean;
  /** "enabled", "not_enabled", "not_permitted", "outage" or "terms_required". */
  state: string;
  message: string;
  lane: ImportLane | null;
  /** Of the refusal that it was made from. */
  status?: number;
}

const OUTAGE: ImportProbe = { enabled: false, state: "outage", message: IMPORT_OUTAGE_COPY, lane: null };

/** It never fails: what can't be asked or understood is an outage, and no refusal. */
export async function probeImportConsole(lane: ImportLane, mode = ""): Promise<ImportProbe> {
  try {
    const path = importConsoleBase(lane) + (mode && `?mode=${encodeURIComponent(mode)}`);
    const probe = await askHouse(path, { mayBeEmpty: true });
    return isRecord(probe) && asText(probe.state) ? (probe as unknown as ImportProbe) : OUTAGE;
  } catch (failure) {
    const status = failure instanceof HouseRefusal ? failure.status : undefined;
    return status ? { ...OUTAGE, status } : OUTAGE;
  }
}

const readQuestion = record({
  id: asText,
  prompt: asText,
  blocking: asTrue,
  scope: asText,
  count: asCount,
  evidence: listOf(asText),
  answer_kind: asText,
  choices: listOf(asText),
});
export type ImportQuestionRecord = ReturnType<typeof readQuestion>;

const readFound = record({
  field: asText,
  value: (value) => displayValue(value, ""),
  uncertain: asTrue,
  rung: asText,
  pointer: asText,
});

/** What the House has read on a page; nothing is written by it. */
export const readImportCard = record({
  url: asText,
  lane: asText,
  offer: asText,
  offer_why: asText,
  policy_refusal: asText,
  rungs_used: listOf(asText),
  found: listOf(readFound),
  description: asText,
  images: asCount,
  same_origin_links: asCount,
  lands_in: asText,
  jurisdiction: asText,
  jurisdiction_conflict: asText,
  ownership: record({ state: asText, pointer: asText }),
  walled: asText,
  questions: listOf(readQuestion),
  /** The conversation and the view that it belongs to. */
  convId: asText,
  viewId: asText,
});
export type ImportReadCard = ReturnType<typeof readImportCard>;

export const readImportLink = async (lane: ImportLane, url: string, mode?: string): Promise<ImportReadCard> =>
  readImportCard(await postImportConsole(`${importConsoleBase(lane)}/read`, { url, mode }, true));

export type ImportAnswers = Readonly<Record<string, string>>;

/** Asks the House to take a property in. */
export const proposeHouseImport = (url: string, answers: ImportAnswers = {}, conversation_id = "") =>
  postImportConsole("/book/import-console/propose", { url, answers, conversation_id });

export const startPartnerImport = (url: string, answers: ImportAnswers = {}, caps?: object) =>
  postImportConsole("/partner/import-console/start", {
    url,
    answers,
    ...(caps && Object.keys(caps).length > 0 && { caps }),
  });

interface AgentImport {
  url: string;
  /** Without it the page is only looked at. */
  create?: boolean;
  answers?: ImportAnswers;
  import_photos?: boolean;
  auto_submit?: boolean;
  preview_proposal?: unknown;
  preview_jurisdiction?: string;
  listing_stage?: string;
}

export function agentListingFromLink({ url, create = false, ...asked }: AgentImport) {
  const { auto_submit, import_photos, answers, preview_proposal, preview_jurisdiction, listing_stage } = asked;
  const filled = Object.entries({ answers, preview_proposal, preview_jurisdiction, listing_stage }).filter(
    ([, value]) => value,
  );
  return postImportConsole("/agent/listings/from-link", {
    url,
    create,
    ...(create && { auto_submit, import_photos }),
    ...Object.fromEntries(filled),
  });
}

interface VaultFiling {
  lane: ImportLane;
  url: string;
  fileName: string;
  purpose: string;
  answers?: ImportAnswers;
}

/** Files the page itself, in place of a property. */
export const fileLinkToVault = ({ lane, url, fileName, purpose, answers = {} }: VaultFiling) =>
  postImportConsole(`${importConsoleBase(lane)}/vault`, {
    url,
    file_name: fileName,
    purpose,
    ...(Object.keys(answers).length > 0 && { answers }),
  });

const jobPath = (lane: ImportLane, job: string, step: string) =>
  `${importConsoleBase(lane)}/${encodeURIComponent(job)}/${step}`;

/** What the House still has to know of an import that is under way. */
export const importQuestions = (lane: ImportLane, job: string) =>
  askHouse(jobPath(lane, job, "questions"), { otherwise: (status) => `questions ${status}` });

export const answerImportQuestions = (lane: ImportLane, job: string, answers: ImportAnswers, evidence?: object) =>
  postImportConsole(jobPath(lane, job, "answers"), {
    answers,
    ...(evidence && Object.keys(evidence).length > 0 && { evidence }),
  });
