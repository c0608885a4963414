/*
 * Puts a fixed set of shares into the store, each made from a draft that names a paper and a
 * recipient. Seats and documents have to be there first, because a draft whose sender, recipient
 * or document is not found is skipped silently.
 */
import { findSeatByCode } from "../../accounts";
import { isoIn, type Store } from "../../store";
import { papers } from "../papers";
import { paperFile } from "../printedPapers";
import { shareDocument, withdrawShare } from "./shares";

interface Draft {
  /** The name of the paper, whose owner shares it. */
  paper: string;
  /**
   * The access code of the receiving seat; the share itself keeps that seat's account_id.
   */
  to: string;
  note: string;
  daysAgo: number;
  /**
   * When left out, it arrives in shareDocument as undefined, and the default of true applies
   * there.
   */
  download?: boolean;
  withdrawn?: boolean;
}

const drafts: readonly Draft[] = [
  {
    paper: "service-charges-harbour-steps.pdf",
    to: "ZQ-LAYLA-FAMILY",
    note: "You asked what Harbour Steps costs a year. This is the last statement.",
    daysAgo: 8,
  },
  {
    paper: "house-view-dubai-marina.pdf",
    to: "ZQ-LAYLA-FAMILY",
    note: "Before we speak on Thursday. A draft, so please read it here.",
    daysAgo: 5,
    download: false,
  },
  {
    paper: "tenancy-contract-heron-tower-1204.pdf",
    to: "ZQ-OMAR-BROKER",
    note: "For the renewal only.",
    daysAgo: 30,
    withdrawn: true,
  },
  {
    paper: "title-deed-heron-tower-1204.pdf",
    to: "ZQ-DANIEL-CREEK",
    note: "The deed of the flat that you liked.",
    daysAgo: 3,
  },
];

/** Documents that members and the House have shared with each other. */
export function seedShares(store: Store): void {
  for (const { paper, to, note, daysAgo, download, withdrawn } of drafts) {
    const owner = papers.find(({ name }) => name === paper)?.owner ?? "ZQ-LAYLA-FAMILY";
    const [from, recipient] = [findSeatByCode(store, owner), findSeatByCode(store, to)];
    const document = store.first<{ id: string }>(
      "select id from documents where file_id = ?",
      paperFile({ name: paper }),
    );
    if (!from || !recipient || !document) continue;
    // The time is counted back in minutes: 8 days are 8 × 24 × 60 = 11,520.
    const share = shareDocument(store, from, {
      node_id: document.id,
      to: recipient.account_id,
      note,
      download,
      created_at: isoIn(-daysAgo * 24 * 60),
    });
    // The record stays and is marked with the time of seeding, whatever daysAgo says.
    if (withdrawn) withdrawShare(store, from, share.id);
  }
}
