/*
 * Lists, seat by seat, the cards that lead to panels, with separate sections for the corporate
 * mode. Everything is built once as the module loads: small helpers make the cards, cards common
 * to several seats are constants, and `HOME_SECTIONS` files the finished sections under seat
 * names. A card's `id` is what the panel resolver receives, and the test runs each one through it
 * with the part of the section's name before the first `_` or `-` as the role. Shared cards must
 * stand above the sections that use them, since a `const` read before its line throws.
 */
import {
  BROKER_PRESETS,
  CLIENT_PRESETS,
  DESK_PRESETS,
  DEVELOPER_PRESETS,
  INVESTOR_PRESETS,
  PRIVATE_OFFICE_REQUESTS,
} from "./privateOfficePresets";

/** A panel that a seat offers. */
export interface HomeCard {
  /** The panel that it opens. */
  id: string;
  /**
   * The card's own wording, apart from the tab's. The `corporate_quotes` card says "Existing
   * Projects & Quotations", while the tab's default in `panelLabels.ts` is "Projects & Quotes";
   * renaming one leaves the other.
   */
  title: string;
  /** One line. */
  subtitle: string;
  /**
   * Comes either from `described` or straight through the last argument of `card`, as in the
   * client's mandate cards.
   */
  eyebrow?: string;
  /**
   * Filled only by `described`, which repeats the subtitle unless it is given a fifth argument. A
   * card with an eyebrow may therefore have no description.
   */
  desc?: string;
  /** What a member could ask the House there. */
  prompt?: string;
}

/**
 * Sections hold references to shared cards, so the same object can sit in several of them. To vary
 * a card for one seat, spread it into a new object, as `CLIENT_CORPORATE` does.
 */
export interface HomeSection {
  cards: readonly HomeCard[];
  /**
   * Set for the corporate sections only; in the others it is undefined, so a reader has to allow
   * for that.
   */
  presets?: readonly string[];
}

/**
 * `more` is spread last, so a field given there wins over the first three arguments. Left out, it
 * adds nothing, and the optional fields are absent.
 */
const card = (id: string, title: string, subtitle: string, more?: Partial<HomeCard>): HomeCard => ({
  id,
  title,
  subtitle,
  ...more,
});

/** A card with a kicker, whose line is also its description. */
const described = (id: string, title: string, eyebrow: string, subtitle: string, desc = subtitle) =>
  card(id, title, subtitle, { eyebrow, desc });

/**
 * Title of the `zqlistings` card for each seat but the developer's, which calls it "Zorv Qent
 * Market View". The tab's label is written out separately in `panelLabels.ts`.
 */
const LISTINGS = "Zorv Qent Listings";
/**
 * One object in all six sections outside the corporate mode, so a change of wording here reaches
 * every one of them.
 */
const MARKET = card("market_intel", "Market Intelligence", "UAE market scenario — near term & long term");
/**
 * Shared by brokers and agents, so its id must open a panel for both roles.
 */
const BROKER_INTELLIGENCE = card(
  "brokerintel",
  "Broker Intelligence",
  "AI valuations, DLD/ADREC comps, private CRM, matching & 8-locale atelier",
);

/**
 * The mandate cards pass their eyebrow through `card` and so have no `desc`. Buying, selling and
 * the ledger of both are three separate panels, each with its own id.
 */
const CLIENT: HomeSection = {
  cards: [
    card(
      "re_intelligence",
      "Real Estate Intelligence & Management",
      "Live DLD valuations, Ejari tenancy, the IRR/DCF lab & confidential disposals",
      { eyebrow: "PORTFOLIO & ASSET INTELLIGENCE" },
    ),
    card(
      "purchase_mandate",
      "Purchase an Asset",
      "Create, submit and track Purchase Mandates to source and acquire a property or asset",
      { eyebrow: "ACQUISITION MANDATE" },
    ),
    card(
      "disposal_mandate",
      "Sell / Dispose of an Asset",
      "Create, submit and track Disposal Mandates to market, sell or dispose of an existing property or asset",
      { eyebrow: "DISPOSAL MANDATE" },
    ),
    card("requirements", "My Requirements", "Inspect, filter and manage all Purchase & Disposal Mandates", {
      eyebrow: "MANDATE LEDGER",
    }),
    card("zqlistings", LISTINGS, "Browse & filter ready and off-plan residences"),
    card("portfolio", "Portfolio & Disposals", "Held residences, valuations, and sell mandates"),
    card("deals", "Deal Rooms", "Active acquisitions, offers, and settlement milestones"),
    card("invitations", "Private Invitations", "Off-market allocations from the House"),
    MARKET,
    card("calendar", "Calendar & Viewings", "Scheduled viewings and private appointments"),
    card("signatures", "Signatures", "Contracts and reservation agreements for e-sign"),
    card("messages", "Messages & Email", "Private correspondence with the House"),
  ],
};

/**
 * The test names `overview` as an id that resolves just as an unknown name does. Renaming this
 * card or moving it to another seat means changing the expected list there.
 */
const INVESTOR: HomeSection = {
  cards: [
    card("zqlistings", LISTINGS, "Institutional & residential Qent inventory"),
    card("overview", "Fund Overview", "Paid-up capital, pool share, and preferred return"),
    card("portfolio", "Portfolio & Titles", "Assets held by the fund and their title records"),
    card("waterfall", "Waterfall & Distributions", "Quarterly distributions and accrued yield"),
    card("previews", "Private Previews", "Allocations shown to investors before release"),
    card("requests", "LP Requests", "Commitments, capital calls, and redemptions"),
    card("vault", "Vault & E-Sign", "Fund documents, statements, and agreements to sign"),
    MARKET,
    card("calendar", "Calendar", "Investor calls, closings, and appointments"),
    card("messages", "Messages & Email", "Direct correspondence with the Capital Desk"),
  ],
};

/**
 * `clients` and `my_clients_leads` are different panels: the first is about registrations
 * protected by the House, the second about the broker's own contacts. Only the first has an
 * eyebrow and a description, because it is made by `described`.
 */
const BROKER: HomeSection = {
  cards: [
    BROKER_INTELLIGENCE,
    card("zqlistings", LISTINGS, "Qent residences that you may offer your clients"),
    described(
      "clients",
      "Client Book",
      "BUYERS",
      "Your authorised client briefs, protected buyer registrations & deal activity.",
    ),
    card("my_clients_leads", "My Clients & Leads", "Your private contacts and their next step"),
    card("inventory", "My Inventory", "Uploaded units and chat-enriched draft listings"),
    card("registrations", "Deal Registrations", "Protected client introductions and active deals"),
    card("earnings", "Commissions & Earnings", "Up to 4% commission ledger and settlement status"),
    MARKET,
    card("calendar", "Calendar & Viewings", "Viewings with your clients and appointments"),
    card("messages", "Messages & Email", "Correspondence with the House and your clients"),
  ],
};

/**
 * `inventory` is the same id as on the broker's card, under another title. The role goes to the
 * resolver along with the id, so the same id has to be known to each seat that offers it.
 */
const DEVELOPER: HomeSection = {
  cards: [
    card(
      "devintel",
      "Developer Intelligence",
      "Land HBU residual, 10-module feasibility, RERA 5% escrow & unit matrix",
    ),
    card("zqlistings", "Zorv Qent Market View", "Live market inventory and aggregate benchmarks"),
    card("inventory", "My Inventory & Projects", "Your projects, their units, and availability"),
    card("submissions", "House Submissions", "Stock submitted to the House for underwriting"),
    card("supplyholds", "Hold Requests", "Incoming partner reservation and hold requests"),
    card("mandates", "Developer Mandates", "Sales mandates that the House holds for your projects"),
    MARKET,
    card("calendar", "Calendar", "Launches, site visits, and appointments"),
    card("messages", "Messages & Email", "Correspondence with the House and its partners"),
  ],
};

/**
 * Clients and earnings have ids of their own here, `agentclients` and `agentearnings`, where the
 * broker has `my_clients_leads` and `earnings`. Copying a card between the two seats takes more
 * than its wording: the id must be one that the other role knows. This seat has no corporate
 * section.
 */
const AGENT: HomeSection = {
  cards: [
    BROKER_INTELLIGENCE,
    card("zqlistings", LISTINGS, "Complete Qent residential & off-plan catalog"),
    card("agentclients", "My Clients & Leads", "Clients linked to your seat and assigned leads"),
    card("zqstock", "House Stock", "Matchable Zorv Qent inventory for your clients"),
    card("listings", "My Listings", "Draft and live listings sourced by your seat"),
    card("deals", "My Deals", "Your clients' offers, reservations, and closings"),
    card("agentearnings", "Earnings", "Commission splits and payout status"),
    card("account", "Account & Terms", "Seat standing, RERA card, and commission terms"),
    MARKET,
    card("calendar", "Viewings & Calendar", "Confirmed viewings and slot proposals"),
    card("messages", "Messages & Email", "Correspondence with the House and your clients"),
  ],
};

/**
 * Many ids begin with `house_`, but not all: `compliance`, `network`, `tasks` and `messages` do
 * not, so the prefix can't be used to tell the House's panels. The marketing card gives its
 * description separately from its subtitle; the two differ only in the closing full stop.
 */
const DESK: HomeSection = {
  cards: [
    card("zqlistings", LISTINGS, "Curated member-facing catalog & interest queue"),
    described(
      "house_clients",
      "Client Book",
      "RELATIONSHIPS",
      "Zorv Qent clients and all House Agents' client books, mandates & viewings.",
    ),
    described(
      "house_agents",
      "House Agents",
      "DISTRIBUTION",
      "Agent seats, client link approvals, lead assignments & commission splits.",
    ),
    card("house_book", "The Book", "Master inventory, pricing, and publication control"),
    card("house_submissions", "Submissions", "Partner and agent stock waiting for underwriting"),
    card("house_disposals", "Disposals", "Client property disposals, title deed verification & mandates"),
    card("house_dealdesk", "Deal Desk", "Offers, reservations, and execution gates"),
    card("house_matchdesk", "Match Desk", "Client requirements matched with the Book"),
    described(
      "marketing_centre",
      "Marketing & Automation",
      "GROWTH & DISTRIBUTION",
      "Campaign studio, VIP whispers, buyer matcher, lead nurture & ROI command",
      "Campaign studio, VIP whispers, buyer matcher, lead nurture & ROI command.",
    ),
    card("house_assistant", "The Qent Assistant", "Escalations, one-click approvals, handoffs & dry-run simulator"),
    card("compliance", "Compliance & MLRO", "KYC/AML onboarding, screening, and sign-offs"),
    card("network", "Partner Network", "Brokers, developers, and their standing with the House"),
    card("tasks", "Tasks & SLA", "The Desk's open tasks and their deadlines"),
    card("messages", "Messages & Live Chat", "Conversations with members and partners"),
    card("house_email", "House Email", "The House's shared mailbox"),
    MARKET,
    card("calendar", "House Calendar", "Viewings, appointments, and the Desk's availability"),
  ],
};

/**
 * Eight of these ids are also in `DESK`, with subtitles for the Private Office, so an id alone
 * does not identify a card's text. `HOME_SECTIONS` lists this one object under both
 * `desk_corporate` and `desk-corporate`, and both names give the role "desk". An id unknown to
 * that role would therefore appear twice in the test's result.
 */
const DESK_CORPORATE: HomeSection = {
  cards: [
    card(
      "corporate_workspace",
      "Private Office & Sovereign Desks",
      "Private Office mandates, blueprints, and quotations in one place",
      { prompt: PRIVATE_OFFICE_REQUESTS.marketDesk },
    ),
    card(
      "corporate_investments",
      "Zorv Qent Opportunities",
      "Private Office opportunities and expressions of interest",
    ),
    card("marketing_centre", "Marketing & Automation", "Private Office campaigns and introductions"),
    card("house_assistant", "The Qent Assistant", "Private Office escalations, approvals & handoffs"),
    card("house_contracts", "Contracts & E-Sign", "Private Office engagement letters and signatures"),
    card("house_vault", "House Vault", "Private Office blueprints, proposals, and deliverables"),
    card("tasks", "Tasks & SLA", "Private Office tasks and their deadlines"),
    card("network", "Partner Network", "Private Office delivery partners and introducers"),
    card("compliance", "Compliance & MLRO", "Private Office onboarding, screening, and sign-offs"),
    card("messages", "Messages & Live Chat", "Conversations with Private Office members"),
    card("house_email", "House Email", "The Private Office's correspondence"),
    card("calendar", "House Calendar", "Private Office appointments and milestones"),
  ],
  presets: DESK_PRESETS,
};

/**
 * This and the next four cards go unchanged into the corporate sections of investors, brokers and
 * developers. The client's section takes four of them as they are and a copy of `STRUCTURING`.
 */
const QUOTATIONS = card(
  "corporate_quotes",
  "Existing Projects & Quotations",
  "Active engagements, formal House quotations (CQ-*) & bank settlement",
);
/**
 * The Desk's own card for `corporate_investments` is written out in `DESK_CORPORATE`, so new
 * wording here does not reach it.
 */
const OPPORTUNITIES = card(
  "corporate_investments",
  "Zorv Qent Opportunities",
  "Curated asset-backed mandates, private data rooms & expressions of interest",
);
/**
 * Has no prompt of its own; the client's section adds one on a copy, and the other seats show it
 * without.
 */
const STRUCTURING = card(
  "corporate_services",
  "Family Office, Structuring & Procurement",
  "Multi-jurisdiction Family Office structuring, M&A data rooms & institutional procurement mandates",
);
const SHARED_DOCUMENTS = card(
  "shared_files",
  "Shared Documents",
  "Blueprints, proposals, and deliverables shared with you",
);
/**
 * Its subtitle names the Private Office, which is why it is separate from the `messages` cards
 * outside the corporate mode.
 */
const CORRESPONDENCE = card("messages", "Messages & Email", "Direct correspondence with the Private Office");
/**
 * Kept apart from `sovereignProject` because the client's `project` card has another title but the
 * same line.
 */
const SOVEREIGN_SERVICES = "Veyra Flash, Veyra MD, Tolva Zero-Training Vault & Tolva X venture engineering";

/**
 * Makes the `project` card for investors, brokers and developers, who differ only in the prompt:
 * developers get the venture request, the other two the market desk's.
 */
const sovereignProject = (prompt: string) =>
  card("project", "Sovereign Intelligence & Engineering", SOVEREIGN_SERVICES, { prompt });

/**
 * The `project` card is built directly to carry its own title. Spreading `STRUCTURING` makes a new
 * object, so the family office prompt stays out of the other seats' cards.
 */
const CLIENT_CORPORATE: HomeSection = {
  cards: [
    card("project", "Market, Longevity & Sovereign Engineering", SOVEREIGN_SERVICES, {
      prompt: PRIVATE_OFFICE_REQUESTS.marketDesk,
    }),
    { ...STRUCTURING, prompt: PRIVATE_OFFICE_REQUESTS.familyOffice },
    OPPORTUNITIES,
    QUOTATIONS,
    SHARED_DOCUMENTS,
    card("signatures", "Signatures", "Private Office engagement letters and e-sign requests"),
    CORRESPONDENCE,
    card("account", "Account", "Profile, base currency, and standing"),
  ],
  presets: CLIENT_PRESETS,
};

/**
 * Documents to sign are under `vault` here, as in the investor's ordinary section, while clients
 * have `signatures` in both modes.
 */
const INVESTOR_CORPORATE: HomeSection = {
  cards: [
    sovereignProject(PRIVATE_OFFICE_REQUESTS.marketDesk),
    OPPORTUNITIES,
    STRUCTURING,
    QUOTATIONS,
    SHARED_DOCUMENTS,
    card("vault", "Vault & E-Sign", "Private Office documents and agreements to sign"),
    CORRESPONDENCE,
  ],
  presets: INVESTOR_PRESETS,
};

/**
 * `corpreferrals` is also the panel that the referral rule in `deskPanels.ts` opens, so a change
 * of this id has to be made there too.
 */
const BROKER_CORPORATE: HomeSection = {
  cards: [
    sovereignProject(PRIVATE_OFFICE_REQUESTS.marketDesk),
    STRUCTURING,
    OPPORTUNITIES,
    card("corpreferrals", "Private Office Introductions", "Client introductions, fee basis & introduction agreements"),
    QUOTATIONS,
    SHARED_DOCUMENTS,
    CORRESPONDENCE,
  ],
  presets: BROKER_PRESETS,
};

/**
 * Shares the `corpreferrals` id with the broker's section but words it as referrals, so the card
 * is written out in each instead of being a shared constant.
 */
const DEVELOPER_CORPORATE: HomeSection = {
  cards: [
    sovereignProject(PRIVATE_OFFICE_REQUESTS.venture),
    STRUCTURING,
    OPPORTUNITIES,
    card("corpreferrals", "Private Office Referrals", "Partner introductions, fee basis & referral agreements"),
    QUOTATIONS,
    SHARED_DOCUMENTS,
    CORRESPONDENCE,
  ],
  presets: DEVELOPER_PRESETS,
};

/** The panels that each seat offers, in both house modes. */
export const HOME_SECTIONS: Readonly<Record<string, HomeSection>> = {
  client: CLIENT,
  investor: INVESTOR,
  broker: BROKER,
  developer: DEVELOPER,
  agent: AGENT,
  desk: DESK,
  desk_corporate: DESK_CORPORATE,
  "desk-corporate": DESK_CORPORATE,
  client_corporate: CLIENT_CORPORATE,
  investor_corporate: INVESTOR_CORPORATE,
  broker_corporate: BROKER_CORPORATE,
  developer_corporate: DEVELOPER_CORPORATE,
};
