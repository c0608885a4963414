/*
 * Writes what was agreed in a room as papers, first as terms that bind nobody and then as a
 * purchase contract, and follows the contract until everyone has signed. Both kinds are versions
 * in the room's one list of terms, numbered on from each other, and a new version supersedes those
 * before it. The room keeps only the ids of signature requests, so how far they are is read from
 * the signature records each time. Whoever signs last sets off the conclusion, because it is tried
 * after every signature and does nothing while one is still awaited.
 */
import { formatAedAmount } from "../../src/listings/listingFormats";
import { formatMinorAmount } from "../../src/ui/formats/moneyText";
import { unitLabel } from "../../src/ui/formats/propertyText";
import { listingBehind } from "../homes/listings";
import type { Kept } from "../jsonRecords";
import { sellerOf } from "../mandates/disposals";
import { numbered } from "../membership/agreements/agreementPdf";
import { Refusal } from "../refusal";
import { agreedOffer, depositOf, type Offer } from "../requests/offers";
import {
  executeRequest,
  findSignature,
  READY_TO_SIGN,
  requestSignature,
  type SignatureRequest,
  tellOfSignature,
  voidRequest,
} from "../signatures/signatureRequests";
import { isoIn, isoNow, type Store } from "../store";
import { type DealPaper, fileDealPaper } from "../vault/dealPapers";
import { moveRoom, type Room, type RoomTerms, rooms } from "./rooms";

/**
 * Applies to terms only; a contract gets no expiry and so never lapses by isLapsed.
 */
const TERMS_STAND_DAYS = 14;

/**
 * An incentive worth 0 still shows its amount; only one without a value is named alone.
 */
const incentiveText = ({ label, value_minor }: NonNullable<Offer["incentives"]>[number]) =>
  value_minor === undefined ? label : `${label} (${formatMinorAmount(value_minor)})`;

/** "unit 1204", as it stands within a text. */
export const numberIn = (store: Store, { ref }: Pick<Room, "ref">) =>
  unitLabel(listingBehind(store, ref).unit_no).replace("Unit", "unit");

/** What was agreed, as a paper tells it. */
function agreedPaper(store: Store, room: Kept<Room>, v: number, title: string, opening: string): DealPaper {
  // Terms and contracts are both written from the agreed offer, so neither can be issued before
  // one side has accepted.
  const offer = agreedOffer(store, room);
  if (!offer) throw new Refusal(409, "Neither side has accepted an offer in this room yet.");
  const { title: home, community } = listingBehind(store, room.ref);
  const number = numberIn(store, room);
  const { price_aed, target_closing_date, conditions, incentives = [] } = offer;
  // At 10 the deposit clause asks for 10% of the price, and at 0 it says that none is paid. The
  // incentives clause is left out when there are none, and since the list is numbered as a whole,
  // no gap remains.
  const deposit_pct = depositOf(offer);
  return {
    title: `${title}, ${home}`,
    reference: `${room.id}-${v}`,
    version: String(v),
    signatures: [],
    body: {
      preamble: opening,
      parties_note:
        "It concerns the client in whose Vault it lies. The other side is represented by Zorv Qent, who is each client’s only counterparty.",
      clauses: numbered([
        ["The home", `${[home, number, community].filter(Boolean).join(", ")} (${room.ref}).`],
        ["Price", `The price is ${formatAedAmount(price_aed)}.`],
        [
          "Deposit",
          deposit_pct > 0
            ? `${deposit_pct}% of the price is paid to the escrow account that the House names in the transaction room, within seven days of the last signature.`
            : "None is paid.",
        ],
        [
          "Closing",
          target_closing_date ? `The transfer is meant for ${target_closing_date}.` : "The day is agreed later.",
        ],
        ["Conditions", conditions ?? "There are none beyond the law’s."],
        ...(incentives.length > 0 ? [["Incentives", incentives.map(incentiveText).join("; ")] as const] : []),
      ]),
    },
  };
}

/** Takes back whatever signatures the room still waits for. */
export function voidSignatures(store: Store, { terms }: Room): void {
  // Goes through every version, not just the newest. Versions that were never sent for signing
  // have no ids, so voidRequest is also called with undefined.
  for (const { esign_request, seller_sign_request_id } of terms) {
    voidRequest(store, esign_request);
    voidRequest(store, seller_sign_request_id);
  }
}

/** The room's terms with another version; those before it are past. */
function withVersion(terms: readonly RoomTerms[], next: RoomTerms): RoomTerms[] {
  // Whatever status the older versions had is replaced, even signed. They stay in the list all the
  // same, because the next number is taken from its length.
  return [...terms.map((each) => ({ ...each, status: "superseded" as const })), next];
}

/** Sets out for the client what was agreed. It binds nobody yet. */
export function issueTerms(store: Store, room: Kept<Room>): Kept<Room> {
  // With two versions in room DR-1001 this is 3, and the id becomes DR-1001-T3. Removing a version
  // from the list would give a number out twice.
  const v = room.terms.length + 1;
  const opening = "These are the terms on which both sides mean to go on. They bind neither of them.";
  // Comes before any write, so a refusal for want of an agreed offer leaves the room as it was and
  // files nothing.
  const paper = agreedPaper(store, room, v, "Terms", opening);
  const next: RoomTerms = {
    id: `${room.id}-T${v}`,
    v,
    status: "issued",
    execution_policy: "non_binding",
    doc_node: fileDealPaper(store, room.account_id, paper, `terms-${room.id}-v${v}.pdf`),
    issued_at: isoNow(),
    expiry: isoIn(TERMS_STAND_DAYS * 24 * 60),
  };
  const note = `Terms version ${v} issued`;
  return moveRoom(store, room, "terms_issued", { terms: withVersion(room.terms, next), note });
}

/** Tells the client that another version of the terms is on its way. */
export function recallTerms(store: Store, room: Kept<Room>): void {
  voidSignatures(store, room);
  // Signed and superseded versions keep their status. A stale one can no longer be acknowledged,
  // since acknowledgeTerms takes only issued ones. The room's own status and timeline stay as they
  // are.
  const terms = room.terms.map((each) => {
    return ["issued", "acknowledged"].includes(each.status) ? { ...each, status: "stale" as const } : each;
  });
  rooms.change(store, room.id, { terms });
}

/**
 * Terms without an expiry never lapse, and at the very moment of expiry they still stand.
 */
export const isLapsed = ({ expiry }: RoomTerms) => expiry !== undefined && expiry < isoNow();

export function acknowledgeTerms(store: Store, room: Kept<Room>, version: number): RoomTerms {
  const wanted = room.terms.find(({ v }) => v === version);
  if (!wanted) throw new Refusal(404, "Those terms are no longer there.");
  // Also stops a second acknowledgement, which would otherwise overwrite the time of the first.
  if (wanted.status !== "issued") throw new Refusal(409, `Version ${version} is already ${wanted.status}.`);
  if (isLapsed(wanted)) {
    throw new Refusal(409, "These terms have lapsed. The desk issues them anew.");
  }
  const acknowledged = { ...wanted, status: "acknowledged" as const, acknowledged_at: isoNow() };
  const terms = room.terms.map((each) => (each.v === version ? acknowledged : each));
  // Only a room that waits for this moves on. In any other status, such as signing or paused, the
  // acknowledgement is kept without taking the room back to an earlier step.
  if (room.status === "terms_issued") {
    moveRoom(store, room, "terms_acknowledged", { terms, note: `Terms version ${version} acknowledged` });
  } else rooms.change(store, room.id, { terms });
  return acknowledged;
}

/** Asks the buyer to sign the contract, and the seller where another member sells; else the House signs for them. */
export function requestContract(store: Store, room: Kept<Room>): Kept<Room> {
  const version = room.terms.length + 1;
  // Works on the ids in the room as it was passed in, so it reaches the older requests and not the
  // ones made below.
  voidSignatures(store, room);
  const opening = "The two sides buy and sell the home below on these terms.";
  const paper = agreedPaper(store, room, version, "Purchase contract", opening);
  // The matter ties a request to its room and version, the two things that contractSigned needs to
  // find the contract again.
  const ask = (accountId: string, side: "buyer" | "seller") =>
    requestSignature(store, accountId, {
      // Two homes of one tower may have all else in common.
      title: [paper.title, numberIn(store, room)].filter(Boolean).join(", "),
      doc_name: `purchase-contract-${room.ref}-v${version}.pdf`,
      paper,
      matter: { kind: "contract", room_id: room.id, version, side },
    });
  const buyers = ask(room.account_id, "buyer");
  const seller = sellerOf(store, room.ref);
  // Stays undefined where no member sells. The version then has no seller's request, and that is
  // what lets signForHouse sign it.
  const sellers = seller && ask(seller.account_id, "seller");
  if (sellers) tellOfSignature(store, sellers, READY_TO_SIGN);
  // The contract's document is the buyer's copy. A seller's copy is reached only through their own
  // request.
  const next: RoomTerms = {
    id: `${room.id}-T${version}`,
    v: version,
    status: "issued",
    execution_policy: "execution",
    contract_kind: "purchase_contract",
    doc_node: buyers.node_id,
    issued_at: isoNow(),
    esign_request: buyers.id,
    seller_sign_request_id: sellers?.id,
  };
  const terms = withVersion(room.terms, next);
  return moveRoom(store, room, "signing", { terms, note: "Purchase contract issued for signature" });
}

/** How far the signatures of a version are; undefined for one that nobody is asked to sign. */
export function signStatusOf(store: Store, { esign_request, seller_sign_request_id, house_signed_at }: RoomTerms) {
  // Only contracts carry a buyer's request, so plain terms end at the next line with undefined.
  const buyers = findSignature(store, esign_request);
  if (!buyers) return undefined;
  const sellers = findSignature(store, seller_sign_request_id);
  // The House signs nothing that was taken back.
  const houses = house_signed_at ? "signed" : buyers.status === "voided" ? "voided" : "pending";
  // The seller's own request goes first; the House's state counts only where there is none. If the
  // buyer has signed and the House hasn't, this is "pending" and all_signed is false.
  const seller_status = sellers?.status ?? houses;
  const all_signed = buyers.status === "signed" && seller_status === "signed";
  return {
    buyer_status: buyers.status,
    seller_status,
    all_signed,
    sealed_node_id: all_signed ? buyers.executed_node_id : undefined,
  };
}

/** Once everyone has signed, each side gets its executed copy, and the room goes on to the deposit. */
function concludeContract(store: Store, room: Kept<Room>, contract: RoomTerms): void {
  // Returns quietly while a signature is awaited, so callers may try after each one.
  if (!signStatusOf(store, contract)?.all_signed) return;
  // The second is undefined where the House stands for the seller, and the loop below skips it.
  const parties = [findSignature(store, contract.esign_request), findSignature(store, contract.seller_sign_request_id)];
  const others = (of: Kept<SignatureRequest>) => {
    // Each copy names the time at which the other side signed. For a buyer facing the House there
    // is no second party, so house_signed_at is used.
    const at =
      parties.find((party) => party && party.id !== of.id)?.signature?.at ?? contract.house_signed_at ?? isoNow();
    return [{ name: "The other side, represented by Zorv Qent", at, seat: "Counterparty", isWithheld: true as const }];
  };
  for (const party of parties) {
    if (!party) continue;
    executeRequest(store, party, others(party));
    tellOfSignature(store, party, {
      title: "Everyone has signed your document",
      event_type: "esign.completed",
    });
  }
  // Built from the room as passed in, so that room must already hold everything written to its
  // terms, such as house_signed_at, or this write would lose it.
  const terms = room.terms.map((each) => (each.v === contract.v ? { ...each, status: "signed" as const } : each));
  moveRoom(store, room, "signed", { terms, note: "Contract signed by all parties" });
}

/**
 * Without a version it looks at the newest entry alone: if plain terms were issued after a
 * contract, it finds nothing. With a version it takes that one, provided that it has a buyer's
 * request.
 */
const contractOf = (room: Kept<Room>, version?: number) =>
  room.terms.find(
    ({ v, esign_request }) => esign_request && (version === undefined ? v === room.terms.length : v === version),
  );

/** The House signs where it stands for the seller. */
export function signForHouse(store: Store, room: Kept<Room>): void {
  // Refuses if the newest version is no contract, if a member sells and signs for themselves, or
  // if the House has signed already.
  const contract = contractOf(room);
  if (!contract || contract.seller_sign_request_id || contract.house_signed_at) {
    throw new Refusal(409, "Here the House has nothing to sign.");
  }
  const signed = { ...contract, house_signed_at: isoNow() };
  const terms = room.terms.map((each) => (each.v === contract.v ? signed : each));
  // The House's signature is stored first and the changed room handed on. If the buyer hasn't
  // signed yet, it stays there, and contractSigned concludes the contract later.
  concludeContract(store, rooms.change(store, room.id, { terms }), signed);
}

/** One side has signed the contract of a room. */
export function contractSigned(store: Store, roomId: string, version: number): void {
  // An empty change still renews the room's updated time, so the client sees movement after one
  // signature too, and it returns the room as stored.
  const room = rooms.change(store, roomId, {});
  const contract = contractOf(room, version);
  // The signature must already be in its own record when this is called, for concludeContract
  // reads the state from there.
  if (contract) concludeContract(store, room, contract);
}
