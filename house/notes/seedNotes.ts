/*
 * Fills a new store with the notes of two seats, going through createNote and changeNote as a
 * member's own writing would. The texts stand as constant drafts whose ages are counted in days,
 * so that they look recent whenever the House is opened. seedNotes finds the seat and member for a
 * code, then saves a draft once for each wording it has had, the oldest first. The seats must be
 * in the store by then, or their drafts are left out.
 */
import { houseDayAndTime } from "../../src/ui/formats/houseTime";
import { findMember, findSeatByCode } from "../accounts";
import { isoIn, type Store } from "../store";
import { changeNote, createNote, type Note } from "./notes";

/**
 * A note as it is to stand in the end, with its age in place of a date. What is neither age nor
 * wording goes to createNote unchanged.
 */
interface Draft extends Partial<Note> {
  title: string;
  body: string;
  /**
   * Age of the last save, not of the first: earlier wordings lie further back, a day apart.
   */
  daysAgo: number;
  /** Earlier words of the note, the first ones first. */
  earlier?: string[];
}

/**
 * isoIn counts in minutes, so 12 days are 17,280; a negative number leads into the past.
 */
const daysFromNow = (days: number) => isoIn(days * 24 * 60);

/**
 * The day is the one in the House's own time zone, and the time is joined to it without an offset.
 * Both are worked out when the drafts below are built, on loading the module, not when seedNotes
 * runs.
 */
const reminderIn = (days: number, time: string) => `${houseDayAndTime(new Date(daysFromNow(days))).day}T${time}`;

/**
 * Between them these cover the states of a follow-up: a reminder ahead (12 days), one for today
 * (0), one that has gone by (-3), none at all, and completed.
 */
const laylasNotes: readonly Draft[] = [
  {
    title: "Handover of Creek Lanterns 1804",
    daysAgo: 1,
    earlier: ["Handover June 2028.", "Handover on 30 June 2028.\n- Ask for the payment plan"],
    body: "Handover on **30 June 2028**.\n- Ask for the payment plan in writing\n- Book the inspection for May\n- Snagging: *windows first*",
    tags: ["creek", "handover"],
    project_id: "creek-lanterns",
    follow_up: true,
    reminder_at: reminderIn(12, "10:00"),
  },
  {
    title: "Viewing at Fairway Gardens",
    daysAgo: 2,
    earlier: ["Bright, quiet, the garden faces north."],
    body: "# What we liked\n- The fairway from every room\n- A kitchen that takes a table\n\n# What we did not\nThe road behind the garden wall. Come back on a Thursday evening to hear it.",
    tags: ["viewing", "dubai hills"],
    asset_id: "ZQ-2115",
    follow_up: true,
  },
  {
    title: "Tenant of Heron Tower 1204",
    daysAgo: 4,
    body: "Tidal Gym Management asks for a longer term. Answer them by the end of the month.\nThe tenancy ends on 28 February 2027.",
    tags: ["tenancy"],
    follow_up: true,
    completed: true,
  },
  {
    title: "What a villa on the Palm may cost",
    daysAgo: 6,
    body: "Not above **AED 32 million**, furniture included. Frond House would do; Seventh Crescent is out of reach.",
    tags: ["palm", "budget"],
    asset_id: "ZQ-2104",
    visibility: "private",
  },
  {
    title: "Schools near Dubai Hills",
    daysAgo: 6,
    body: "- Acacia International: waiting list until September\n- Falcon Bridge: a place in year four\n- Ask both about the bus",
    tags: ["schools", "dubai hills"],
    follow_up: true,
    reminder_at: reminderIn(0, "16:00"),
  },
  {
    title: "Mortgage or cash",
    daysAgo: 9,
    body: "The bank offers 3.9% for three years. Cash for the Marina flat, a mortgage for the villa.",
    tags: ["mortgage"],
    follow_up: true,
    reminder_at: reminderIn(-3, "10:00"),
  },
  {
    title: "Questions for the Desk",
    daysAgo: 11,
    body: "- Who pays the trustee’s fee?\n- Can the deposit stand in escrow until the viewing?\n- Is the service charge fixed?",
    follow_up: true,
  },
  {
    title: "Insurance for Heron Tower",
    daysAgo: 16,
    body: "Renewed until next autumn. The policy is in the Vault.",
    tags: ["insurance"],
    completed: true,
  },
  {
    title: "Colours for the guest room",
    daysAgo: 20,
    body: "Sand, not white. *Yusuf prefers green.*",
  },
  {
    title: "Saffron Quay, second visit",
    daysAgo: 27,
    body: "The lift is slow and the pool is shared with the hotel. Otherwise as described.",
    tags: ["viewing", "marina"],
    asset_id: "ZQ-2101",
  },
];

const yusufsNotes: readonly Draft[] = [
  {
    title: "Family meeting",
    daysAgo: 3,
    body: "We keep the Marina flat and look for a villa with four bedrooms.\n- Layla speaks with the House\n- I look at schools",
    tags: ["family"],
  },
  {
    title: "Parking at Parkline",
    daysAgo: 14,
    body: "Two spaces belong to the flat, a third costs AED 6,000 a year.",
    asset_id: "ZQ-2114",
  },
];

/** What the first firm has written down. */
export function seedNotes(store: Store): void {
  for (const [code, drafts] of [
    ["ZQ-LAYLA-FAMILY", laylasNotes],
    ["ZQ-YUSUF-FAMILY", yusufsNotes],
  ] as const) {
    // A code without a seat, or a seat without its member, passes over that list alone; the other
    // is still written.
    const seat = findSeatByCode(store, code);
    const member = seat && findMember(store, seat.member_id);
    if (!member) continue;
    for (const { daysAgo, earlier = [], body, ...facts } of drafts) {
      // Save 0 is the first wording, and the last save falls exactly daysAgo days back. With two
      // earlier wordings and daysAgo 1, the saves 0, 1 and 2 land 3, 2 and 1 days ago.
      const savedAt = (save: number) => ({ updated_at: daysFromNow(save - earlier.length - daysAgo) });
      // Without earlier wordings, first is the body itself and later is empty, so the note is
      // created and never changed.
      const [first = body, ...later] = [...earlier, body];
      let note = createNote(store, { seat, member }, { ...facts, body: first, ...savedAt(0) });
      for (const [save, words] of later.entries()) {
        // The changed note replaces the old one, as the next change has to start from it. The
        // index in later begins at 0 while the creation was save 0, hence the 1 added.
        note = changeNote(store, { seat, member }, note, { body: words, ...savedAt(save + 1) });
      }
    }
  }
}
