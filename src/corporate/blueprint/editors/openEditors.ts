import { useSyncExternalStore } from "react";
import { changeKeptText, hearKeptTexts, readKeptText } from "../../../session/keptText/useKeptText";
import { isRecord, parsedJson } from "../../../session/requests/replyFields";
import { BLUEPRINT_PATCH_FIELDS } from "../../drafts/blueprintPatch";
import { WORKING_DRAFT } from "../../drafts/draftUpdates";

/** A project's draft; null for one that the House doesn't have yet. */
type DraftId = string | null | undefined;

/** An editor that the member has opened. It outlasts its view, as a kept text does. */
export interface OpenEditor<Working = unknown> {
  working: Working;
  /** What its field said as it was opened. */
  begun?: unknown;
  /** It holds something that isn't saved. */
  isChanged: boolean;
  /** Why it couldn't be saved. */
  refusal?: string;
}

export const placeOfEditor = (draftId: DraftId, field: string) => `blueprint ${draftId || WORKING_DRAFT} ${field}`;

/** What a kept text says of an editor; null for a closed one. */
export function readOpenEditor(text: string): OpenEditor | null {
  const editor = parsedJson(text);
  return isRecord(editor) ? (editor as unknown as OpenEditor) : null;
}

/** Whether something is typed in a draft's editors that isn't saved. */
export const hasUnsavedEditors = (draftId: DraftId): boolean =>
  BLUEPRINT_PATCH_FIELDS.some((field) => readOpenEditor(readKeptText(placeOfEditor(draftId, field)))?.isChanged);

export const useUnsavedEditors = (draftId: DraftId): boolean =>
  useSyncExternalStore(hearKeptTexts, () => hasUnsavedEditors(draftId));

/** For a draft that is discarded, or closed without a save. */
export function closeOpenEditors(draftId: DraftId): void {
  for (const field of BLUEPRINT_PATCH_FIELDS) {
    const place = placeOfEditor(draftId, field);
    if (readKeptText(place)) changeKeptText(place, "");
  }
}

/** The open editors of a project that is out of sight: field and kept text. */
export type EditorsAside = readonly (readonly [field: string, text: string])[];

/** Takes them from the project without an id, whose place another one may need. */
export function putEditorsAside(): EditorsAside {
  const open = BLUEPRINT_PATCH_FIELDS.map((field) => [field, readKeptText(placeOfEditor(null, field))] as const);
  closeOpenEditors(null);
  return open.filter(([, text]) => text);
}

export function reopenEditors(draftId: DraftId, aside: EditorsAside): void {
  for (const [field, text] of aside) changeKeptText(placeOfEditor(draftId, field), text);
}
