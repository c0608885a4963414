import type { CorporateBrief } from "../../chat/corporatePrompts/corporateBrief";
import type { ReplyRecord } from "../../session/requests/replyFields";
import { tabStorage } from "../../shell/browserStorage";
import { type LiveValue, liveValue } from "../../shell/liveValue";
import { putEditorsAside, reopenEditors } from "../blueprint/editors/openEditors";
import { makeCorporateDraftDismissKey } from "./draftDismissKey";
import type { ProjectDraft } from "./draftSaves";

/** A draft that the member can take up again. */
export interface SavedDraft {
  /** Null for one that the House doesn't have yet. */
  id: string | null;
  title: string;
  completeness: number;
  blueprint: CorporateBrief;
  /** Where it is saved. */
  draft: ProjectDraft;
}

/** One view's project at the Private Office. */
export interface BlueprintRecord {
  /** The blueprint under way. Once it is submitted it stays to be read. */
  blueprint: CorporateBrief | null;
  /** Where it is saved; null for no project, absent while nobody knows which one the conversation is about. */
  draft?: ProjectDraft | null;
  /** Its id at the House, once it has one. */
  draftId: string | null;
  submittedId: string | null;
  savedDraft: SavedDraft | null;
  /** The saved draft that the member doesn't want to be reminded of. */
  dismissedKey: string;
  /** Another number for another project: what was begun for the last one doesn't touch this one. */
  project: number;
  /** The draft that is being discarded. */
  discardingId: string | null;
  /** What the Private Office offers; its `prompt_digest` is for the model. */
  catalog: ReplyRecord | null;
}

export interface BlueprintStore extends Omit<LiveValue<BlueprintRecord>, "set"> {
  change: (changes: Partial<BlueprintRecord>) => void;
  /** Notes for this tab which draft isn't to be offered; "" offers it again. */
  dismiss: (key: string) => void;
}

/** The draft without an id that the member writes in, whichever view shows it: its editors have a place for one. */
let written: ProjectDraft | null = null;

/** What is typed in such a draft doesn't stand in the next one, and is there when it comes back. */
function writeIn(draft: ProjectDraft | null): void {
  if (draft === written) return;
  if (written && !written.id) written.editorsAside = putEditorsAside();
  written = draft;
  if (!draft) return;
  reopenEditors(null, draft.editorsAside ?? []);
  draft.editorsAside = undefined;
}

/** The state of one view, outside React. `dismissedIn` names its place in the tab's storage. */
export function createBlueprintStore(dismissedIn = ""): BlueprintStore {
  const { get, set, subscribe } = liveValue<BlueprintRecord>({
    blueprint: null,
    draftId: null,
    submittedId: null,
    savedDraft: null,
    dismissedKey: tabStorage.read(dismissedIn) ?? "",
    project: 0,
    discardingId: null,
    catalog: null,
  });
  const change: BlueprintStore["change"] = (changes) => {
    const before = get();
    const now = { ...before, ...changes };
    if (now.draft !== before.draft) {
      if (before.draft === written) writeIn(null);
      if (now.draft && !now.draft.id) writeIn(now.draft);
    }
    set(now);
  };
  return {
    get,
    subscribe,
    change,
    dismiss: (key) => {
      if (key && dismissedIn) tabStorage.write(dismissedIn, key);
      else tabStorage.remove(dismissedIn);
      change({ dismissedKey: key });
    },
  };
}

/** The blueprint that can still change. */
export const activeBlueprint = ({ blueprint, submittedId }: Pick<BlueprintRecord, "blueprint" | "submittedId">) =>
  submittedId ? null : blueprint;

export const activeDraftId = ({ draftId, submittedId }: BlueprintRecord) => (submittedId ? null : draftId);

export const activeDraft = ({ draft, submittedId }: Pick<BlueprintRecord, "draft" | "submittedId">) =>
  submittedId ? null : (draft ?? null);

/** What names the draft that is offered, so that it can be dismissed; "" when there is none. */
export function dismissKeyOf(record: BlueprintRecord): string {
  const { savedDraft } = record;
  return makeCorporateDraftDismissKey({
    id: activeDraftId(record) || savedDraft?.id,
    title: activeBlueprint(record)?.title || savedDraft?.title,
  });
}

export const isDraftDismissed = (record: BlueprintRecord): boolean =>
  record.dismissedKey !== "" && record.dismissedKey === dismissKeyOf(record);
