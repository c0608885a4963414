/** What a member can ask the Private Office for, one sentence for each of its desks. */
export const PRIVATE_OFFICE_REQUESTS = {
  marketDesk:
    "Set up a Private Market, Event & Orderflow Intelligence Desk via Veyra Flash for our portfolio and macro exposures.",
  longevityOffice:
    "Establish a Private Family Longevity & Medical Dossier Office powered by Veyra MD for longitudinal health stewardship.",
  memoryVault:
    "Deploy a Sovereign Zero-Training Office Memory Vault via Tolva WebSocket and unlimited memory API on Dravelin private infrastructure.",
  venture: "Architect and build a new international venture and proprietary software platform end-to-end with Tolva X.",
  familyOffice:
    "Structure a multi-jurisdiction Family Office holding, SPV architecture, and cross-border M&A data room with chartered counsel.",
  procurement:
    "Scope a Global Institutional Procurement, physical trade, or first-ranking asset-backed Private Credit mandate.",
};

/**
 * INVESTOR_PRESETS repeats these four word for word, so they are taken out by name. The other two
 * entries, longevityOffice and venture, reach the lists below only through DESK_PRESETS.
 */
const { marketDesk, memoryVault, familyOffice, procurement } = PRIVATE_OFFICE_REQUESTS;

/**
 * Object.values keeps the order in which the entries are written, so moving one reorders the
 * sentences here and in CLIENT_PRESETS. A new entry joins both lists by itself, but has to be
 * added by hand for investors, brokers and developers.
 */
export const DESK_PRESETS: readonly string[] = Object.values(PRIVATE_OFFICE_REQUESTS);

/**
 * The six desk sentences come first and the client's own summary last, which makes seven.
 */
export const CLIENT_PRESETS: readonly string[] = [
  ...DESK_PRESETS,
  "Summarise my Private Office projects, saved blueprints and quotations.",
];

/**
 * Four shared sentences stand between and around two that only investors get; rewording a shared
 * entry changes it here too.
 */
export const INVESTOR_PRESETS: readonly string[] = [
  marketDesk,
  "Show the open Zorv Qent opportunities and their terms.",
  memoryVault,
  familyOffice,
  procurement,
  "Summarise my Private Office mandates, expressions of interest and quotations.",
];

/**
 * These are strings of their own that speak for a client, so new wording in
 * PRIVATE_OFFICE_REQUESTS doesn't reach them. The memoryVault desk has no counterpart here.
 */
export const BROKER_PRESETS: readonly string[] = [
  "Set up a Private Market, Event & Orderflow Intelligence Desk via Veyra Flash for one of my clients.",
  "Establish a Private Family Longevity & Medical Dossier Office powered by Veyra MD for a client's family.",
  "Build a venture and software platform with Tolva X for a client of mine.",
  "Structure a multi-jurisdiction Family Office holding with SPVs and an M&A data room for a client.",
  "Scope a Global Procurement or asset-backed Private Credit mandate on behalf of a client.",
];

/**
 * Also worded apart from the shared entries, around projects; here longevityOffice is the desk
 * without a counterpart.
 */
export const DEVELOPER_PRESETS: readonly string[] = [
  "Set up a Private Market, Event & Orderflow Intelligence Desk via Veyra Flash for our project pipeline.",
  "Deploy a Sovereign Zero-Training Office Memory Vault on Tolva for our project records.",
  "Build a sales and handover platform for our developments with Tolva X.",
  "Structure a holding with an SPV for each of our projects and an M&A data room.",
  "Scope a Global Procurement or asset-backed Private Credit mandate for our construction programme.",
];
