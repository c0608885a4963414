/*
 * Turns the House's loose replies about private invitations into typed records and holds the rules
 * and wording that the views share. Readers accept several names for the same value and take the
 * first that holds one. Missing texts become empty and missing numbers undefined, so later helpers
 * can drop them without special cases. Status decides the rest: its label, its group and whether
 * an answer may still be given.
 */
import { asNumber, asText, firstGiven, type ReplyRecord } from "../../session/requests/replyFields";
import {
  asId,
  asTrue,
  listOf,
  maybeId,
  maybeText,
  type Reader,
  record,
  textOf,
} from "../../session/requests/replyRecords";
import { groupedFigure } from "../../ui/formats/moneyText";
import type { StatusLabels } from "../../ui/records/statusLabels";
import { formatAedFigure } from "../records/recordFormats";

/** The first of these members that holds a number. */
const numberOf =
  (...members: string[]): Reader<number | undefined> =>
  (_value, given) =>
    members.map((member) => asNumber(given[member])).find((value) => value !== undefined);

/**
 * Accepts a list or a single value under any of the names. "Noise" becomes a list of one, and a
 * missing value passes through as an empty text that the filter removes, leaving an empty list.
 */
const textsOf = (...members: string[]): Reader<string[]> => {
  return (_value, given) => {
    const value = firstGiven(given, ...members);
    return (Array.isArray(value) ? value : [value]).map(asText).filter(Boolean);
  };
};

/** What the desk has released of the home so far. */
const readPresentation = record({
  project: asText,
  community: asText,
  emirate: asText,
  unit_type: asText,
  beds: numberOf("beds"),
  baths: numberOf("baths"),
  floor: maybeId,
  size_sqft: numberOf("approx_size_sqft", "size_sqft"),
  price: numberOf("indicative_figure", "price"),
  completion: textOf("completion", "handover"),
  payment_plan: textOf("payment_plan_summary", "payment_plan"),
  match_reasons: textsOf("match_reasons"),
  /** A number of percent, or a text. */
  projected_yield: (_value, given) => firstGiven(given, "projected_yield", "yield", "yield_pct"),
  key_risks: textsOf("key_risks", "risks"),
  description: asText,
  advertising_permit_no: asText,
  source_url: asText,
});
type Presentation = ReturnType<typeof readPresentation>;

/** Some of it may stand in the record itself. */
const IN_RECORD = ["emirate", "baths", "floor", "description", "advertising_permit_no", "source_url"];

const ids = listOf((value) => asId(value));

/** A home that the House offers to this client alone. */
export const readInvitation = record({
  id: asId,
  status: asText,
  /** On the client's shortlist. */
  saved: asTrue,
  expiry: maybeText,
  room_id: maybeId,
  preview_images: ids,
  hero_media_node_id: maybeId,
  /** Documents of the vault: previews written as pages, and pictures. */
  media: ids,
  /** What the client must know before they confirm their interest. */
  interest_note: maybeText,
  events: listOf(record({ ts: maybeText, kind: asText })),
  // Merges two places before reading. With baths null in the presentation and 1 in the record, the
  // null is filtered out and 1 remains.
  presentation: (value, given): Presentation => {
    const shared: ReplyRecord = Object.fromEntries(IN_RECORD.map((name) => [name, given[name]]));
    // Anything but an object counts as nothing released. Only null and "" are dropped; 0 stays,
    // because it is a real number of beds.
    const released = Object.entries(value && typeof value === "object" ? value : {}).filter(
      ([, each]) => each !== null && each !== "",
    );
    // The released members are spread last so that they win over those of the record. Reversed, a
    // figure in the record would hide the presentation's own.
    return readPresentation({ ...shared, ...Object.fromEntries(released) });
  },
});
export type PrivateInvitation = ReturnType<typeof readInvitation>;

export const INVITATION_STATUS_LABELS: StatusLabels = {
  sent: { label: "NEW", tone: "amber" },
  viewed: { label: "OPEN", tone: "gold" },
  information_requested: { label: "INFORMATION REQUESTED", tone: "gold" },
  stale: { label: "BEING REFRESHED BY THE DESK", tone: "amber" },
  interested: { label: "INTEREST RECORDED", tone: "green" },
  passed: { label: "PASSED", tone: "dim" },
  expired: { label: "EXPIRED", tone: "dim" },
  revoked: { label: "WITHDRAWN BY THE DESK", tone: "dim" },
};

/** How they stand, in the order of the panel. */
export const INVITATION_GROUPS = [
  { id: "new", label: "New — awaiting your review", statuses: ["sent"] },
  { id: "open", label: "Open", statuses: ["viewed", "information_requested", "stale"] },
  { id: "concluded", label: "Concluded", statuses: ["interested", "passed", "expired", "revoked"] },
] as const;

/**
 * False for a status that belongs to no group, and for an id that names none, such as "all". The
 * cast is for TypeScript, which would otherwise accept only the listed literals in includes.
 */
export const inGroup = (id: string, { status }: Pick<PrivateInvitation, "status">): boolean =>
  INVITATION_GROUPS.some((group) => group.id === id && (group.statuses as readonly string[]).includes(status));

/**
 * Stale is left out although it stands in the "open" group: it is still listed there, but it takes
 * no answer until its status changes.
 */
const PENDING_INVITATION_STATUSES = ["sent", "viewed", "information_requested"];

/** Only a pending invitation takes an answer and can be compared. */
export const isPending = ({ status }: Pick<PrivateInvitation, "status">): boolean =>
  PENDING_INVITATION_STATUSES.includes(status);

/**
 * Keyed by the kind of event, not by status: created and refreshed occur here but have no status
 * label.
 */
const INVITATION_EVENT_LABELS: Readonly<Record<string, string>> = {
  created: "Prepared by the desk",
  sent: "Sent to you",
  viewed: "Opened",
  interested: "Interest recorded",
  information_requested: "Information requested",
  passed: "Passed",
  stale: "Held for refresh by the desk",
  refreshed: "Reissued by the desk",
  revoked: "Withdrawn by the desk",
  expired: "Expired",
};
/**
 * An unknown kind is shown as it came rather than left blank. Object.hasOwn keeps a kind such as
 * "constructor" from returning an inherited member.
 */
export const invitationEventLabel = (kind: string): string =>
  (Object.hasOwn(INVITATION_EVENT_LABELS, kind) && INVITATION_EVENT_LABELS[kind]) || kind;

export const INVITATION_DISCLAIMER =
  "Private invitation — not a public listing. Details are released in stages by the desk.";

/**
 * Leaves out empty parts together with their separators, so "Frond" and "" give just "Frond".
 */
const joined = (...parts: string[]) => parts.filter(Boolean).join(" · ");

/**
 * The fixed text appears only when both project and community are empty.
 */
export const invitationTitle = ({ presentation: { project, community } }: PrivateInvitation): string =>
  joined(project, community) || "Private opportunity";

/**
 * Compares with undefined instead of testing for truth, so that 0 beds still reads "0 BR". Beds 0,
 * baths 1 and 460 square feet give "0 BR · 1 BA · ~460 sqft".
 */
export const invitationSpecLine = ({ beds, baths, size_sqft, completion }: Presentation): string =>
  joined(
    beds === undefined ? "" : `${beds} BR`,
    baths === undefined ? "" : `${baths} BA`,
    size_sqft === undefined ? "" : `~${groupedFigure(size_sqft)} sqft`,
    completion && `completion ${completion}`,
  );

/** The picture that stands for it. */
export const previewImage = ({ preview_images: [first], hero_media_node_id }: PrivateInvitation) =>
  first || hero_media_node_id;

/** What invitations are compared by. */
export const INVITATION_COMPARE_ROWS: readonly {
  label: string;
  /**
   * Gives "" for whatever has not been released, so a value never reads "undefined".
   */
  value: (invitation: PrivateInvitation) => string;
  figure?: boolean;
}[] = [
  { label: "Price", value: ({ presentation }) => formatAedFigure(presentation.price), figure: true },
  { label: "Payment plan", value: ({ presentation }) => presentation.payment_plan },
  { label: "Location", value: ({ presentation: { community, project } }) => joined(community, project) },
  {
    label: "Projected yield",
    // The yield may come as a number or as a text: 6.5 becomes "6.5%", while "5 to 6%" is shown as
    // it is, without a second sign.
    value: ({ presentation: { projected_yield: rate } }) => (typeof rate === "number" ? `${rate}%` : asText(rate)),
    figure: true,
  },
  { label: "Completion", value: ({ presentation }) => presentation.completion },
  { label: "Key risks", value: ({ presentation }) => presentation.key_risks.join("; ") },
];

/** An invitation as a book's row reads a property. */
export function toInvitationCard(invitation: PrivateInvitation): ReplyRecord & { id: string } {
  // Renames as it copies: the id doubles as ref, completion becomes handover, and the first
  // preview image, or else the hero picture, stands for the home.
  const { id, saved, presentation } = invitation;
  const { project, community, unit_type, beds, baths, size_sqft, price, completion, payment_plan } = presentation;
  return {
    ...{ id, saved, project, community, unit_type, beds, baths, size_sqft, price, payment_plan },
    ref: id,
    title: invitationTitle(invitation),
    handover: completion,
    hero_media_node_id: previewImage(invitation),
  };
}

/**
 * The empty value comes first and matches the initial reason of the response form. The other
 * values are the labels in lower case, so "Price" is chosen as "price".
 */
export const PASS_REASONS = [
  { value: "", label: "No particular reason" },
  ...["Price", "Location", "Timing", "Layout", "Other"].map((label) => ({ value: label.toLowerCase(), label })),
];

/** What the desk reads of a pass. */
export function passNote(reason: string, word: string): string {
  // An empty reason stops here, so "No particular reason" is never written into the note. A value
  // that is not in the list finds no label and is left out as well.
  const label = reason && PASS_REASONS.find(({ value }) => value === reason)?.label;
  // "price" with " Too dear " gives "Reason: Price — Too dear". With neither part the result is
  // "", which the response form takes as no note.
  return [label && `Reason: ${label}`, word.trim()].filter(Boolean).join(" — ");
}
