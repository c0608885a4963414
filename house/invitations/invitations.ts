/*
 * Holds the life of an invitation: it is created with its papers filed, moved by the client or the
 * desk, and expired once its time has passed. Each step through `moveInvitation` appends an event
 * to the record, so the history grows with the status. There is no timer; overdue invitations are
 * found when `invitationsOf` reads a client's list, so code that depends on the status calls that
 * first. The desk's moves pair a status change with a notice to the client.
 */
import { asText, type ReplyRecord } from "../../src/session/requests/replyFields";
import { formatHandoverLabel } from "../../src/ui/formats/propertyText";
import type { Seat } from "../accounts";
import { filePictures } from "../homes/listings";
import { type Listing, privateListings } from "../homes/openingListings";
import { jsonRecords, type Kept } from "../jsonRecords";
import { movesOf } from "../moves";
import { tell } from "../notifications/notifications";
import { Refusal } from "../refusal";
import type { House } from "../sessions";
import { isoIn, isoNow, type Store } from "../store";
import { filePreviewDossier } from "./previewDossier";

/**
 * Interested, passed and revoked are final, as no move starts from them. Stale and expired can
 * still be reissued.
 */
type Status = "sent" | "viewed" | "information_requested" | "stale" | "interested" | "passed" | "expired" | "revoked";

/** A home that the private desk offers to one client alone. */
export interface Invitation {
  /** The home. */
  ref: string;
  status: Status;
  /** On its client's shortlist. */
  saved: boolean;
  /**
   * An ISO time, compared as text with the present one.
   */
  expiry: string;
  /**
   * Set once the client has confirmed their interest.
   */
  room_id?: string;
  /**
   * The first picture alone, or empty where the home has none.
   */
  preview_images: string[];
  /**
   * Document ids: the preview dossier first, then the pictures.
   */
  media: string[];
  /** What its client must know before they confirm their interest. */
  interest_note: string;
  /** What the desk has released of the home. */
  presentation: Offered & { project: string; community: string } & ReplyRecord;
  /** What its client wrote last. */
  word?: string;
  /**
   * Oldest first. "created" and "refreshed" are events without being statuses, so the last kind
   * isn't always the status.
   */
  events: { ts: string; kind: Status | "created" | "refreshed" }[];
}

/**
 * Numbers follow the count of records: with nine kept, the next is INV-1010.
 */
export const invitations = jsonRecords<Invitation>("invitation", "INV-1001");

/** Only these take an answer. */
export const pending: readonly Status[] = ["sent", "viewed", "information_requested"];

/** What a room's record begins with. */
export const INTEREST = "Interest in a private invitation recorded";

/**
 * In minutes, 1440, the unit that `isoIn` is given here.
 */
export const A_DAY = 24 * 60;
/**
 * A function, so that the 14 days run from each call and not from the start of the program.
 */
const validity = () => isoIn(14 * A_DAY);

/** What the desk says of a home that its records don't. */
export interface Offered {
  match_reasons: readonly string[];
  /**
   * These also go into the dossier, under what to weigh.
   */
  key_risks: readonly string[];
  projected_yield?: number;
}

/**
 * Files the pictures and the dossier first, because the record keeps their ids. The figures of the
 * home are written into `presentation` as they are at this moment. The client isn't told here:
 * `sendInvitation` does that, and the seed leaves it out.
 */
export function createInvitation(store: Store, seat: Seat, home: Listing, offered: Offered): Kept<Invitation> {
  const pictures = filePictures(store, home, seat);
  // One time for both events, so created and sent carry the same stamp.
  const now = isoNow();
  return invitations.create(store, {
    account_id: seat.account_id,
    ref: home.ref,
    status: "sent",
    saved: false,
    expiry: validity(),
    preview_images: pictures.slice(0, 1),
    media: [filePreviewDossier(store, seat, home, offered.key_risks), ...pictures],
    interest_note:
      "Your interest opens a transaction room with the desk. It binds neither side until terms have been signed.",
    presentation: {
      project: home.project,
      community: home.community,
      emirate: home.emirate,
      unit_type: home.unit_type,
      beds: home.beds,
      baths: home.baths,
      floor: home.floor,
      approx_size_sqft: home.size_sqft,
      indicative_figure: home.price,
      completion: formatHandoverLabel(home.handover) || "Ready",
      payment_plan_summary: home.payment_plan,
      description: home.description,
      ...offered,
    },
    events: [
      { ts: now, kind: "created" },
      { ts: now, kind: "sent" },
    ],
  });
}

/** Takes an invitation on, and writes that into its record. */
export const moveInvitation = (
  store: Store,
  { id, events }: Pick<Kept<Invitation>, "id" | "events">,
  kind: Invitation["events"][number]["kind"],
  members: Partial<Invitation> = {},
): Kept<Invitation> => invitations.change(store, id, { ...members, events: [...events, { ts: isoNow(), kind }] });

const nameOf = ({ presentation: { project, community } }: Invitation) => `${project}, ${community}`;

/** The invitations of a client, the newest first. Those whose time has passed have expired. */
export function invitationsOf(store: Store, seat: Pick<Seat, "account_id">): Kept<Invitation>[] {
  const now = isoNow();
  // Reading can therefore write. Only pending invitations lapse: a stale one past its expiry stays
  // stale until the desk acts. The client gets no notice of a lapse, unlike with the desk's own
  // expire move.
  const lapse = (invitation: Kept<Invitation>) =>
    pending.includes(invitation.status) && invitation.expiry < now
      ? moveInvitation(store, invitation, "expired", { status: "expired" })
      : invitation;
  // `of` gives the order of creation, so the reversed copy has the newest first.
  return invitations.of(store, seat).map(lapse).reverse();
}

const tellOfInvitation = (house: Pick<House, "store">, invitation: Kept<Invitation>, title: string, body = "") =>
  tell(house, invitation.account_id, {
    title,
    body: body || nameOf(invitation),
    event_type: `invitation.${invitation.status}`,
    category: "offers_transactions",
    target_panel_id: "invitations",
    target_panel_filters: { invitation_id: invitation.id },
    entity_type: "invitation",
    entity_id: invitation.id,
  });

const usualReasons = ["The desk has seen it and thinks of you", "Not offered to anybody else this week"];
const usualRisks = ["The seller may still change their mind", "The service charge is under review"];

/** Offers a client the next home that nobody has been offered yet. */
export function sendInvitation(house: Pick<House, "store">, seat: Seat): Kept<Invitation> {
  const { store } = house;
  // Counts invitations of every client and status, so a home that was withdrawn or passed on isn't
  // offered again. With the first nine homes offered, the tenth is next.
  const offered = new Set(invitations.all(store).map(({ ref }) => ref));
  const home = privateListings().find(({ ref }) => !offered.has(ref));
  if (!home) throw new Refusal(409, "The desk has no home left that nobody knows of.");
  const invitation = createInvitation(store, seat, home, { match_reasons: usualReasons, key_risks: usualRisks });
  tellOfInvitation(house, invitation, "The desk has an invitation for you");
  return invitation;
}

/** A step of the desk, and what its client reads of it. */
const step = (from: readonly Status[], to: Status, title: string, isRenewed = false) => ({
  from,
  to,
  // Writes the event and tells the client. The status isn't set here; it comes from `to`, which is
  // handed to `movesOf`.
  effect: (house: House, invitation: Kept<Invitation>) => {
    // A reissue needs the new expiry: an expired invitation put back to sent with its old one
    // would lapse again at the next listing.
    const moved = isRenewed
      ? moveInvitation(house.store, invitation, "refreshed", { expiry: validity() })
      : moveInvitation(house.store, invitation, to);
    tellOfInvitation(house, moved, title);
  },
});

export const invitationMoves = movesOf({
  path: "private-invitations",
  title: "Private invitations",
  records: invitations,
  // For the desk's eyes: the home's reference and the client's words are left out of what the
  // client's routes return.
  entry: (invitation) => ({
    title: `${invitation.id} · ${nameOf(invitation)}`,
    line: invitation.ref,
    facts: { "the client wrote": invitation.word ?? "", room: invitation.room_id ?? "" },
  }),
  moves: {
    answer: {
      from: ["information_requested"],
      to: "viewed",
      asks: { reply: "What the client reads" },
      effect: (house, invitation, given) => {
        const reply = asText(given.reply).trim();
        if (!reply) throw new Refusal(400, "Write what the client reads.");
        // The reply goes on top and earlier text stays below, so after two answers the later one
        // is read first.
        const interest_note = `${reply}\n\n${invitation.interest_note}`;
        // Changes the note without adding an event, so the history shows the question but not the
        // answer.
        const answered = invitations.change(house.store, invitation.id, { interest_note });
        tellOfInvitation(house, answered, "The desk has answered you", reply);
      },
    },
    hold: step(pending, "stale", "The desk is refreshing an invitation"),
    reissue: step(["stale", "expired"], "sent", "An invitation has been reissued", true),
    withdraw: step([...pending, "stale"], "revoked", "The desk has withdrawn an invitation"),
    expire: step([...pending, "stale"], "expired", "An invitation has expired"),
  },
});
