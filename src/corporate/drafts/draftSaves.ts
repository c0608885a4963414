import type { CorporateBrief } from "../../chat/corporatePrompts/corporateBrief";
import { askHouse, HouseRefusal, type HouseRequest } from "../../session/requests/askHouse";
import { asRecord, asText, firstId, type ReplyRecord } from "../../session/requests/replyFields";
import { isSame } from "../../session/requests/sameFields";
import { registerSessionCacheCleaner } from "../../session/sessionCaches";
import { getSessionCacheKey } from "../../session/sessionStore";
import { hear } from "../../shell/houseEvents";
import { type EditorsAside, putEditorsAside, reopenEditors } from "../blueprint/editors/openEditors";
import { corporateBooks, OWN_OFFICE } from "../books/corporateBooks";
import { createEmptyCorporateBrief } from "../brief/sanitizeCorporateBrief";
import { BLUEPRINT_PATCH_FIELDS } from "./blueprintPatch";
import {
  type DraftContent,
  joinDraft,
  readBlueprint,
  readStoredDraft,
  type SaidElsewhere,
  saidElsewhere,
} from "./draftContent";
import { DRAFT_NOT_CONFIRMED, draftPath } from "./draftReceipts";
import { listBlueprint, projectDrafts } from "./projectLists";

/** How a view's drafts are saved as a whole. */
export interface DraftForm {
  body: (content: DraftContent) => ReplyRecord;
  notCreated: HouseRequest["otherwise"];
  notSaved: HouseRequest["otherwise"];
}

/** One project's draft. Whatever is saved of a project goes through the same record, so that it never becomes two. */
export interface ProjectDraft {
  readonly seat: string;
  /** That of the view that opened it last. */
  form: DraftForm;
  /** Null while the House doesn't have it. */
  id: string | null;
  /** What it should hold. */
  wanted: DraftContent | null;
  /** What the draft held when the House last told; null before that. */
  had: DraftContent | null;
  /** What a save holds that is on its way or has failed: the House may have it by now. */
  sent: DraftContent | null;
  /** What it has become, such as "submitted"; "" while it is a draft. It isn't saved any more then. */
  end: string;
  /** The House is asked for its id: once more, it would be two. */
  isBeingCreated: boolean;
  /** The House is getting it as it was: what a reply brings now would be in the page alone. */
  isBeingSubmitted?: boolean;
  /** What was open in its editors when the member left it without an id. */
  editorsAside?: EditorsAside;
}

export const DISCARDED = "discarded";
/** Changes that come this soon after one another are saved together. */
const PAUSE_MS = 220;
const SUBMITTED_MEANWHILE = "This project has been submitted meanwhile, without your last change.";
/** Browsers refuse more to a page that is closing. */
const MOST_WHEN_LEAVING = 60_000;

type DraftListener = (draft: ProjectDraft, said?: SaidElsewhere) => void;

/** By id, so that two views of a draft have the same record. */
const known = new Map<string, ProjectDraft>();
/** What the House doesn't have yet, the latest change last: the draft that is saved last is the member's current one. */
const unsaved = new Set<ProjectDraft>();
const listeners = new Set<DraftListener>();
let line: Promise<unknown> = Promise.resolve();
let timer: ReturnType<typeof setTimeout> | undefined;

registerSessionCacheCleaner(() => {
  clearTimeout(timer);
  known.clear();
  unsaved.clear();
  line = Promise.resolve();
});

/** Lets one change at the House follow the last, whether or not that one came through. */
export function inTurn<Result>(change: () => Promise<Result>): Promise<Result> {
  const done = line.then(change);
  line = done.catch((failure) => {
    // Without access to the Private Office the workspace goes, which follows from its books.
    if (failure instanceof HouseRefusal && failure.status === 403) void corporateBooks.mandates.refresh(OWN_OFFICE);
  });
  return done;
}

/** Hears of a draft that has got its id, or its end, and of what another window has made of it. */
export function hearDrafts(listener: DraftListener): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

export const newDraft = (form: DraftForm, wanted: DraftContent | null = null): ProjectDraft => ({
  seat: getSessionCacheKey(),
  form,
  id: null,
  wanted,
  had: null,
  sent: null,
  end: "",
  isBeingCreated: false,
});

/** The draft with this id, if this page has had to do with it. */
export function knownDraft(id: string): ProjectDraft | undefined {
  const draft = known.get(id);
  return draft?.seat === getSessionCacheKey() ? draft : undefined;
}

/** The draft with this id, which may still have to be read: what is written until then changes nothing else in it. */
export function draftWithId(form: DraftForm, id: string): ProjectDraft {
  const draft = knownDraft(id) ?? { ...newDraft(form), id, had: { blueprint: createEmptyCorporateBrief() } };
  known.set(id, draft);
  draft.form = form;
  return draft;
}

/** The draft with this id as the House has just sent it. What it didn't take before lies over that. */
export function draftAsRead(form: DraftForm, id: string, now: DraftContent, status = ""): ProjectDraft {
  const draft = draftWithId(form, id);
  takeIn(draft, now, status);
  return draft;
}

/** Follows what the House has of a draft by now, which may be another window's doing. */
function takeIn(draft: ProjectDraft, now: DraftContent, status: string): void {
  const { wanted, had, sent, end } = draft;
  const own = wanted && { wanted, had, sent };
  // A reply that doesn't say how it stands makes no draft of it again.
  if (status) draft.end = endOf(status);
  Object.assign(draft, { wanted: own && !draft.end ? joinDraft(own, now) : now, had: now, sent: null });
  if (isSaved(draft)) unsaved.delete(draft);
  if (own && (draft.end !== end || !isSame(wanted, draft.wanted))) tell(draft, saidElsewhere(own, now));
}

/** What was written last and never got to the House, so that nothing there tells of it. */
export const unknownDraft = (): ProjectDraft | undefined =>
  [...unsaved].filter(({ id, seat }) => !id && seat === getSessionCacheKey()).at(-1);

const endOf = (status: string) => (status === "draft" ? "" : status);

const isSaved = ({ wanted, had, sent, end }: ProjectDraft) => !wanted || end !== "" || (!sent && isSame(wanted, had));

const SENT: readonly string[] = [...BLUEPRINT_PATCH_FIELDS, "summary"];
const ALWAYS_SENT: readonly string[] = ["user_edited_fields", "completeness"];

/** The fields that the House has otherwise, or may have, and the two that always go along. */
function changedFields(wanted: CorporateBrief, ...there: CorporateBrief[]): ReplyRecord {
  const briefs: ReplyRecord[] = there.map((blueprint) => ({ ...blueprint }));
  const isThere = (name: string, value: unknown) => briefs.every((brief) => isSame(value, brief[name]));
  const changed = Object.entries(wanted).filter(([name, value]) => SENT.includes(name) && !isThere(name, value));
  const { user_edited_fields, completeness } = wanted;
  return { ...Object.fromEntries(changed), user_edited_fields, completeness };
}

/** What the member has written since the House had it. */
function newTexts(wanted: CorporateBrief, had: CorporateBrief | undefined): string[] {
  if (!had) return [];
  const known: unknown[] = Object.values(had).flat();
  return Object.entries(changedFields(wanted, had))
    .flatMap(([name, value]) => (ALWAYS_SENT.includes(name) ? [] : value))
    .filter((value) => typeof value === "string" && value !== "" && !known.includes(value)) as string[];
}

/** It isn't saved any more: it was submitted, or discarded. */
export function endDraft(draft: ProjectDraft, end = DISCARDED): void {
  draft.end = end;
  unsaved.delete(draft);
  tell(draft);
}

const tell: DraftListener = (draft, said) => {
  for (const listener of listeners) listener(draft, said);
};

async function writeFields({ id, form, had, sent }: ProjectDraft, content: DraftContent, keepalive: boolean) {
  if (!id || !had || !isSame(content.messages, had.messages)) return false;
  const body = changedFields(content.blueprint, had.blueprint, ...(sent ? [sent.blueprint] : []));
  const request = { method: "PATCH", body, keepalive, mayBeEmpty: true, repeatable: true, otherwise: form.notSaved };
  // As a whole it may be taken all the same, or tell what has become of the draft.
  return askHouse(draftPath(id), request).then(
    () => true,
    () => false,
  );
}

async function writeWhole(draft: ProjectDraft, content: DraftContent, keepalive: boolean): Promise<void> {
  const { id, form } = draft;
  const { messages, ...rest } = form.body(content);
  const body = { ...rest, ...(id && { draft_id: id }) };
  const whole = messages ? { ...body, messages } : body;
  const isTooLong = keepalive && new Blob([JSON.stringify(whole)]).size > MOST_WHEN_LEAVING;
  await store(draft, isTooLong ? body : whole, keepalive);
}

async function store(draft: ProjectDraft, body: ReplyRecord, keepalive = false): Promise<void> {
  const { id, form } = draft;
  draft.isBeingCreated = !id;
  try {
    const otherwise = id ? form.notSaved : form.notCreated;
    settleDraft(
      draft,
      asRecord(await askHouse("/corporate/project-draft", { body, keepalive, otherwise, repeatable: Boolean(id) })),
    );
  } catch (failure) {
    // What the House has refused to create isn't there.
    if (!id && failure instanceof HouseRefusal && !failure.isUnanswered) draft.sent = null;
    throw failure;
  } finally {
    draft.isBeingCreated = false;
  }
}

/** Takes over what the House says of a draft: the id it has there, and whether it is one still. */
export function settleDraft(draft: ProjectDraft, reply: ReplyRecord): void {
  const { status, ...members } = reply;
  const id = firstId(members, "id");
  if (!id) throw new Error(DRAFT_NOT_CONFIRMED);
  const isNew = draft.id !== id;
  if (!draft.id) reopenEditors(id, draft.editorsAside ?? putEditorsAside());
  draft.id = id;
  known.set(id, draft);
  const end = endOf(asText(status));
  if (end) endDraft(draft, end);
  else if (isNew) tell(draft);
}

/** The answer to a draft's first save was lost: saved once more, it might be two. */
async function findCreated(draft: ProjectDraft, sent: DraftContent): Promise<void> {
  const isIt = (there: CorporateBrief | null) =>
    there !== null && Object.keys(changedFields(sent.blueprint, there)).every((name) => ALWAYS_SENT.includes(name));
  const blueprintOf = ({ fields, blueprint }: ReplyRecord) => readBlueprint(asRecord(fields).blueprint ?? blueprint);
  const listed = await projectDrafts.read(OWN_OFFICE);
  // Where the list leaves out what is in them, it may be the one that was saved last.
  const drafts = listed.every(blueprintOf) ? listed : [...listed, asRecord(await askDraft())];
  const found = drafts.find((draft) => isIt(blueprintOf(draft)));
  if (!found) return;
  draft.had = sent;
  settleDraft(draft, found);
}

/** A draft as the House has it by now, without an id the member's current one; null when there is none. */
export function askDraft(id: string | null = null, otherwise?: HouseRequest["otherwise"]): Promise<unknown> {
  const path = `/corporate/project-draft${id ? `?draft_id=${encodeURIComponent(id)}` : ""}`;
  return askHouse(path, { otherwise, mayBeEmpty: true }).catch((failure) => {
    if (failure instanceof HouseRefusal && failure.status === 404) return null;
    throw failure;
  });
}

/** Reads a draft before it is written, for another window may have changed it. */
async function readAgain(draft: ProjectDraft): Promise<void> {
  if (!draft.id && draft.sent) await findCreated(draft, draft.sent);
  if (!draft.id) return;
  const reply = await askDraft(draft.id, draft.form.notSaved);
  const read = readStoredDraft(reply);
  if (read) takeIn(draft, read.content, read.status);
  // Discarded there: what is written here is kept all the same.
  else if (reply === null) draft.had = null;
}

const isOwn = ({ seat }: ProjectDraft) => seat === getSessionCacheKey();

async function write(draft: ProjectDraft, isLeaving = false): Promise<void> {
  // A page that is closing can't wait for an answer.
  if (isOwn(draft) && !isLeaving) await readAgain(draft);
  if (!isOwn(draft)) return;
  const { wanted } = draft;
  if (wanted && !isSaved(draft)) {
    const before = { ...draft };
    draft.sent = wanted;
    if (!(await writeFields(before, wanted, isLeaving))) await writeWhole(draft, wanted, isLeaving);
    Object.assign(draft, { had: wanted, sent: null });
  }
  if (draft.id && wanted) listBlueprint(draft.id, wanted.blueprint);
  if (isSaved(draft)) unsaved.delete(draft);
}

/** Makes a draft of an empty project at once, for the member to write into. */
export function createDraft(draft: ProjectDraft, body: ReplyRecord): Promise<void> {
  const { wanted } = draft;
  return inTurn(async () => {
    // What the member has written meanwhile was saved, and made it.
    if (draft.id) return;
    draft.sent = wanted;
    await store(draft, body);
    Object.assign(draft, { had: wanted, sent: null });
  });
}

/** Sends what the House doesn't have, the oldest first, and answers how that went for `asked`. */
function sendUnsaved(asked?: ProjectDraft): Promise<void> {
  clearTimeout(timer);
  let answer: Promise<void> | undefined;
  for (const draft of [...unsaved]) {
    const written = inTurn(() => write(draft));
    if (draft === asked) answer = written;
    else written.catch(() => {});
  }
  return answer ?? Promise.resolve();
}

function want(draft: ProjectDraft, content: DraftContent): void {
  draft.wanted = { ...draft.wanted, ...content };
  unsaved.delete(draft);
  if (!isSaved(draft)) unsaved.add(draft);
}

/** Has a change saved in a moment, with those that follow at once. */
export function saveSoon(draft: ProjectDraft, content: DraftContent): void {
  want(draft, content);
  clearTimeout(timer);
  timer = setTimeout(() => void sendUnsaved(), PAUSE_MS);
}

/** Saves a change now; fails with words for the member. What failed goes along with the next change. */
export async function saveNow(draft: ProjectDraft, content: DraftContent): Promise<void> {
  const { had } = draft;
  want(draft, content);
  await sendUnsaved(draft);
  // What was submitted, here or in another window, stays as it was. The member gets their words back.
  if (draft.end && draft.end !== DISCARDED) {
    const words = newTexts(content.blueprint, had?.blueprint).map((text) => `“${text}”`);
    throw new Error([SUBMITTED_MEANWHILE, ...words].join(" "));
  }
}

/** All that a draft holds, with what another window has written. Call it only in the turn that `inTurn` gives. */
export async function wholeDraft(draft: ProjectDraft, content: DraftContent): Promise<DraftContent> {
  want(draft, content);
  await readAgain(draft);
  return draft.wanted ?? content;
}

/** Waits until the House has everything that it takes. A view that opens reads its drafts after that. */
export async function savesAtRest(): Promise<void> {
  void sendUnsaved();
  await inTurn(async () => {});
}

hear("zq:session-restored", () => void sendUnsaved());

// Node has no page to leave.
globalThis.addEventListener?.("pagehide", () => {
  clearTimeout(timer);
  for (const draft of unsaved) if (!draft.isBeingCreated) void write(draft, true).catch(() => {});
});
