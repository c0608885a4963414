/*
 * Sets out, for brokers, developers, agents and the House, which panel a wish leads to. Each seat
 * pairs rules that look at the record, event or filters with a table of aliases, a fallback key
 * and an `open` function for ordinary keys. The helpers above each table pick the record id and
 * filters that go with the panel.
 */
import { givenId, type PanelClues } from "./panelClues";
import {
  AGENT_PANEL_ALIASES,
  DEVELOPER_PANEL_ALIASES,
  HOUSE_PANEL_ALIASES,
  PARTNER_PANEL_ALIASES,
} from "./seatPanelAliases";
import { CORRESPONDENCE, customPanel, filtersOf, panel, type SeatPanels, searchOf } from "./seatPanels";

/**
 * One sign is enough: the entity type, the event's prefix or an id beginning "CRF-" in either
 * case.
 */
const isReferral = ({ entityType, eventType, record }: PanelClues) =>
  entityType === "corporate_referral" ||
  /^corporate\.(commission|transaction|referral)\./.test(eventType) ||
  /^CRF-/i.test(record.entity);

/**
 * Wider than `isReferral`: whatever passes there passes here too. An event "corporate.quote.sent"
 * is corporate without being a referral.
 */
const isCorporate = ({ entityType, eventType, record }: PanelClues) =>
  entityType.startsWith("corporate") || eventType.startsWith("corporate.") || /^C(AR|RF)-/i.test(record.entity);

/**
 * Listings take only a listing's id, with no fallback to another record. Other panels prefer the
 * entity, then the room, then the disposal.
 */
function openPartnerPanel(wish: PanelClues, key: string) {
  const { listing, entity, room, disposal } = wish.record;
  return customPanel(wish, key, key, {
    entity_id: key === "zqlistings" ? listing : entity || room || disposal,
    ...searchOf(wish),
  });
}

export const BROKER_PANELS: SeatPanels = {
  rules: [
    CORRESPONDENCE,
    { when: isReferral, open: panel("corpreferrals", "Corporate Referrals", "entity", searchOf) },
  ],
  aliases: PARTNER_PANEL_ALIASES,
  otherwise: "attention",
  open: openPartnerPanel,
};

/**
 * Shares the brokers' rules, fallback and `open`, so a change to those reaches developers as well;
 * only the aliases differ.
 */
export const DEVELOPER_PANELS: SeatPanels = { ...BROKER_PANELS, aliases: DEVELOPER_PANEL_ALIASES };

export const AGENT_PANELS: SeatPanels = {
  rules: [
    CORRESPONDENCE,
    { when: isCorporate, open: panel("agentcorporate", "Corporate Services", "entity", searchOf) },
  ],
  aliases: AGENT_PANEL_ALIASES,
  otherwise: "agenthub",
  open: openPartnerPanel,
};

const ASSISTANT = ["qent_assistant", "house_assistant", "assistant"];

const isAgentListing = ({ id, deskOfRecord, filters }: PanelClues) =>
  id === "agent_listings" || deskOfRecord === "agent_listings" || filters.queue_mode === "agent";

const isSubmission = ({ id, deskOfRecord, filters }: PanelClues) =>
  id === "submissions" ||
  id === "house_submissions" ||
  deskOfRecord === "house_submissions" ||
  Boolean(givenId(filters, "submission_id"));

const isAboutDisposals = ({ notice, record }: PanelClues) =>
  /open disposals/i.test(notice) || /^DP-/i.test(record.entity);

/** Submissions and agents' listings share one queue, which is told by its filters what to show. */
function openSubmissions(wish: PanelClues) {
  // A wish can pass both tests, and then it is treated as a listing.
  const isListing = isAgentListing(wish);
  const id = givenId(wish.filters, isListing ? "listing_id" : "submission_id") || wish.record.entity;
  // Spreading `false` or an empty string adds nothing, so each line applies only where its
  // condition holds. A submission "HS-12" known from the record alone gains `submission_id:
  // "HS-12"`; an id of another form is passed only as `entity_id`. A listing also gets
  // `queue_mode: "agent"`, whichever sign revealed it.
  const filters = {
    ...wish.filters,
    ...(isListing && id && { listing_id: id }),
    ...(isListing && { queue_mode: "agent" }),
    ...(!isListing && /^HS-/i.test(id) && { submission_id: id }),
  };
  return customPanel(wish, "house_submissions", "THE BOOK · SUBMISSIONS", {
    entity_id: id,
    ...filtersOf({ ...wish, filters }),
  });
}

/**
 * Messages and email look in the filters before the record. Other panels take the disposal or room
 * ahead of the entity, the reverse of `openPartnerPanel`.
 */
function deskRecord({ filters, record }: PanelClues, key: string): string {
  if (key === "messages") return givenId(filters, "conversation_id") || record.entity;
  if (key === "house_email") return givenId(filters, "email_id", "thread_id") || record.entity;
  return record.disposal || record.room || record.entity;
}

/** The House's own people. A record's id says more about what they want to see than the panel's name. */
export const HOUSE_PANELS: SeatPanels = {
  rules: [
    {
      names: ["book"],
      when: ({ filters }) => Boolean(givenId(filters, "disposal_id")),
      open: panel("house_disposals", "Disposals", "disposal", filtersOf),
    },
    {
      when: ({ deskOfRecord }) => deskOfRecord === "house_assistant",
      open: panel("house_assistant", "THE QENT ASSISTANT", "entity", filtersOf),
    },
    { when: (wish) => isAgentListing(wish) || isSubmission(wish), open: openSubmissions },
    { names: ASSISTANT, when: isAboutDisposals, open: panel("house_disposals", "Disposals", "entity", filtersOf) },
    { names: ASSISTANT, open: panel("house_assistant", "THE QENT ASSISTANT", "entity", filtersOf) },
  ],
  aliases: HOUSE_PANEL_ALIASES,
  otherwise: "house_attention",
  open: (wish, key) => customPanel(wish, key, key, { entity_id: deskRecord(wish, key), ...searchOf(wish) }),
};
