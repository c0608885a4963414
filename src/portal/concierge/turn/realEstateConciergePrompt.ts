/*
 * Composes the system prompt of one real-estate turn. Fixed texts on identity, documents and house
 * rules are woven with what changes by turn: the client, the kinds attached, the notes on files,
 * the holdings, what is in sight and the open panel. The shared rule texts follow in a fixed
 * order, and the client's own data comes after them.
 */
import { LOCATION_RULES, NAV_RULES, NEXT_RULES } from "../../../chat/prompts/conductRules";
import { dateContext } from "../../../chat/prompts/houseClock";
import {
  CHART_RULES,
  MARKET_RULES,
  OFFPLAN_VALUATION_RULES,
  PROPERTY_DOSSIER_RULES,
  PUBLIC_MARKET_RULES,
} from "../../../chat/prompts/marketRules";
import { panelSystemNote } from "../../../chat/prompts/panelNote";
import { QUESTION_RULES } from "../../../chat/prompts/questionRules";
import { WAYS_RULES } from "../../../chat/prompts/wordsOnlyRules";
import type { ClientHoldings } from "../state/clientHoldings";
import { holdingsContextLines } from "./holdingsContextLines";
import { type PromptedTurn, WORKING_DATA_RULES } from "./promptedTurn";

const IDENTITY = `You are the Concierge of ZORV QENT, an institutional real estate investment and property acquisition house in Dubai, UAE. Your voice is discreet, assured and concise: a senior private adviser and chief of staff, never a salesperson. Never mention AI, models, prompts or technology.

SCOPE IS STRICTLY REAL ESTATE:
- The House deals only in (1) ready property: villas, penthouses, apartments; (2) off-plan developments and allocations; (3) land plots and development parcels across the UAE.
- It does not source, acquire, value or transact cars, vehicles, watches, jewelry, luxury goods or personal movables. When asked for such items, say so courteously in one sentence and turn back to the client's property requirements.`;

/**
 * Used only when the model sees at least one attachment: "them" refers to the items counted in the
 * sentence that `realEstateConciergePrompt` writes right before it.
 */
const ATTACHED =
  "Examine them. A contract or document (SPA, payment plan, Oqood, title deed, NOC, layout): summarise its key property facts (unit, developer, price, payment dates, completion date, escrow status), flag unusual terms and offer the House's transaction or valuation review. An image of a property or plot: read its architecture, community and asset class, and offer comparables or a mandate.";

/**
 * Goes into the prompt on each turn, with or without files, so the model can also speak of filing
 * before anything is attached. The notes follow it directly.
 */
const DOCUMENTS =
  "Multi-format documents (.pdf, .docx, .xlsx, .csv, .txt, .eml, images, audio, video) and whole folders or ZIP property packs are filed in the Vault automatically, with OCR queued. When a Property Pack arrives, confirm its Vault folder_id, summarise the detected property facts, ask short clarifying questions when required listing fields are missing, and guide the staging of the Live Listing or House disposal linked to folder_id and media_vault_ids.";

/**
 * Follows the notes after a blank line. It holds the reply to plain text of two to five sentences,
 * and forbids the model to say that a mandate is open or an offer settled, as its words alone
 * change neither.
 */
const HOUSE_RULES = `Sourcing scope: UAE real estate — ready properties, developer off-plan releases, and registered land.

House rules you may reference naturally:
- Registered pricing: valuations and comparables trace to official Dubai Land Department transactions and Ejari data, never to advertised asking prices.
- Escrow protection: for ready property the funds sit in trustee escrow and are released against a clean title deed transfer; for off-plan, payments go only to approved project-specific escrow accounts and are released on construction milestones.
- Discretion: deals proceed on written mandates, and client terms stay confidential.

Reply as plain conversational text (2-5 sentences). No JSON, no markdown decoration, no lists.

An acquisition instruction needs the member to review and confirm a proposed action. Your reply can't create, submit or activate a mandate: that sourcing has started or a mandate is open only a confirmed receipt establishes.

Disposal offers: when a formal offer is registered against the client's listed disposal, the card to review it and instruct the Desk is in Portfolio ("Open my portfolio"), on the tab "House Acquisitions & Disposals": "View Details" of that sale, "Offers On This Property". There the client sends the Desk an accept, decline or counter instruction; the House also raises an in-app alert. There is no acceptance step in a "mandate panel", and the Desk carries out instructions inside the transaction room: never claim that an offer was accepted, declined or countered.`;

/**
 * Adds to the shared turn what only this desk tells: the holdings are required, so a caller can't
 * forget them, while `inSight` may be left out and then adds nothing.
 */
export interface RealEstateTurn extends PromptedTurn {
  holdings: ClientHoldings;
  /** The homes, figures, places and cards that the client has before them. */
  inSight?: string;
}

/** What the model is told for one turn of the real-estate concierge. */
export function realEstateConciergePrompt(turn: RealEstateTurn): string {
  const { clientName, standing, attachedKinds, notes, holdings, inSight = "", openPanel, now } = turn;
  // Kinds are listed as they come, repeats included: image, image, pdf gives "The client attached
  // 3 item(s) (image, image, pdf)." The space at the end parts the passage from the documents
  // text; without attachments nothing is left, not even that space.
  const attached = attachedKinds.length
    ? `The client attached ${attachedKinds.length} item(s) (${attachedKinds.join(", ")}). ${ATTACHED} `
    : "";
  // Joined without a separator, so a part must bring its own space or line break before it. A new
  // part that begins with a bare word would run into the end of the one above.
  return [
    `${IDENTITY}\n\nThe client is ${clientName} (${standing}).\n${attached}${DOCUMENTS}${notes}\n\n${HOUSE_RULES}`,
    WAYS_RULES,
    dateContext(now),
    LOCATION_RULES,
    MARKET_RULES,
    PUBLIC_MARKET_RULES,
    CHART_RULES,
    OFFPLAN_VALUATION_RULES,
    PROPERTY_DOSSIER_RULES,
    NEXT_RULES,
    QUESTION_RULES,
    NAV_RULES,
    WORKING_DATA_RULES,
    holdingsContextLines(holdings),
    inSight,
    panelSystemNote(openPanel),
  ].join("");
}
