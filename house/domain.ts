import type { ReplyRecord } from "../src/session/requests/replyFields";
import type { Seat } from "./accounts";
import type { Markup } from "./markup";
import type { Moves } from "./moves";
import type { Notification } from "./notifications/notifications";
import type { Routes } from "./routes";
import type { House } from "./sessions";
import type { Store } from "./store";

/** What a domain hands in: the `domain` of its `domain.ts`. */
export interface Domain {
  /** Answered below "/api" on the ports of all pages. */
  routes?: readonly Routes[];
  /** What the Desk can do to records: buttons on its page, and plain requests there. */
  moves?: readonly Moves[];
  /** What a new House begins with. A House remembers by name what it has, so names stay. */
  seed?: Readonly<Record<string, (store: Store) => void>>;
  desk?: readonly DeskPart[];
  /** What a member's answer in the bell does, by its notification's event type. When it throws, nothing was answered. */
  answers?: Readonly<Record<string, (house: House, notification: Notification, action: string) => void>>;
  /** What members can ask for by name: nothing that their terminal couldn't show. */
  capabilities?: readonly Capability[];
}

/** What a domain adds to the Desk's page, where a person or a test plays the House. */
export interface DeskPart {
  sections?: readonly DeskSection[];
  /** Plain requests on the Desk's port. */
  requests?: Routes;
}

export interface DeskSection {
  id: string;
  title: string;
  /** How things stand; shown anew after every action. */
  present: (house: House) => Markup;
  /** Keeps what was typed. */
  form?: (house: House) => Markup;
}

export interface Capability {
  id: string;
  label: string;
  /** The panel that it opens, or where its operation is listed. */
  panel_id: string;
  /** The desks of the terminal that offer it; both without it. */
  house_modes?: readonly ("real_estate" | "corporate")[];
  /** Whether a seat may ask for it; every seat may without it. */
  isFor?: (seat: Seat, store: Store) => boolean;
  /** With it, the capability opens nothing: the House does it once the member has confirmed it. */
  operation?: OperationWork;
}

/** What an operation writes for its member. */
export interface OperationWork {
  /** As the member confirms it: "Create a property mandate". */
  summary: string;
  /** What comes of it, in one word of a sentence: "mandate". */
  noun: string;
  entity_type: string;
  /** Refuses a proposal that says too little. */
  check: (given: ReplyRecord) => void;
  /** Writes the record, or finds the one with the same key, and tells by which names action cards know it. */
  carryOut: (store: Store, seat: Pick<Seat, "account_id">, key: string, given: ReplyRecord) => { id: string };
  /** The record of that key, as receipts show it. */
  find: (store: Store, seat: Pick<Seat, "account_id">, key: string) => object | undefined;
}
