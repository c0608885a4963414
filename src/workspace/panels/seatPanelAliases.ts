/** What people, notifications and links call a panel, and the panel's key. */
export type PanelAliases = Readonly<Record<string, string>>;

/**
 * Splits at any run of whitespace, so a list of names may wrap over several lines of a template
 * literal. The filter drops the empty strings that come from whitespace at either end, and the one
 * that splitting the default "" of namesOf gives; without it "" would become a name.
 */
const words = (text: string) => text.split(/\s+/).filter(Boolean);

/** Each panel's key with its other names, then the panels without any; the key is a name too. */
function namesOf(panels: Record<string, string>, others = ""): PanelAliases {
  // Turns the lists round, from a key with its names to one entry for each name: { email: "mail" }
  // gives email → email and mail → email. Object.fromEntries lets the last entry win, so a name
  // written under two panels silently leads to the later one, and one repeated in `others` leads
  // to itself. Names are matched exactly, case included, so they have to be written in lower case
  // for panelOfCommand, which lowers the key before it looks it up.
  return Object.fromEntries([
    ...Object.entries(panels).flatMap(([key, names]) => [key, ...words(names)].map((name) => [name, key])),
    ...words(others).map((key) => [key, key]),
  ]);
}

/**
 * Besides naming panels, this table decides in panelOfCommand which commands are resolved like
 * requests: those whose name leads to "messages", "email" or "doc-search". "Inbox" is lowered to
 * "inbox", leads to "messages" and is resolved, whereas "portfolio" leads to itself and the
 * command comes back unchanged. Renaming one of those three values here therefore means changing
 * NAMED_IN_FILTERS as well. The spread comes last, so a "documents" or "vault" added to the lists
 * below would override the two entries above it.
 */
export const CLIENT_PANEL_ALIASES: PanelAliases = {
  // Not a panel of its own, so its key isn't a name.
  documents: "doc-search",
  vault: "doc-search",
  ...namesOf(
    {
      re_intelligence: `reintel re_intel real_estate_intelligence real_estate_management property_management tenancy
        cashflows investment_lab`,
      portfolio: "sell disposals offplan offplan_valuation assets",
      deals: `deal-room rooms deal_rooms dealdesk deal_desk deallanes deal_lanes reservations holds supplyholds
        settlement`,
      zqlistings: `discover opportunities previews zorv_listings listings listing_interests inventory book campaigns
        distribution`,
      purchase_mandate: "purchase_asset acquire_asset",
      disposal_mandate: "sell_asset dispose_asset",
      requirements: "matches matchdesk match_desk",
      mandates: "submissions intake intakes",
      corporate_services: "corporate corporate_workspace corpreferrals agentcorporate",
      signatures: "esign contracts permits compliance",
      messages: "messaging inbox chat",
      notices: `desk attention notifications qent_assistant assistant buyers registrations earnings commissions
        invoices finance costs principal capital lp lpdesk lp_desk agents agent membership customers clients research
        network tasks`,
      email: "mail",
      briefing: "home overview",
      shared_meetings: "meetings",
      calendar: "viewings",
      account: "governance settings",
    },
    `market_intel invitations corporate_quotes corporate_investments disposal_form requirement_form project notes
      legal shared_files shared_mailbox shared_chat_files`,
  ),
};

/**
 * The same word may mean another panel from seat to seat, so a name can't be copied between tables
 * unchecked: "deals" is a key of the client's table but a name of "rooms" here, and "home" leads
 * to "overview" instead of "briefing". "deal-room" is spelt with its hyphen because the second
 * lookup, with underscores, would search for "deal_room", which isn't listed.
 */
export const INVESTOR_PANEL_ALIASES = namesOf(
  {
    rooms: `deal-room deals deal_rooms dealdesk deal_desk deallanes deal_lanes reservations holds supplyholds
      settlement`,
    vault: "documents",
    previews: "opportunities discover invitations campaigns distribution requirements matches matchdesk match_desk",
    portfolio: `capital principal sell disposals offplan offplan_valuation assets earnings commissions invoices
      finance costs`,
    tickets: `lp lpdesk lp_desk desk notices attention notifications qent_assistant assistant buyers registrations
      intake intakes submissions mandates agents agent membership customers clients research network tasks`,
    messages: "messaging inbox chat",
    email: "mail",
    corporate_services: "corporate corporate_workspace corpreferrals agentcorporate",
    signatures: "esign contracts permits compliance",
    zqlistings: "zorv_listings listings listing_interests inventory book",
    overview: "home briefing",
    governance: "account settings",
    shared_meetings: "meetings",
    calendar: "viewings",
  },
  `market_intel waterfall requests redemption corporate_quotes corporate_investments project notes legal shared_files
    shared_mailbox shared_chat_files`,
);

/** The broker's panels, and most of the developer's. */
export const PARTNER_PANEL_ALIASES = namesOf(
  {
    deallanes: "deals rooms deal-room deal_rooms deal_lanes dealdesk deal_desk invitations",
    registrations: "buyers",
    holds: "reservations supplyholds",
    signatures: "permits compliance esign contracts",
    earnings: "commissions invoices finance costs",
    opportunities: "campaigns distribution discover previews",
    inventory: "offplan_valuation offplan disposals sell assets book projects",
    zqlistings: "listing_interests listings zorv_listings",
    submissions: "intake intakes house_submissions",
    demand: "requirements matches matchdesk match_desk",
    brokerintel: "broker_intel broker_intelligence",
    clients: "customers",
    my_clients_leads: "clients_leads leads",
    corporate_services: "corporate corporate_workspace corporate_quotes",
    corpreferrals: "agentcorporate",
    docs: "documents vault",
    attention: `desk notices notifications qent_assistant assistant principal capital lp lpdesk lp_desk agents agent
      membership network tasks`,
    search: "research",
    messages: "messaging inbox chat",
    email: "mail",
    calendar: "viewings",
    shared_meetings: "meetings",
    dash: "home overview briefing",
    org: "account governance settings",
  },
  `settlement inventory_upload stock mandates market_intel partner_clients corporate_investments views onboarding
    project notes legal shared_files shared_mailbox shared_chat_files`,
);

/**
 * The developer's own names are spread last and replace the partner's: "buyers" led to
 * "registrations" and now leads to "supplyholds", as does "registrations" itself. What isn't
 * repeated keeps the partner's panel, so "mail" still opens "email". A name added to the partner's
 * table reaches developers too; one added there under "registrations", "holds" or "earnings" would
 * lead them to the partner's key unless it is listed here as well.
 */
export const DEVELOPER_PANEL_ALIASES: PanelAliases = {
  ...PARTNER_PANEL_ALIASES,
  ...namesOf({
    devintel: "brokerintel broker_intel broker_intelligence dev_intel developer_intel developer_intelligence",
    supplyholds: "buyers registrations reservations holds",
    distribution: "campaigns opportunities discover previews",
    settlement: "earnings commissions invoices finance costs",
    demand: "clients customers partner_clients",
    projects: "home dash overview briefing",
    inventory: "stock",
    reports: "research",
  }),
};

/**
 * Here "listings" is a panel of its own, and only "zorv_listings" and the key itself lead to
 * "zqlistings", whereas the other tables send "listings" there. Signing and permits have no key of
 * their own either: "signatures", "contracts" and "compliance" all lead to "account".
 */
export const AGENT_PANEL_ALIASES = namesOf(
  {
    deals: `rooms deal-room deal_rooms deallanes deal_lanes dealdesk deal_desk invitations reservations holds
      supplyholds settlement`,
    agentclients: "buyers registrations clients customers requirements matches matchdesk match_desk demand",
    agentearnings: "earnings commissions invoices finance costs",
    listings: `listing_interests campaigns distribution opportunities discover previews offplan_valuation offplan
      disposals sell intake intakes submissions house_submissions agent_listings mandates`,
    zqlistings: "zorv_listings",
    zqstock: "inventory assets book stock",
    brokerintel: "broker_intel broker_intelligence",
    docs: "documents vault",
    account: "permits compliance esign contracts signatures governance settings org onboarding agents agent membership",
    messages: "messaging inbox chat desk notices notifications principal capital lp lpdesk lp_desk",
    email: "mail",
    agentcorporate: `corporate corporate_services corporate_quotes corporate_investments corporate_workspace
      corpreferrals`,
    agenthub: "attention qent_assistant assistant home dash overview briefing network tasks research",
    calendar: "viewings",
    shared_meetings: "meetings",
  },
  "market_intel project notes legal shared_files shared_mailbox shared_chat_files",
);

/**
 * Many keys carry a prefix, and since namesOf makes each key a name too, both "holds" and
 * "house_holds" find "house_holds". Words that other seats fold into a shared panel can have their
 * own here: "capital" leads to "house_capital", but to "notices" for a client and to "portfolio"
 * for an investor. Names without an entry, such as "home" or "portfolio", give no key from this
 * table.
 */
export const HOUSE_PANEL_ALIASES = namesOf(
  {
    house_assistant: "qent_assistant assistant",
    marketing_centre: "marketing house_marketing admin_marketing",
    house_matchdesk: "requirements matchdesk match_desk matches",
    house_dealdesk: "invitations deals rooms deal-room deal_rooms dealdesk deal_desk deallanes deal_lanes",
    house_registrations: "buyers registrations",
    house_holds: "reservations holds supplyholds",
    compliance: "permits",
    house_finance: "earnings commissions invoices finance",
    admin_costs: "costs",
    house_distribution: "campaigns distribution opportunities discover",
    house_disposals: "offplan_valuation offplan disposals sell",
    zqlistings: "listing_interests listings zorv_listings house_zorv_listings",
    house_capital: "principal capital",
    house_lpdesk: "lp lpdesk lp_desk",
    house_intakes: "intake intakes",
    house_submissions: "submissions agent_listings",
    house_mandates: "mandates",
    house_book: "inventory assets book",
    house_partner_inventory: "partner_inventory",
    house_settlement: "settlement",
    corporate_workspace: "corporate corporate_services corporate_quotes corpreferrals agentcorporate",
    house_vault: "documents vault",
    house_contracts: "signatures esign contracts",
    house_agents: "agents agent",
    admin_membership: "membership",
    house_attention: "desk attention notices",
    house_notifications: "notifications",
    calendar: "viewings",
    shared_meetings: "meetings",
    messages: "messaging inbox chat",
    house_email: "email mail",
    house_clients: "customers clients",
    house_research: "research",
    house_settings: "settings",
  },
  "house_inventory house_assets corporate_investments network tasks legal notes",
);

/** Only the table's own entries count: a panel may not be found under "constructor". */
export function lookupOwnString(aliases: PanelAliases, name: string): string | undefined {
  // PanelAliases promises a string for whatever name is asked, even one that isn't there;
  // `unknown` makes the check below necessary before the value can be returned.
  const key: unknown = Object.hasOwn(aliases, name) ? aliases[name] : undefined;
  // A miss has to be undefined, because resolveWorkspacePanel chains its lookups with `??`.
  // "match-desk" misses as it stands, is tried again as "match_desk" and is found; if that misses
  // too, the seat's `otherwise` is used.
  return typeof key === "string" ? key : undefined;
}
