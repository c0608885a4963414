import type { CorporateBrief } from "../../chat/corporatePrompts/corporateBrief";
import { askHouse } from "../../session/requests/askHouse";
import { asRecord, firstId, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { raise } from "../../shell/houseEvents";
import type { LiveValue } from "../../shell/liveValue";
import { pause } from "../../shell/pause";
import { corporateBooks, OWN_OFFICE } from "../books/corporateBooks";
import { computeConfirmedCompleteness } from "../brief/briefCompleteness";
import type { WorkspaceTab } from "../workspace/WorkspaceTabs";
import {
  activeBlueprint,
  activeDraft,
  type BlueprintRecord,
  type BlueprintStore,
  createBlueprintStore,
  type SavedDraft,
} from "./blueprintStore";
import { type DraftContent, type DraftMessage, readBlueprint, readStoredDraft } from "./draftContent";
import {
  askDraft,
  DISCARDED,
  type DraftForm,
  draftAsRead,
  endDraft,
  hearDrafts,
  inTurn,
  knownDraft,
  type ProjectDraft,
  savesAtRest,
  unknownDraft,
} from "./draftSaves";
import { type CorporateDraftUpdate, WORKING_DRAFT } from "./draftUpdates";
import { refreshProjectLists, unlistProject } from "./projectLists";

const LONGEST_WAIT_MS = 1_000;

/** What differs between the views in which a project is worked on. */
export interface ProjectHost {
  /** Marks its own news of a draft. */
  sourceId: string;
  /** Where this tab notes the saved draft that the member doesn't want to be reminded of, if the view reminds them. */
  dismissedIn?: string;
  form: DraftForm;
  /** Where a submitted project can be followed. */
  trackedUnder: string;
  /** What the member reads of a refused submission, in place of the House's own words. */
  notSubmitted?: string;
  /** What they read of a draft that the House keeps, for this reason; "" is none. */
  notDiscarded: (reason: string) => string;
  /** Whether the House must say in so many words that it has discarded a draft. */
  confirmsDiscard: boolean;
  /** The conversation that is stored with the project; absent where it has a place of its own. */
  conversation?: {
    stored: () => readonly DraftMessage[];
    /** Shows the conversation of another project, from its beginning when there is none. */
    show: (messages: readonly ReplyRecord[]) => void;
    /** Shows what was said in another window, before the message that is number `at` here. */
    insert: (at: number, messages: readonly DraftMessage[]) => void;
  };
  /** Puts the blueprint's tab back, where it has one. */
  reopenTab?: () => void;
  /** The tab of the workspace that shows this project. */
  tab: LiveValue<WorkspaceTab>;
  /** Shows the blueprint. */
  show: () => void;
  /** Closes the panel, when the blueprint is in it. */
  hide?: () => void;
  /** Says something in the conversation, as the House. */
  say: (text: string) => void;
  /** What follows a submission there. */
  submitted?: () => void;
  /** Tells the member what has failed; "" takes it back, where that can be done. */
  fail: (text: string) => void;
  /** Tells what is under way, where there is a place for it. */
  progress?: (text: string) => void;
}

/** A view's project at the Private Office. Its actions are plain functions that take it first. */
export interface ProjectDesk {
  store: BlueprintStore;
  host: ProjectHost;
  discarding: Promise<void> | null;
  submitting: boolean;
  /** Counts what was asked to be opened: the last one is. */
  asked: number;
}

export function openProjectDesk(host: ProjectHost): ProjectDesk {
  const store = createBlueprintStore(host.dismissedIn);
  // A conversation that is stored with its project has none yet.
  if (host.conversation) store.change({ draft: null });
  return { store, host, discarding: null, submitting: false, asked: 0 };
}

/** Tells the other views that show the same project. */
export const tellDraftUpdate = ({ host }: ProjectDesk, update: Omit<CorporateDraftUpdate, "sourceId">) =>
  raise("zq:corporate-draft-updated", { sourceId: host.sourceId, ...update });

export const discoveryState = (blueprint: CorporateBrief) => ({
  workflow_stage: blueprint.workflow_stage || "discovery",
  completeness: computeConfirmedCompleteness(blueprint),
});

/** What is saved of the project on screen. */
export const contentOf = ({ host }: ProjectDesk, blueprint: CorporateBrief): DraftContent =>
  host.conversation ? { blueprint, messages: host.conversation.stored() } : { blueprint };

/** What can be taken up again of a draft: nothing once it is submitted, which the House may name all the same. */
export function savedDraftOf(draft: ProjectDraft): SavedDraft | null {
  if (!draft.wanted || draft.end) return null;
  const { blueprint } = draft.wanted;
  const { title, completeness } = blueprint;
  return { id: draft.id, title: title || "Saved project blueprint", completeness, blueprint, draft };
}

/** A draft as the House sends it, with what it didn't take before; null when there is none. */
export function readDraft({ host }: ProjectDesk, reply: unknown): ProjectDraft | null {
  const read = readStoredDraft(reply);
  return read && draftAsRead(host.form, read.id, read.content, read.status);
}

/** The member's drafts as far as they are known here, the current one first. */
export function knownDrafts({ store, host }: ProjectDesk): ProjectDraft[] {
  const rows = corporateBooks.mandates.known(OWN_OFFICE).answer ?? [];
  const listed = rows.flatMap((row) => {
    const [id, blueprint] = [firstId(row, "id"), readBlueprint(asRecord(row.fields).blueprint)];
    if (row.status !== "draft" || !id || !blueprint) return [];
    const known = knownDraft(id);
    return known?.wanted ? known : draftAsRead(host.form, id, { blueprint });
  });
  const { savedDraft } = store.get();
  return [...new Set([savedDraft?.draft ?? [], listed].flat())].filter(({ end }) => !end);
}

/**
 * Shows the project under way as the House has it by now. Without one it offers the member's current draft again, unless
 * they have gone on, or are at work on another, by the time it comes.
 */
export async function readCurrentDraft(desk: ProjectDesk, isCurrent: () => boolean): Promise<void> {
  const { store } = desk;
  const { savedDraft } = store.get();
  await savesAtRest();
  const open = activeDraft(store.get());
  const read = await inTurn(async () => {
    const reply = await askDraft(open?.id).catch(() => undefined);
    const draft = readDraft(desk, reply);
    if (open && !open.wanted && !draft && reply !== undefined) endDraft(open);
    return draft;
  });
  // What can't be asked for just now isn't lost, and may be listed.
  if (open && !open.wanted && !open.end) await corporateBooks.mandates.read(OWN_OFFICE).catch(() => {});
  const now = store.get();
  if (!isCurrent() || now.savedDraft !== savedDraft || activeBlueprint(now) || activeDraft(now) !== open) return;
  if (open?.end) {
    // The conversation was about one that is no draft any more.
    showProject(desk, null);
    return readCurrentDraft(desk, isCurrent);
  }
  const found = open ? (read ?? knownDrafts(desk).find((draft) => draft === open)) : (unknownDraft() ?? read);
  const offered = found && savedDraftOf(found);
  if (!offered) return;
  store.change({ savedDraft: offered, ...(open && { blueprint: offered.blueprint }) });
}

/**
 * Waits until the page and the House have the same of the project at hand. Who speaks of it mustn't wait for longer than a
 * moment.
 */
export async function projectAtRest(desk: ProjectDesk): Promise<void> {
  const draft = activeDraft(desk.store.get());
  const rest = draft && !draft.wanted ? readCurrentDraft(desk, () => true) : savesAtRest();
  await Promise.race([rest, pause(LONGEST_WAIT_MS)]);
}

/** Reads the member's saved draft and what the Private Office offers. What fails stays away. */
export async function readPrivateOffice(desk: ProjectDesk, signal: AbortSignal): Promise<void> {
  const { store } = desk;
  const readCatalog = async () => {
    if (store.get().catalog) return;
    const catalog = await askHouse("/corporate/catalog", { signal }).catch(() => null);
    if (isRecord(catalog) && !signal.aborted) store.change({ catalog });
  };
  await Promise.all([readCurrentDraft(desk, () => !signal.aborted), readCatalog()]);
}

/** Shows another project, or none. What was begun for the last one doesn't touch it. */
export function showProject({ store }: ProjectDesk, draft: BlueprintRecord["draft"]): void {
  const { project } = store.get();
  store.change({
    blueprint: draft?.wanted?.blueprint ?? null,
    draft,
    draftId: draft?.id ?? null,
    submittedId: draft?.end ? draft.id : null,
    project: project + 1,
  });
}

/** The project under way as it is by now, also for a view that is gone: another one may work on the same draft. */
export function projectNow({ store }: ProjectDesk): BlueprintRecord {
  const record = store.get();
  const { draft, submittedId } = record;
  if (!draft?.wanted || submittedId) return record;
  return { ...record, blueprint: draft.wanted.blueprint, submittedId: draft.end ? draft.id : null };
}

/** Keeps the view in step with what becomes of its drafts, until the returned function is called. */
export const followDrafts = ({ store, host }: ProjectDesk): (() => void) =>
  hearDrafts((changed, said) => {
    const { blueprint, draft, savedDraft, submittedId } = store.get();
    if (savedDraft?.draft === changed) store.change({ savedDraft: savedDraftOf(changed) });
    if (changed.end === DISCARDED) return;
    if (draft === changed) {
      store.change({
        blueprint: changed.wanted?.blueprint ?? blueprint,
        draftId: changed.id,
        submittedId: changed.end ? changed.id : submittedId,
      });
      if (said?.messages.length) host.conversation?.insert(said.at, said.messages);
    }
    refreshProjectLists();
  });

/** Shows a submitted project as the books have it, for the member may have accepted a change of the House's there. */
export const followSubmitted = ({ store }: ProjectDesk): (() => void) =>
  corporateBooks.mandates.follow(OWN_OFFICE, () => {
    const { answer, loading } = corporateBooks.mandates.known(OWN_OFFICE);
    const { submittedId, blueprint } = store.get();
    if (loading || !submittedId) return;
    // Until it is listed as submitted, what the list has is older than what is on screen.
    const row = answer?.find((each) => firstId(each, "id") === submittedId && each.status !== "draft");
    const listed = readBlueprint(asRecord(row?.fields).blueprint);
    if (listed && JSON.stringify(listed) !== JSON.stringify(blueprint)) store.change({ blueprint: listed });
  });

/** Keeps step with the other views that show a project. */
export function followDraftUpdate(desk: ProjectDesk, update: CorporateDraftUpdate): void {
  const { store, host } = desk;
  if (update.sourceId === host.sourceId) return;
  const { submitted, discardedId } = update;
  const blueprint = update.blueprint === undefined ? update.brief : update.blueprint;
  const draftId = update.draftId === undefined ? update.id : update.draftId;
  const now = store.get();
  // What was never saved is nobody's but the view's that has begun it: here it would become a second draft.
  const draft = blueprint && draftId ? knownDraft(draftId) : undefined;

  if (update.submittedClearSummary) {
    // Another project's submission doesn't end this one.
    if (submitted && (!now.draft || now.draftId === submitted)) store.change({ submittedId: submitted });
    if (now.savedDraft?.id === submitted) store.change({ savedDraft: null });
    return;
  }
  if (draft || blueprint === null) store.change({ savedDraft: draft ? savedDraftOf(draft) : null });
  const ownId = now.draftId ?? now.savedDraft?.id ?? WORKING_DRAFT;
  if (discardedId) {
    forgetDiscarded(store, discardedId);
    if (discardedId === ownId) showProject(desk, null);
  } else if (blueprint === null) showProject(desk, null);
  else if (draft && now.blueprint) {
    if (draft === now.draft) store.change({ blueprint });
    else showProject(desk, draft);
  }
}

export function forgetDiscarded(store: BlueprintStore, draftId: string): void {
  store.dismiss("");
  unlistProject(draftId);
}
