import type { CorporateBrief } from "../../chat/corporatePrompts/corporateBrief";

/** What a view has done to a project's draft. A member that is absent has not changed; null says that there is none. */
export interface CorporateDraftUpdate {
  /** The view that tells it, which passes over its own. */
  sourceId: string;
  /** The brief that is now current there. */
  blueprint?: CorporateBrief | null;
  /** The same, from some views; `blueprint` counts first. */
  brief?: CorporateBrief | null;
  /** The draft that is now current there. */
  draftId?: string | null;
  /** The same, from some views; `draftId` counts first. */
  id?: string | null;
  /** The draft that was handed to the House. */
  submitted?: string | null;
  /** Comes with a submission: whoever hears it keeps the brief and the draft that they show. */
  submittedClearSummary?: true;
  /** A draft that is gone, or `WORKING_DRAFT`. */
  discardedId?: string;
}

/** Stands for a brief that was never saved. */
export const WORKING_DRAFT = "working-draft";

declare module "../../shell/houseEvents" {
  interface HouseEvents {
    "zq:corporate-draft-updated": CorporateDraftUpdate;
  }
}
