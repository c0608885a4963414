import { asNumber, asRecord, asText, type ReplyRecord } from "../../session/requests/replyFields";
import { asFileName, asId, record } from "../../session/requests/replyRecords";
import { formatFileSize } from "../../ui/formats/fileSize";
import { groupedFigure } from "../../ui/formats/moneyText";
import { isPathId } from "../conversations/messagingRequests";

declare module "../../shell/houseEvents" {
  interface HouseEvents {
    /** A home that was shared in a conversation is to be opened; whoever does so cancels the event. */
    "zq:open-listing": { listingId: string; snapshot: ReplyRecord };
  }
}

/** Something that was shared into a conversation, as it was then. */
export const readSharedCard = record({
  /** "property", "asset", "task" or "document". */
  ctype: asText,
  /** One that would lead its request elsewhere is none. */
  ref_id: (value) => [asId(value)].find(isPathId) ?? "",
  snapshot: asRecord,
  message_id: asId,
});
export type SharedCard = ReturnType<typeof readSharedCard>;

const extension = ({ snapshot }: SharedCard) => asText(snapshot.ext).toLowerCase();

export const isArchive = (card: SharedCard): boolean =>
  card.ctype === "document" && (card.snapshot.is_zip === true || extension(card) === "zip");

/** What the card is, in a few words. */
export function cardKind(card: SharedCard): string {
  if (isArchive(card)) return "Vault ZIP archive";
  if (card.ctype === "document" && extension(card) === "pdf") return "Vault PDF document";
  return card.ctype === "property" ? "Zorv Qent property" : card.ctype.toUpperCase();
}

export const cardTitle = ({ ctype, snapshot }: SharedCard): string =>
  asFileName(snapshot.label) || (ctype === "property" ? "Zorv Qent listing" : "Zorv Qent card");

/** The name that a shared document is saved under. */
export function cardFileName(card: SharedCard): string {
  const name = asFileName(card.snapshot.name) || cardTitle(card) || card.ref_id;
  const ext = asText(card.snapshot.ext);
  return !ext || name.toLowerCase().endsWith(`.${ext.toLowerCase()}`) ? name : `${name}.${ext}`;
}

/** Only a number is an amount. */
function formatCardAed(value: unknown): string {
  return typeof value === "number" && !Number.isNaN(value) ? `AED ${groupedFigure(value, 3)}` : "";
}

type Row = readonly [label: string, value: string];
const capitals = (value: unknown) => asText(value).toUpperCase();

const rowsOf: Record<string, (snapshot: ReplyRecord, card: SharedCard) => readonly Row[]> = {
  property: ({ building, community, beds, size_sqft, ask_price, status }) => [
    ["Building", building && community && building !== community ? asText(building) : ""],
    ["Community", asText(community) || asText(building)],
    ["Beds", asNumber(beds) ? String(beds) : ""],
    ["Size", asNumber(size_sqft) ? `${size_sqft} sqft` : ""],
    ["Asking", formatCardAed(ask_price)],
    ["Status", capitals(status)],
  ],
  asset: ({ cls, price, status }) => [
    ["Class", asText(cls)],
    ["Price", formatCardAed(price)],
    ["Status", capitals(status)],
  ],
  task: ({ pri, due }) => [
    ["Priority", capitals(pri)],
    ["Due", asText(due).slice(0, 10)],
  ],
  document: ({ ext, size }, card) => [
    ["Type", isArchive(card) ? "ZIP ARCHIVE" : capitals(ext)],
    ["Size", formatFileSize(size)],
  ],
};

/** What is known of the thing, without what isn't. */
export const cardRows = (card: SharedCard): readonly Row[] => {
  const rows = Object.hasOwn(rowsOf, card.ctype) ? (rowsOf[card.ctype]?.(card.snapshot, card) ?? []) : [];
  return rows.filter(([, value]) => value);
};

/** Asks the page to show a home; a page that has no view for it follows its own address. */
export function openSharedListing(listingId: string, snapshot: ReplyRecord): void {
  const request = new CustomEvent("zq:open-listing", { cancelable: true, detail: { listingId, snapshot } });
  if (!window.dispatchEvent(request)) return;
  const address = new URL(window.location.href);
  address.searchParams.set("listing_id", listingId);
  window.history.pushState(window.history.state, "", address);
  window.dispatchEvent(new PopStateEvent("popstate", { state: window.history.state }));
}
