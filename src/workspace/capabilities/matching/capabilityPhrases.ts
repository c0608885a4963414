/*
 * Builds the table that links what a member calls a workflow to the capability ids behind that
 * name. A short list of names goes through `row`, which expands it into one pattern anchored at
 * both ends, with room for an opening word, a place such as "in the panel" and a search tail
 * caught as `query`. The matcher takes the first row that fits, so where two rows overlap the
 * earlier one decides. The registers add thirteen rows whose ids are spelled from their names. The
 * example prompts play no part in matching.
 */
import { phrases } from "../../../chat/intents/wholeWords";
import { LISTINGS_CAPABILITY_IDS } from "./capabilitySeats";

/** What a member calls a workflow when asking to see it. */
export interface CapabilityPhrase {
  /** The workflows of that name, the preferred one first. */
  ids: readonly string[];
  /** Fits what stands after "show my"; its group `query` is what the member looks for there. */
  pattern: RegExp;
  /** An example for the member. */
  prompt: string;
}

/** Where it should be shown, which is where it is shown anyway. */
export const IN_PANEL = phrases`( ((in the )?(panel|list|table)|as a table))?`;
/**
 * Optional, so a bare name fits and leaves `query` undefined, while "mandates for Marina" gives
 * "Marina". The matcher's `wantsWords` relies on that difference: a question that names a panel
 * with a query is still answered in words. The group stands once in every pattern, so no name in a
 * row may bring another group called `query`, which would be a syntax error. A row that must not
 * be searched with "for" shuts that tail out itself with `(?! for)`, as the calendar row does:
 * "calendar for next week" does not fit it.
 */
const LOOKED_FOR = phrases`( (for|about|named|matching) (?<query>.+))?`;

/** `names` are separated by ";", and words in square brackets may be missing. "My mandate" is found among the mandates. */
function row(ids: string, names: string, prompt: string): CapabilityPhrase {
  // The order of the steps matters. Brackets followed by a space go first, then those with a space
  // before them, so the space is optional along with the word: "[recent] actions" becomes
  // `(?:(?:recent) )?actions`. A character class as in `calend[ae]r` touches letters on both sides
  // and is left alone. Then the last "s" of a name may be missing, but only if the text opens with
  // "my" or "our" and ends right there: "my mandate" fits, "mandate" and "my mandate for Marina"
  // do not. That step looks for "; ", so the separators become bars last.
  const written = names
    .replaceAll(/\[(.+?)\] /g, "(?:(?:$1) )?")
    .replaceAll(/ \[(.+?)\]/g, "(?: (?:$1))?")
    .replaceAll(/s(?=; |$)/g, "(?:s|(?<=^(?:my|our) .*)$)")
    .replaceAll("; ", "|");
  // The group around the names keeps the anchors, the opening words and the tails in force for all
  // alternatives; without it `^` would bind only the first name and `$` only the last. One opening
  // word of each kind may stand, in this order: "the latest documents" fits, "latest the
  // documents" does not. Because the pattern must reach the end of the text, "settlement cases"
  // passes by the earlier "settlement" row and finds its own. A place is read before a search, so
  // "notes in the panel about rent" yields the query "rent".
  const source = phrases`^((all|any|my|our|the) )?((latest|new) )?(${written})${IN_PANEL}${LOOKED_FOR}$`;
  // Ids are split at single spaces, so a space inside an id would break it in two. That is why a
  // register's name swaps its spaces for underscores: "credit notes" becomes
  // `house.credit_notes.open`. The `i` flag lets "My mandate" pass the lookbehind for "my" as
  // well. There is no `g` flag, hence no `lastIndex` carried from one message to the next, and the
  // shared pattern can be run repeatedly. A name that makes an invalid pattern throws while the
  // table is built at import, not when a message arrives.
  return { ids: ids.split(" "), pattern: new RegExp(source, "i"), prompt };
}

/** The House's registers, each of which is a panel of the same name. */
const REGISTERS = [
  "invoices",
  "credit notes",
  "payments",
  "statements",
  "incentives",
  "cancellations",
  "recoveries",
  "disputes",
  "performance",
  "scorecards",
  "finance reviews",
  "tax profiles",
  "agent invoices",
];

/** The first that fits decides. */
export const CAPABILITY_PHRASES: readonly CapabilityPhrase[] = [
  row("shared.files.open", "shared files; shared documents; files shared with me", "Show shared files"),
  row("shared.meetings.open", "meetings; video calls", "Show meetings"),
  row("shared.mailbox.open", "mailbox [settings]; connected mailbox", "Open mailbox settings"),
  row("shared.chat_files.open", "chat exports; conversation exports; save conversation", "Open chat exports"),
  row("chat.operations.open", "[recent] actions; operations", "Show my actions"),
  row("documents.search", "document; documents; file; files", "Show my documents"),
  row(
    "partner.vault.open agent.vault.open house.vault.open capital.vault.open client.vault.open documents.search",
    "vault",
    "Open my vault",
  ),
  row("notes.open", "notes", "Show my notes"),
  row("messages.open", "messages; inbox", "Show my messages"),
  // "My calendar for next week" is for the House to tell.
  row("calendar.open", "(?:calend[ae]r|schedule|appointments?|viewings?)(?! for)", "Show my calendar"),
  row("legal.open", "legal [workroom]", "Open legal"),
  row(
    "agent.clients.open broker.clients.open house.clients.open",
    "client book; client list; client brief; client briefs; clients; customers; invite a client; invite client; how do i invite a client",
    "Show my clients",
  ),
  row(
    "broker.clients_leads.open",
    "my clients & leads; my clients and leads; clients and leads; clients & leads; my leads",
    "Show my clients and leads",
  ),
  row("house.book.open", "book; the book; house book; positions", "Open book"),
  row(
    "partner.inventory.open agent.listings.open house.book.open client.zorv_listings.open capital.zorv_listings.open",
    "inventory; stock; listings",
    "Show my inventory",
  ),
  row("house.inventory.open", "partner inventory; partner stock; external partner inventory", "Open partner inventory"),
  row("broker.stock.open", "legacy stock; forwarded stock", "Show my legacy stock"),
  row("agent.earnings.open broker.earnings.open", "earnings; commissions", "Show my earnings"),
  row("house.tasks.open", "tasks", "Show my tasks"),
  row("house.network.open", "network", "Open network"),
  row("house.compliance.open", "compliance", "Open compliance"),
  row("capital.requests.open", "requests", "Show my requests"),
  row("capital.tickets.open house.lpdesk.open", "tickets; house desk; lp desk", "Show my tickets"),
  row("capital.portfolio.open client.portfolio.open house.assets.open", "portfolio; assets", "Show my portfolio"),
  row("client.portfolio.open", "(?:my|our) (?:homes|flats|apartments|villas|properties)(?! for)", "Show my portfolio"),
  row("client.mandates.open partner.mandates.open house.mandates.open", "mandates", "Show my mandates"),
  row("client.requirements.open capital.requirements.open", "requirements", "Show my requirements"),
  row("partner.demand.open", "demand [signals]", "Show demand signals"),
  row("partner.submissions.open house.submissions.open", "[house] submissions", "Show House submissions"),
  row("broker.overview.open capital.overview.open", "overview; dashboard", "Open overview"),
  row("broker.opportunities.open capital.previews.open", "[zorv] opportunities; previews", "Show opportunities"),
  row("broker.registrations.open house.registrations.open", "registrations", "Show registrations"),
  row(
    "broker.holds.open house.holds.open",
    "holds; holds and reservations; holds & reservations; reservations",
    "Show holds",
  ),
  row("developer.hold_requests.open", "[supply] hold requests", "Show hold requests"),
  row("partner.deal_lanes.open", "deal lanes", "Show deal lanes"),
  row("partner.settlement.open house.settlement.open", "settlement", "Open settlement"),
  row("house.finance.open", "finance", "Open finance"),
  row(
    "partner.attention.open house.attention.open client.notices.open",
    "attention; notices; notices and deadlines; notices & deadlines; deadlines",
    "Show notices and deadlines",
  ),
  row("partner.search.open house.search.open", "search", "Open search"),
  row("partner.saved_views.open house.saved_views.open", "saved views", "Show saved views"),
  row("partner.organisation.open", "organisation; organization", "Open organisation"),
  row("partner.onboarding.open", "onboarding", "Open onboarding"),
  row(
    "partner.signatures.open capital.signatures.open client.signatures.open",
    "signatures; signing requests",
    "Show signatures",
  ),
  row("developer.projects.open", "projects", "Show projects"),
  row(
    "developer.distribution.open house.distribution.open",
    "distribution [performance]; campaigns",
    "Open distribution",
  ),
  row("developer.reports.open house.market_reports.open", "market reports; reports", "Show market reports"),
  row(
    LISTINGS_CAPABILITY_IDS.join(" "),
    "zorv qent listings; house listings; qent listings; zorv listings; curated listings; curated inventory; available listings; available properties; broker listings; developer listings; [available] [zorv] house inventory; [available] [zorv] qent inventory; property inventory; property listings; property options; available inventory; residences",
    "Show me the Qent inventory",
  ),
  row(
    "agent.stock.open partner.zorv_listings.open client.zorv_listings.open capital.zorv_listings.open house.book.open",
    "zorv qent stock; house stock; qent stock; available stock; campaign stock",
    "Show Zorv Qent stock",
  ),
  row("agent.deals.open client.deals.open house.dealdesk.open", "deals; deal rooms", "Show deals"),
  row(
    "agent.account.open client.account.open house.settings.open",
    "account; settings; agent terms; terms of engagement; my terms",
    "Open my account",
  ),
  row("client.preferences.form house.settings.open", "preferences", "Open preferences"),
  row(
    "capital.requirement.form client.requirement.form",
    "new [investment] requirement [form]",
    "Open new requirement form",
  ),
  row("corporate.services.open", "corporate; corporate services; corporate workspace", "Open corporate services"),
  row("corporate.investments.open", "corporate investments", "Open corporate investments"),
  row("partner.corporate_referrals.open", "corporate referrals", "Show corporate referrals"),
  row("capital.waterfall.open", "waterfall; distributions", "Open waterfall"),
  row("capital.redemption.form", "redemption; redemption form; redemption request", "Open redemption"),
  row("capital.governance.open", "governance", "Open governance"),
  row("client.briefing.open", "briefing", "Open briefing"),
  row("client.invitations.open", "invitations", "Show invitations"),
  row(
    "client.disposal.form house.disposals.open",
    "disposal; disposal form; disposal mandate; disposals",
    "Open disposal form",
  ),
  row("client.purchase_mandate.open", "purchase an asset; purchase mandate workspace", "Open purchase an asset"),
  row(
    "client.disposal_mandate.open",
    "sell or dispose of an asset; sell / dispose of an asset; disposal mandate workspace",
    "Open sell or dispose of an asset",
  ),
  row("house.matchdesk.open", "match desk; matches", "Open match desk"),
  row("house.settlement.open", "settlement cases", "Open settlement cases"),
  row("house.dealdesk.open", "deal desk", "Open deal desk"),
  row("house.intakes.open", "intakes", "Show intakes"),
  row("house.agents.open", "agents; agent seats; zorv qent agents; house agents", "Show agents"),
  row("house.contracts.open client.signatures.open agent.account.open", "(?!.+ for )contracts", "Show contracts"),
  row("house.capital.open", "capital; investors", "Open capital"),
  row("house.email.open messages.open", "emails?; mails?", "Open email"),
  row("house.notifications.open client.notices.open", "notifications", "Show notifications"),
  row("house.jobs.open", "[background] jobs", "Show jobs"),
  row("house.research.open", "research", "Open research"),
  row("admin.membership.open", "membership [applications]", "Open membership"),
  row("admin.costs.open", "[house] costs", "Show costs"),
  ...REGISTERS.map((name) => row(`house.${name.replaceAll(" ", "_")}.open`, name, `Show ${name}`)),
  row(
    "house.assistant.open",
    "[the] qent assistant [console|simulator]; house assistant [console|simulator]; assistant console; assistant simulator",
    "Open the Qent Assistant",
  ),
  row("partner.inventory.upload", "[property|inventory] upload [form|dialog|section]", "Open property upload"),
];

/** Examples for the operations that no phrase names. */
export const CONFIRM_CAPABILITY_PROMPTS = new Map([
  ["lp.request.create", "Create a property request"],
  ["lp.ticket.create", "Raise a support ticket"],
  ["client.mandate.create", "Create a property mandate"],
  ["dev.inventory.submit_pack", "Submit a project & inventory pack to the House"],
  ["agent.inventory.submit_pack", "Submit a listing & inventory pack to the House"],
  ["agent.listing.submit", "Submit a listing to the House"],
]);
