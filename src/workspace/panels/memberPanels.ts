/*
 * Turns a client's or an investor's request for a panel into the description of the panel to open.
 * The clues read from a request are matched against a seat's rules by name and, where a rule has
 * one, by its condition. Where several rules fit, the earlier one has to win, so a rule with a
 * condition stands above the general rule for the same names. What the rules leave over goes
 * through the seat's aliases, its `otherwise` key and its `open` function.
 */
import { asText } from "../../session/requests/replyFields";
import { givenId, type PanelClues } from "./panelClues";
import { CLIENT_PANEL_ALIASES, INVESTOR_PANEL_ALIASES } from "./seatPanelAliases";
import {
  CORRESPONDENCE,
  customPanel,
  filtersOf,
  identityOf,
  isAboutIdentity,
  isAboutQuote,
  officeListOf,
  panel,
  type SeatPanels,
  searchOf,
} from "./seatPanels";

const SIGNING = ["esign", "contracts", "signatures"];
/**
 * The same names lead to `deals` for a client and to `rooms` for an investor. They are in lower
 * case because the clues carry names that way: "Deal-Room" arrives as "deal-room".
 */
const ROOMS = ["deal-room", "rooms", "deal_rooms", "deals"];

/**
 * An action outweighs the signature request: `sign_request_id` "SR-1" alone opens Signatures, but
 * with the action "reupload" beside it the request stays with Disposals. The mandate event leads
 * to Signatures whatever the action is.
 */
const isSaleToSign = ({ eventType, filters, action }: PanelClues) =>
  eventType === "disposal.mandate_sent" || (Boolean(givenId(filters, "sign_request_id")) && !action);

/** A title deed that the House sent back has to be followed up, whatever the request calls it. */
function deedAction({ action, eventType }: PanelClues) {
  const isSentBack = eventType === "disposal.deed_request_reupload" || eventType === "disposal.deed_reject";
  // The event counts only when no action is given: `disposal.deed_reject` alone becomes
  // "deed_followup", while the same event with the action "view" keeps "view".
  if (["request_reupload", "reupload"].includes(action) || (!action && isSentBack)) {
    return { focus_action: "deed_followup" };
  }
  // Without an action this is an empty string, and the finished panel then has no `focus_action`
  // at all.
  return { focus_action: action };
}

/**
 * The prefix counts because a sender may give nothing but the record: "inv-3" under `discover`
 * opens the invitations, while "DH-1" goes on to the listings.
 */
const isInvitation = ({ filters, entityType, record }: PanelClues) =>
  Boolean(givenId(filters, "invitation_id")) || entityType === "invitation" || /^INV-/i.test(record.entity);

/** Names that mean one tab of the portfolio's panel. */
const TABS = new Map([
  ["tenancy", "tenancy"],
  ["cashflows", "tenancy"],
  ["investment_lab", "lab"],
]);

/**
 * Moving a general rule above its conditional twin would hide the twin: identity documents would
 * land in the vault search, and sales to sign in Disposals.
 */
export const CLIENT_PANELS: SeatPanels = {
  rules: [
    { names: ["sell", "disposals"], when: isSaleToSign, open: panel("signatures", "Signatures", "signature") },
    { names: ["sell", "disposals"], open: panel("portfolio", "Portfolio · Disposals", "disposal", deedAction) },
    { names: ROOMS, open: panel("deals", "Deal Rooms", "room") },
    {
      names: ["documents", "vault"],
      when: isAboutIdentity,
      open: panel("account", "Account · Identity & KYC", "document", identityOf),
    },
    {
      names: ["documents", "vault"],
      // The document search isn't a panel of the seat, so this builds its own descriptor and
      // passes on no record id. A query in the filters wins over the request's own, and with
      // neither it is an empty string.
      open: ({ title, filters, request }) => ({
        type: "doc-search",
        title: title || "Vault Documents",
        query: asText(filters.query) || asText(request.query),
      }),
    },
    {
      names: ["discover", "opportunities", "previews"],
      when: isInvitation,
      open: panel("invitations", "Private Invitations", "invitation"),
    },
    {
      names: ["discover", "opportunities", "previews"],
      open: panel("zqlistings", "Zorv Qent Listings", "listing", filtersOf),
    },
    {
      names: ["zqlistings", "zorv_listings", "listings", "listing_interests"],
      open: panel("zqlistings", "Zorv Qent Listings", "listing", searchOf),
    },
    {
      names: ["corporate", "corporate_services"],
      when: isAboutQuote,
      open: panel("corporate_quotes", "Corporate Quotations", "quote"),
    },
    {
      names: ["corporate", "corporate_services"],
      open: panel("corporate_services", "Corporate Services", "entity", officeListOf),
    },
    { names: [...SIGNING, "permits", "compliance"], open: panel("signatures", "Signatures", "signature") },
    CORRESPONDENCE,
    { names: ["desk", "notices"], open: panel("notices", "House Notices", "entity") },
    { names: ["home"], open: panel("briefing", "Briefing") },
    { names: ["offplan", "offplan_valuation"], open: panel("portfolio", "Portfolio", "entity") },
    { names: ["meetings", "shared_meetings"], open: panel("shared_meetings", "Meetings", "entity") },
    { names: ["viewings", "calendar"], open: panel("calendar", "Calendar", "entity") },
  ],
  aliases: CLIENT_PANEL_ALIASES,
  otherwise: "notices",
  // The tab is looked up by the name that was asked for, since the key no longer tells:
  // "investment_lab" has become `re_intelligence` by now, and only `wish.id` still leads to "lab".
  // A `subTab` in the request, then a `tab` in the filters, comes before that.
  open: (wish, key) =>
    customPanel(wish, key, key === "re_intelligence" ? "Real Estate Intelligence & Management" : key, {
      entity_id: wish.record.entity || wish.record.room,
      subTab: asText(wish.request.subTab) || asText(wish.filters.tab) || TABS.get(wish.id),
      ...filtersOf(wish),
      ...(key === "account" && identityOf(wish)),
    }),
};

/**
 * The clues hold event types in lower case, so "LP.request.approved" passes this test too.
 */
const isFundRequest = ({ entityType, eventType }: PanelClues) =>
  entityType === "lp_request" || eventType.startsWith("lp.request");

/**
 * Identity documents belong to `governance` here, where a client's go to `account`. An unknown
 * name ends at the overview.
 */
export const INVESTOR_PANELS: SeatPanels = {
  rules: [
    { names: ROOMS, open: panel("rooms", "Deal Rooms", "room") },
    {
      names: ["documents"],
      when: isAboutIdentity,
      open: panel("governance", "Governance · Identity & KYC", "document", identityOf),
    },
    { names: ["documents"], open: panel("vault", "Vault", "document") },
    {
      names: ["opportunities", "discover", "invitations", "previews"],
      open: panel("previews", "Private Previews", "invitation"),
    },
    {
      names: ["capital", "sell", "disposals", "offplan", "offplan_valuation"],
      open: panel("portfolio", "Portfolio", "disposal"),
    },
    CORRESPONDENCE,
    { names: ["lp", "desk"], when: isFundRequest, open: panel("requests", "Capital Requests", "entity") },
    { names: ["lp", "desk"], open: panel("tickets", "House Desk", "entity") },
    { names: ["corporate"], when: isAboutQuote, open: panel("corporate_quotes", "Corporate Quotations", "quote") },
    { names: ["corporate"], open: panel("corporate_services", "Corporate Services", "entity") },
    { names: SIGNING, open: panel("signatures", "Signatures", "signature") },
    {
      names: ["zqlistings", "zorv_listings", "listings"],
      open: panel("zqlistings", "Zorv Qent Listings", "listing", searchOf),
    },
    { names: ["home"], open: panel("overview", "Overview", undefined, identityOf) },
    { names: ["account"], open: panel("governance", "Governance", undefined, identityOf) },
    { names: ["meetings"], open: panel("shared_meetings", "Meetings", "entity") },
    { names: ["viewings", "calendar"], open: panel("calendar", "Calendar", "entity") },
  ],
  aliases: INVESTOR_PANEL_ALIASES,
  otherwise: "overview",
  // Unlike the client's, this passes on neither filters nor a tab. The room stands in when no
  // record is named, so a request with only a `room_id` still keeps its id.
  open: (wish, key) =>
    customPanel(wish, key, key, {
      entity_id: wish.record.entity || wish.record.room,
      ...(key === "governance" && identityOf(wish)),
    }),
};
