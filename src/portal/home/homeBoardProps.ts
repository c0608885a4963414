import type { HouseMode } from "../../session/houseMode";
import { getStoredToken } from "../../session/sessionStore";
import type { HomeFact, HomeFeature } from "./homePresets";
import type { ReminderNote } from "./reminderNotes";

/** A document of the vault, as far as the board knows it. */
interface HomeDocument {
  id: string;
  title: string;
  name: string;
}

/** A saved blueprint that the member can go on with. */
interface ResumableDraft {
  id?: string | number | null;
  title?: string;
  /** Per cent. */
  completeness?: number;
}

export interface HomeBoardProps {
  apiBase: string;
  token: string;
  /** The role of the seat. */
  actorRole?: string;
  clientId?: string;
  houseMode?: HouseMode;
  /** The open conversation's chat surface. */
  surface?: string;
  roleLabel?: string;
  presets?: readonly string[];
  facts?: readonly HomeFact[];
  features?: readonly HomeFeature[];
  /** Sends words to the House, which may be about one document of several that are called the same. */
  onAsk?: (words: string, about?: HomeDocument) => void;
  onOpenDoc?: (document: HomeDocument) => void;
  onOpenNotes?: (note: ReminderNote) => void;
  /** Leaves the board for the conversation. */
  onEnter?: () => void;
  onOpenQuotes?: () => void;
  /** Shows the calendar in the board's place. */
  onOpenCalendar?: () => void;
  hasActiveThread?: boolean;
  activeMessageCount?: number;
  isStreaming?: boolean;
  onResumeThread?: () => void;
  resumeDraft?: ResumableDraft | null;
  /** Decided by the concierge; without it the board remembers for the tab. */
  draftDismissed?: boolean;
  onResumeDraft?: () => void;
  onDismissDraft?: (draftKey: string) => void;
  /** Reports its own failures. */
  onDiscardDraft?(draft: ResumableDraft): unknown;
}

/** What every section of the board is made of. */
export interface HomeSectionProps extends HomeBoardProps {
  /** The board's other face, with the desks of the Private Office. */
  isPrivateOffice: boolean;
  draft: { key: string; isShown: boolean; dismiss: () => void };
}

/** How the board asks the House. After a new sign-in the stored session is newer than the one it was shown with. */
export const askedWith = ({ apiBase, token }: Pick<HomeBoardProps, "apiBase" | "token">) => ({
  apiBase,
  token: getStoredToken() || token,
});
