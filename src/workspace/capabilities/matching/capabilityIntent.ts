import { requirementNamedIn } from "../../../chat/intents/chatRequirement";
import { extractPanelFilters, type ListingSearchFilter } from "../../../chat/intents/listingFilters";
import { BEDROOMS, HOME, HOMES, NAMED_IN_FULL, PLACES } from "../../../chat/intents/propertyWords";
import { POINTS_AT_ONE, searchWordsIn } from "../../../chat/intents/searchWords";
import { wholeWords } from "../../../chat/intents/wholeWords";
import type { ReplyRecord } from "../../../session/requests/replyFields";
import { GOING_ON } from "../../../ui/formats/closedClasses";
import { IN_PANEL } from "./capabilityPhrases";
import { clientBookCapabilityIds, listingsCapabilityIds } from "./capabilitySeats";
import { opensWith, readsAs, stripEntityQueryPrefix } from "./chatTextPatterns";

/** What a message asks of the House's capabilities. */
export interface CapabilityIntent {
  /** Opens a panel, or proposes an operation to confirm. */
  mode: "panel" | "confirm";
  /** The capabilities that would serve it, the preferred one first. */
  ids: readonly string[];
  /** What to look for in the panel. */
  query?: string;
  filters?: ListingSearchFilter;
  /** A record by its name, which the House looks up. */
  entityKind?: "client" | "property";
  entityQuery?: string;
  /** It may be no name at all, which only the House can tell. */
  isGuess?: boolean;
  /** A record by its reference. */
  entityId?: string;
  /** Opens the panel's form, begun with `draft`. */
  prepare?: boolean;
  draft?: string;
  /** What the operation is proposed with. */
  arguments?: ReplyRecord;
  /** The same for a client's mandate, which has fields of its own; they take a while to read from a long text. */
  clientArguments?: () => ReplyRecord;
  /** Panels that do by hand what no operation offers. */
  nativeAlternatives?: readonly string[];
  /** Not for the corporate house mode. */
  realEstate?: boolean;
  /** Narrows the listings on screen, which their filter events do. */
  isFilterInstruction?: boolean;
  /** Asks whether the House has something; shown even where no capability is known yet. */
  isPropertyLookup?: boolean;
}

const NAMES_HOMES = wholeWords`for sale | purpose | (${HOME} | ${HOMES})${NAMED_IN_FULL}`;

/** The listing filter in a message, where it has one. Who sells, or needs to buy milk, looks for no home. */
export function filtersIn(text: string): { filters?: ListingSearchFilter } {
  const words = searchWordsIn(text);
  const filters = extractPanelFilters(words);
  const { purpose, transaction_type, ...others } = filters;
  // "The first one, rent?" asks for its rent.
  const isWished = purpose === "rent" ? !POINTS_AT_ONE.test(text) : purpose && NAMES_HOMES.test(words);
  const isOfHomes = Object.keys(others).length > 0 || isWished;
  if (!isOfHomes || filters.intent === "disposal") return {};
  const { min_price_aed, max_price_aed = requirementNamedIn(words)?.budget_max ?? undefined } = filters;
  // "My budget is 3 million", "a villa for 3 million"
  return { filters: { ...filters, ...(min_price_aed === undefined && max_price_aed && { max_price_aed }) } };
}

const VERB = "(show|show me|open|view|list)";
const ALL_MY = "((all|my|the) )*";

const CLIENTS_AND_LEADS = readsAs`(${VERB} )?${ALL_MY}(clients? ?(&|and) ?leads?|leads?)${IN_PANEL}`;

const CLIENT_BOOK = readsAs`
  (${VERB} )?${ALL_MY}client (book|list|briefs?)${IN_PANEL} |
  (${VERB} ${ALL_MY}|my )(clients|customers)${IN_PANEL} |
  (how do i )?invite (a )?client( (to zorv qent|to the qent|in the desk))?
`;

const HOUSE_LISTINGS = "(available )?(zorv )?(qent|house) inventory|(zorv )?qent listings|zorv listings";
const CURATED_LISTINGS = readsAs`
  (${VERB} )?${ALL_MY}(${HOUSE_LISTINGS}|curated (listings|inventory))${IN_PANEL}
`;

const ONE_CLIENT = readsAs`
  ((open|show|show me|view) ((my|the) )?(client|customer) ((profile|dossier) (for )?)?|client (profile|dossier) (for )?)(?<name>.+)
`;
const NO_CLIENT = opensWith`
  (book|list|briefs?|mandates?|invitations?|deals?|portal|onboarding|requirements?|signatures?|
    in the (panel|list|table)|as a table)\b
`;

const ONE_PROPERTY = readsAs`(open|show|show me|view) (the )?(property|listing|residence|unit) (?<name>.+)`;
const NO_PROPERTY = opensWith`
  (${GOING_ON}|upload|inventory|listings|options|list|book|form|portal|panel|requests?|mandates?|packs?)\b
`;
/** What a search says: "JVC", "Dubai Hills villas", "the 2 bedrooms on the Palm". */
const SEARCH_WORDS = new RegExp(
  wholeWords`the | ${PLACES} | ${BEDROOMS} | ${HOME} | ${HOMES} | ${GOING_ON} | aed | dhs`,
  "gi",
);
/** "Heron Tower", "برج خليفة" and "DH-204", but not "VAT", "2 Million" or "Q4 2027". */
const NAME = /^[^\p{L}\d]*(\p{Lu}\p{Ll}|\p{Lo}|\p{Lu}+-\d)/u;
/** "inv-2211" */
const REFERENCE = /^\p{L}+-\d\S*$/u;
/** "Unit 1204 in Heron Tower" */
const UNIT = /\bunit \W*[a-z]?\d/i;
/** "Heron Tower under 2m" */
const MORE_THAN_NAME = wholeWords`${GOING_ON}`;

/** "ZQ-2148", "the listing ZQ-2148" */
const HOME_REFERENCE = readsAs`((the | this | that) )?((${HOME} | listing) )?(?<ref>[a-z]+-\d[\w-]*)`;

/** A home by its reference alone, which may also be a mandate's or a viewing's. */
export function homeByReference(what: string, role: string): CapabilityIntent | null {
  const ref = HOME_REFERENCE.exec(what)?.groups?.ref;
  return ref
    ? { mode: "panel", ids: listingsCapabilityIds(role), entityKind: "property", entityQuery: ref, isGuess: true }
    : null;
}

/** The record that an instruction names; "" when it speaks of something else. */
function nameIn(instruction: string, pattern: RegExp, other: RegExp): string {
  const name = pattern.exec(instruction)?.groups?.name?.trim() ?? "";
  return other.test(name) ? "" : stripEntityQueryPrefix(name);
}

/** The few phrases that mean one panel, whatever else the House offers under such a name. */
export function parseDeterministicPanelIntent(instruction: string, role: string): CapabilityIntent | null {
  if (CLIENTS_AND_LEADS.test(instruction)) {
    const books = ["broker.clients.open", "agent.clients.open", "house.clients.open"];
    return { mode: "panel", ids: ["broker.clients_leads.open", ...books] };
  }
  if (CLIENT_BOOK.test(instruction)) return { mode: "panel", ids: clientBookCapabilityIds(role) };
  if (CURATED_LISTINGS.test(instruction)) {
    return { mode: "panel", ids: listingsCapabilityIds(role), ...filtersIn(instruction) };
  }

  const client = nameIn(instruction, ONE_CLIENT, NO_CLIENT);
  if (client) {
    return {
      mode: "panel",
      ids: clientBookCapabilityIds(role),
      entityKind: "client",
      entityQuery: client,
      query: client,
    };
  }
  const home = homeByName(instruction, role);
  return home?.isGuess === false || REFERENCE.test(home?.entityQuery ?? "") ? home : null;
}

/** "Show me property Heron Tower", and "open property Palm villas", which names none. */
export function homeByName(instruction: string, role: string): CapabilityIntent | null {
  const name = nameIn(instruction, ONE_PROPERTY, NO_PROPERTY);
  if (!name) return null;
  const rest = name.replace(SEARCH_WORDS, "");
  // References of this form are those of the House's own book.
  const panel = { mode: "panel", ids: listingsCapabilityIds(role, /^INV-/i.test(name)), realEstate: true } as const;
  if (!/[\p{L}\d]/u.test(rest)) return { ...panel, ...filtersIn(instruction) };
  // In "Show Me Property Details" capitals tell nothing.
  const hasCapitals = /\s\p{Lu}/u.test(instruction.slice(0, instruction.lastIndexOf(name)));
  const isWritten = UNIT.test(instruction) || !(hasCapitals || !NAME.test(rest) || MORE_THAN_NAME.test(name));
  return { ...panel, entityKind: "property", entityQuery: name, isGuess: !isWritten, query: name };
}
