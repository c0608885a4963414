/*
 * Turns what is known of a client's holdings into plain lines for the model. The exported function
 * at the end joins an off-plan line, a line of signed acquisitions and disposals, a line of
 * unsigned purchases where there are some, and a fixed paragraph on where the rest is found. A
 * list comes either as data or as the word "loading" or "unreadable", and such a word is told as a
 * gap, not as an empty list.
 */
import type { OffplanContract } from "../../../mandates/records/offplanHoldings";
import { ROOM_STATUS_LABELS, TERMINAL_ROOM_STATUSES } from "../../../mandates/rooms/roomStatuses";
import { deviceFigure } from "../../../ui/formats/moneyText";
import type { ClientHoldings, HeldDisposal, HeldRoom } from "../state/clientHoldings";

/**
 * Limits each list by itself: twelve signed acquisitions and twelve disposals may stand together,
 * so the holdings line can name 24 homes.
 */
const MOST_ENTRIES = 12;

/**
 * A signed room belongs to holdingsLine, so no room stands in both lines.
 */
const isUnderWay = (status: string) => status !== "signed" && !TERMINAL_ROOM_STATUSES.has(status);

const LOADING = "loading — say so if asked";
const UNREADABLE = "could not be read right now — say so if asked";

/**
 * The first reason that applies wins. With a progress of "40", no stage-adjusted figure and a
 * current valuation of 2,000,000, the text says that the snapshot is pending; without a
 * ready-equivalent or current figure it asks for the comps, and without progress neither is looked
 * at.
 */
function valuationText(contract: OffplanContract, progress: string): string {
  const { stage_adjusted_valuation_aed, ready_equivalent_value_aed, current_valuation_aed } = contract;
  if (stage_adjusted_valuation_aed !== undefined) return `AED ${deviceFigure(stage_adjusted_valuation_aed)}`;
  if (!progress) return "unavailable (requires verified construction progress)";
  return (ready_equivalent_value_aed ?? current_valuation_aed) === undefined
    ? "unavailable (requires current-quarter registered DLD comps)"
    : "unavailable (pending valuation snapshot refresh at current progress)";
}

type Milestone = NonNullable<OffplanContract["next_milestone"]>;

const paymentText = ({ status, amount_aed, due_date }: Milestone): string =>
  [status || "upcoming", amount_aed && `AED ${deviceFigure(amount_aed)}`, due_date && `due ${due_date}`]
    .filter(Boolean)
    .join(", ");

function contractText(contract: OffplanContract): string {
  const { project_name, community, emirate, unit_type, unit_number, size_sqft, purchase_price_aed } = contract;
  const { stage_adjusted_valuation_aed, current_valuation_aed, escrow_bank, escrow_account } = contract;
  // `||` rather than `??`, so that an empty first figure gives way to the second; when both are
  // empty, the text says "unverified".
  const progress = contract.construction_progress_pct || contract.verified_progress_pct;
  const milestone = contract.next_milestone;
  const escrow = [escrow_bank, escrow_account].filter(Boolean).join(" ");
  // Told only where the stage-adjusted figure is missing, and labelled so that the model doesn't
  // take the one for the other.
  const isUnadjusted = stage_adjusted_valuation_aed === undefined && current_valuation_aed !== undefined;
  const facts = [
    `unit ${unit_number || "—"}`,
    `SPA AED ${deviceFigure(purchase_price_aed)}`,
    `verified progress ${!progress ? "unverified" : `${progress}%`}`,
    `stage-adjusted valuation ${valuationText(contract, progress)}`,
    isUnadjusted && `unadjusted comps valuation AED ${deviceFigure(current_valuation_aed)}`,
    escrow && `escrow ${escrow}`,
    milestone?.milestone_name && `next instalment to pay: ${milestone.milestone_name} (${paymentText(milestone)})`,
  ];
  const size = size_sqft ? `, ${size_sqft} sqft` : "";
  const place = `${community || emirate || "Dubai"}, ${unit_type || "unit"}${size}`;
  return `${project_name || "Unnamed project"} [${place}] (${facts.filter(Boolean).join(", ")})`;
}

function offplanLine(offplan: ClientHoldings["offplan"]): string {
  if (offplan === "loading") return `Client off-plan portfolio: ${LOADING}.`;
  if (offplan === "unreadable") return `Client off-plan portfolio: ${UNREADABLE}.`;
  const { contracts, totals } = offplan;
  // The count in the totals wins over the length of the list: with a count of 30 and 20 contracts
  // at hand, the line says "showing 12 of 30 total contracts (truncated)".
  const total = totals.contract_count ?? contracts.length;
  if (contracts.length === 0) {
    return "Client off-plan portfolio (0 total contracts): none recorded on the client off-plan ledger.";
  }
  const shown = contracts.slice(0, MOST_ENTRIES);
  const count =
    total > shown.length
      ? `showing ${shown.length} of ${total} total contracts (truncated)`
      : `${total} total contracts`;
  return `Client off-plan portfolio (${count}): ${shown.map(contractText).join("; ")}.`;
}

const acquisitionText = ({ id, project, community }: HeldRoom) =>
  `${project ?? id} [area: ${community ?? "Dubai"}, signed acquisition (terms signed — not settled title)]`;

function disposalText({ id, building, unit_no, community, beds, size_sqft, status }: HeldDisposal): string {
  const size = size_sqft ? `, ${size_sqft} sqft` : "";
  const attributes = `${beds ? `${beds}BR` : "property"}${size}, ${`disposal ${status}`.trim()}`;
  // The unit number shows only where no building is named, and the id only where the unit number
  // is empty, too.
  return `${building ?? `unit ${unit_no || id}`} [area: ${community ?? "Dubai"}, ${attributes}]`;
}

/** Why one of the lists is missing; nothing when it isn't. */
function missing(name: string, held: ClientHoldings["rooms" | "disposals"]): string[] {
  if (held === "loading") return [`${name} ${LOADING}`];
  return held === "unreadable" ? [`${name} ${UNREADABLE}`] : [];
}

function holdingsLine({ rooms, disposals }: ClientHoldings): string {
  // An unread list counts as empty here; the notes below tell that it is unread, so that the model
  // doesn't hear of zero holdings.
  const signed = typeof rooms === "string" ? [] : rooms.filter(({ status }) => status === "signed");
  const active =
    typeof disposals === "string"
      ? []
      : disposals.filter(({ status }) => status !== "withdrawn" && status !== "declined");
  const acquisitions = signed.slice(0, MOST_ENTRIES).map(acquisitionText);
  const sales = active.slice(0, MOST_ENTRIES).map(disposalText);
  const entries = [...acquisitions, ...sales];
  const notes = [...missing("signed acquisitions", rooms), ...missing("disposals", disposals)].join("; ");
  const heading = "Client property holdings & signed acquisitions";

  if (entries.length === 0) {
    return notes ? `${heading}: ${notes}.` : `${heading} (0 total): none recorded on the client holdings ledger.`;
  }
  // Fifteen signed acquisitions and three active disposals give "showing 15 of 18 total holdings"
  // with the shares 12/15 and 3/3. An unread list isn't in the total; the closing bracket names it
  // instead.
  const total = signed.length + active.length;
  const shares = `${acquisitions.length}/${signed.length} signed acquisitions, ${sales.length}/${active.length} disposals`;
  const count =
    total > entries.length
      ? `showing ${entries.length} of ${total} total holdings — truncated (${shares})`
      : `${total} total`;
  return `${heading} (${count}; areas & attributes): ${entries.join("; ")}${notes && ` [${notes}]`}.`;
}

const ELSEWHERE = `These lines aren't all that the client has. What a home is worth, what it brings in and what is due for it stands in their portfolio ("Show my portfolio"), a purchase's deposit in their deal rooms ("Open my deal rooms"), papers to sign under their signatures ("Show my signatures"), and whatever else waits for them under the bell at the top. Only the portfolio tells how many homes they own, what these are worth together and all that falls due for them, and only the deal rooms whether their offer for a home is answered. For what isn't here, name the place; never say that nothing is on record or waiting.`;

/** The purchases that have yet to be signed, each with what it has come to. */
function underWayLine({ rooms }: ClientHoldings): string {
  const open = typeof rooms === "string" ? [] : rooms.filter(({ status }) => isUnderWay(status));
  const told = open.map(({ id, project, status }) => `${project ?? id} (${ROOM_STATUS_LABELS.get(status) ?? status})`);
  // The line break belongs to this text, so that no empty line is left when there is nothing to
  // tell.
  return told.length > 0 ? `\nClient purchases under way: ${told.slice(0, MOST_ENTRIES).join("; ")}.` : "";
}

/** What the client owns, buys and sells, in lines for the model; it never waits for what isn't there yet. */
export const holdingsContextLines = (holdings: ClientHoldings): string =>
  `\n\n${offplanLine(holdings.offplan)}\n${holdingsLine(holdings)}${underWayLine(holdings)}\n${ELSEWHERE}`;
