/*
 * Lets members pass documents to each other and mail documents or listings to outside addresses.
 * Requests are checked first (the note's length, the recipients, the sender's right to the item),
 * and only then does a transaction store shares, send notices and queue mails. Both ways of
 * sharing go through the inner `share`, which notifies a recipient and records the share; replies
 * are shaped by `shown`, which turns stored ids into names. Failed checks leave as a `Refusal`
 * with an HTTP status.
 */
import { isHouseRole } from "../../../src/session/houseRoles";
import { asList, asText, type ReplyRecord } from "../../../src/session/requests/replyFields";
import { deployment } from "../../../src/shell/deploymentSettings";
import { findMember, findOthers, findSeat, listSeats, placeOf, type Seat } from "../../accounts";
import { requireListing } from "../../homes/listings";
import type { Kept } from "../../jsonRecords";
import { groupTitle } from "../../messaging/chats";
import { findPeople, requirePeople } from "../../messaging/people";
import { tell } from "../../notifications/notifications";
import { queueMail } from "../../outbox";
import { Refusal } from "../../refusal";
import type { Asked, Routes } from "../../routes";
import type { SignedIn } from "../../sessions";
import type { Store } from "../../store";
import { findDocument, requireShareable } from "../documents";
import { type Share, shareDocument, shares, sharesWith, withdrawShare } from "./shares";

const LONGEST_NOTE = 2000;
const MOST_TARGETS = 20;

/**
 * The length is measured after trimming, so 2000 characters with spaces around them still pass. A
 * note of nothing but spaces becomes the empty string, which callers treat as no note.
 */
function readNote(given: ReplyRecord): string {
  const note = asText(given.note).trim();
  if (note.length > LONGEST_NOTE) throw new Refusal(400, `A message has at most ${LONGEST_NOTE} characters.`);
  return note;
}

/** The seats that a share goes to; only the House's own people reach every agent at once. */
function readRecipients(store: Store, asked: Asked & SignedIn): string[] {
  const { seat, given } = asked;
  // Only the literal `true` counts; a text such as "true" selects nobody. The list is built before
  // the role check below, which throws before it can be used.
  const agents = given.all_agents === true ? listSeats(store).filter(({ role }) => role === "agent") : [];
  if (given.all_agents === true && !isHouseRole(seat.role)) {
    throw new Refusal(403, "Only the House shares with all agents.");
  }
  const named = asList(given.to).map(asText);
  if (named.length === 0 && given.all_agents !== true) throw new Refusal(400, "Choose at least one recipient.");
  // Only the people named in the request are checked here; agents come from the seat list itself.
  requirePeople(store, asked, named);
  // The set gives an agent who is also named one share and one notice instead of two.
  return [...new Set([...named, ...agents.map(({ account_id }) => account_id)])];
}

/** Who has a seat, and where; or the conversation that something is shared with. */
function nameOf(store: Store, id: string): { name: string; label: string } {
  // An id may belong to a seat or to a group conversation, so the seat is tried first and the
  // group title second. An id that is neither still gets a name, with an empty label.
  const seat = findSeat(store, id);
  if (seat) return { name: findMember(store, seat.member_id)?.name ?? "", label: placeOf(seat) };
  const group = groupTitle(store, id);
  return group ? { name: group, label: "Group" } : { name: "Zorv Qent", label: "" };
}

/**
 * The document is looked up afresh, so a share outlives it in the lists: its title then reads as
 * empty. A size of 0 and an unset `revoked_ts` become undefined and so drop out of the JSON.
 */
function shown(store: Store, { id, account_id, created_at, node_id, to, note, revoked_ts }: Kept<Share>): object {
  const document = findDocument(store, node_id);
  const [sender, recipient] = [nameOf(store, account_id), nameOf(store, to)];
  return {
    share_id: id,
    node_id,
    name: document?.title ?? "",
    ext: document?.ext,
    size: document?.size || undefined,
    from_name: sender.name,
    from_label: sender.label,
    to_name: recipient.name,
    to_label: recipient.label,
    created: created_at,
    note,
    revoked_ts: revoked_ts || undefined,
  };
}

/**
 * Matches a mail address, the start of a link, or a run of at least nine characters that begins
 * and ends with a digit. "+971 50 123 4567" is caught, and so is "2 790 000"; "2,790,000" passes,
 * as commas break the run. There is no `g` flag, so `test` keeps no position between calls.
 */
const contactDetails = /[^\s@]+@[^\s@]+\.\w+|https?:|www\.|\+?\d[\d\s()-]{7,}\d/i;

/** What a mail shares: its title and the address that opens it in the terminal. */
function readItem(store: Store, seat: Seat, { item_kind, item_id }: ReplyRecord): { title: string; link: string } {
  // The id is encoded because it comes from the request and ends up inside a query string.
  const link = (parameter: string) =>
    `${deployment.portalUrls.client}/?${parameter}=${encodeURIComponent(asText(item_id))}`;
  if (item_kind === "document") {
    return { title: requireShareable(store, seat, asText(item_id)).title, link: link("vault_doc") };
  }
  // Every kind other than "document" is looked up as a listing.
  return { title: requireListing(store, asText(item_id)).title, link: link("listing_id") };
}

/** Documents that members share with each other, and what they mail to others. */
export const sharingRoutes: Routes = ({ members }, house) => {
  const { store } = house;

  // Runs synchronously and expects to be called inside a transaction, after the caller has checked
  // the document and the recipients. With no recipients it does nothing and returns an empty list.
  const share = ({ seat, member, given }: Asked & SignedIn, id: string, title: string, recipients: readonly string[]) =>
    recipients.map((to) => {
      const note = readNote(given);
      tell(house, to, {
        title: `${member.name} shared a document with you`,
        body: [title, note].filter(Boolean).join(": "),
        event_type: "document.shared",
        category: "compliance_admin",
        target_panel_id: "shared_files",
        entity_type: "document",
        entity_id: id,
      });
      return shown(store, shareDocument(store, seat, { node_id: id, to, note }));
    });

  members.get("/documents/share-targets", (asked) =>
    findPeople(store, asked, asText(asked.given.q))
      .slice(0, MOST_TARGETS)
      .map(({ account_id, name, label }) => ({ account_id, name, label })),
  );

  members.post("/documents/:id/share", (asked) => {
    const { title } = requireShareable(store, asked.seat, asked.id);
    // A message is compulsory here but optional when mailing. An overlong one is refused in
    // `readNote`, before any recipient is read.
    if (!readNote(asked.given)) throw new Refusal(400, "A message is required.");
    const recipients = readRecipients(store, asked);
    // One transaction spans all recipients, so their notices and shares are written together.
    return { shares: store.inTransaction(() => share(asked, asked.id, title, recipients)) };
  });

  members.get("/documents/shared-with-me", ({ seat }) =>
    sharesWith(store, seat)
      .reverse()
      .map((share) => shown(store, share)),
  );

  members.get("/documents/shared-by-me", ({ seat }) =>
    shares
      .of(store, seat)
      .reverse()
      .map((share) => shown(store, share)),
  );

  members.post("/documents/shares/:id/revoke", ({ seat, id }) => {
    withdrawShare(store, seat, id);
    return {};
  });

  members.post("/messaging/share-email", (asked) => {
    const { seat, member, given } = asked;
    const named = asText(given.to_email).toLowerCase().split(",");
    const addresses = [...new Set(named.map((address) => address.trim()).filter(Boolean))];
    // One malformed address refuses the whole request, so nobody is mailed from a half-valid list.
    if (addresses.length === 0 || !addresses.every((address) => /^[^\s@]+@[^\s@]+\.[^\s@.]+$/.test(address))) {
      throw new Refusal(400, "Please enter valid email addresses, separated by commas.");
    }
    const note = readNote(given);
    if (["broker", "developer", "agent"].includes(seat.role) && contactDetails.test(note)) {
      throw new Refusal(403, "Please leave contact details and links out of your message: the House passes them on.");
    }
    const { title, link } = readItem(store, seat, given);
    // Members find a document in their Vault, too.
    const isReader = ({ member_id }: Seat) =>
      given.item_kind === "document" && addresses.includes(findMember(store, member_id)?.email ?? "");
    // The empty fallback for a missing email never matches, since empty addresses were filtered
    // out above. For a listing nobody is a reader, so `share` below gets an empty list and only
    // mails go out.
    const recipients = findOthers(store, member, "").flatMap((seat) => (isReader(seat) ? seat.account_id : []));
    requirePeople(store, asked, recipients);
    const subject = asText(given.subject).trim() || `Zorv Qent · ${title}`;
    const text = [`${member.name} shares “${title}” with you.`, note].filter(Boolean).join("\n\n");
    store.inTransaction(() => {
      share(asked, asText(given.item_id), title, recipients);
      // Members who receive a share stay in `addresses`, so they get the mail as well.
      for (const to of addresses) queueMail(store, { to, subject, text, link });
    });
    return {};
  });
};
