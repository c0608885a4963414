import {
  COMMERCIAL_SUBTYPES,
  isCommercialAssetClass,
  isLandAssetClass,
} from "../../listings/subtypes/commercialSubtypes";
import { sendIntoList } from "../../session/actions/sendOnce";
import { askHouse } from "../../session/requests/askHouse";
import { askInDetail } from "../../session/requests/askInDetail";
import { asList, asRecord, asText, firstId, isGiven, type ReplyRecord } from "../../session/requests/replyFields";
import { asId, asTrue, listOf, record } from "../../session/requests/replyRecords";
import { holdsAll } from "../../session/requests/sameFields";
import { raise } from "../../shell/houseEvents";
import { pageHasPanel } from "../../workspace/panels/pageViews";
import { clientDisposals } from "../records/clientLists";
import { type MandateDocument, mandateDocument, mandateDocuments } from "../records/mandateDocuments";
import { recordedIn } from "../records/recordedMandates";
import { refuseSecondSale } from "../sales/salesOnRecord";

/** What the form can begin with: facts of the home, its papers, and which of them is the title deed. */
export interface SellDraft extends ReplyRecord {
  docs?: readonly unknown[];
  deed_node_id?: string | null;
}

export const DISPOSAL_FORM_ASSET_CLASSES = {
  residential: "Apartment",
  penthouse: "Penthouse",
  villa: "Villa",
  townhouse: "Townhouse",
  land: "Construction / Land Plot",
  commercial: "Commercial / Building",
} as const;

export const DISPOSAL_DOCUMENT_LIMIT = 20;
export const DISPOSAL_ACCEPT_TYPES = ".pdf,.jpg,.jpeg,.png,.webp,.heic,.heif,.avif,image/heic,image/heif,image/avif";

const EMPTY = {
  asset_class: "residential",
  community: "",
  building: "",
  unit_no: "",
  plot_no: "",
  beds: "",
  baths: "",
  size_sqft: "",
  gfa_sqft: "",
  far: "",
  zoning: "",
  height_allowance: "",
  tenancy: "",
  title_deed_ref: "",
  expectation_aed: "",
  notes: "",
  commercial_subtype: "",
  /** The price of a commercial property, which its own fields ask for. */
  ask_price: "",
};
/** Every value is a text. A commercial property has the fields of its kind besides. */
export type DisposalEntry = typeof EMPTY;

/** The form's own matter, whatever a draft says. */
const NOT_TAKEN = ["tenancy", "notes"];

export type FieldSet = "residential" | "land" | "commercial";

/** Which fields a class of asset asks for. Land for building counts as land. */
export function fieldSetOf(assetClass: string): FieldSet {
  if (isLandAssetClass(assetClass)) return "land";
  return isCommercialAssetClass(assetClass) ? "commercial" : "residential";
}

/** What an asset of this class doesn't have is emptied, and a commercial one is of some kind. */
export function withAssetClass(entry: DisposalEntry, asset_class: string): DisposalEntry {
  const set = fieldSetOf(asset_class);
  const isHome = set === "residential";
  const { commercial_subtype, ask_price, expectation_aed } = entry;
  return {
    ...entry,
    asset_class,
    ...(isHome ? {} : { unit_no: "", beds: "", baths: "" }),
    ...(set === "land" ? {} : { plot_no: "", gfa_sqft: "", far: "", zoning: "", height_allowance: "" }),
    ...(set === "commercial" && {
      commercial_subtype: commercial_subtype || "office",
      ask_price: ask_price || expectation_aed,
    }),
  };
}

export function firstEntry(draft: SellDraft = {}): DisposalEntry {
  const given = Object.keys(EMPTY).filter((name) => isGiven(draft[name]) && !NOT_TAKEN.includes(name));
  const entry: DisposalEntry = { ...EMPTY, ...Object.fromEntries(given.map((name) => [name, String(draft[name])])) };
  if (fieldSetOf(entry.asset_class) !== "commercial") return entry;
  const kind = Object.hasOwn(COMMERCIAL_SUBTYPES, entry.asset_class) ? entry.asset_class : "office";
  return {
    ...entry,
    commercial_subtype: entry.commercial_subtype || kind,
    ask_price: entry.ask_price || entry.expectation_aed,
  };
}

export function firstDocuments({ docs, deed_node_id }: SellDraft = {}): MandateDocument[] {
  const given = mandateDocuments(docs).slice(0, DISPOSAL_DOCUMENT_LIMIT);
  const deed = mandateDocument({ id: deed_node_id, name: "Title deed" });
  const isMissing = deed && !given.some(({ id }) => id === deed.id);
  return (isMissing ? [...given, deed] : given).slice(0, DISPOSAL_DOCUMENT_LIMIT);
}

/** The House's reading of a document. */
export const readDeedInspection = record({
  node_id: asId,
  recognized_as_deed: asTrue,
  extracted_fields: asRecord,
  warnings: listOf(asText),
});
export type DeedInspection = ReturnType<typeof readDeedInspection> & { unreadable?: true };

/** What a deed can tell the form, in the order in which it is shown. */
const DEED_FIELDS = ["title_deed_ref", "building", "community", "unit_no", "size_sqft", "beds", "baths"] as const;

export const factsOfDeed = ({ extracted_fields }: DeedInspection) =>
  DEED_FIELDS.filter((name) => isGiven(extracted_fields[name])).map(
    (name) => [name, String(extracted_fields[name])] as const,
  );

export const inspectTitleDeed = async (id: string): Promise<DeedInspection> =>
  readDeedInspection(
    await askInDetail("/client/disposals/inspect-deed", {
      body: { node_id: id },
      repeatable: true,
      otherwise: () => "The document could not be read.",
    }),
  );

/** What the House gets: the commercial fields only for a commercial asset, and only those of its kind. */
export function disposalBody(entry: DisposalEntry, docs: readonly MandateDocument[], deed: string): ReplyRecord {
  const { asset_class, commercial_subtype, ask_price, ...typed }: DisposalEntry & ReplyRecord = entry;
  const names = Object.keys(EMPTY).filter((name) => name in typed);
  const kind = COMMERCIAL_SUBTYPES[commercial_subtype]?.fields.map(({ key }) => key) ?? [];
  const valuesOf = (keys: readonly string[]) => Object.fromEntries(keys.map((key) => [key, typed[key] ?? ""]));
  return {
    asset_class,
    ...valuesOf(names),
    ...(fieldSetOf(asset_class) === "commercial" && {
      ...valuesOf(kind),
      commercial_subtype,
      ask_price,
      expectation_aed: ask_price,
    }),
    doc_node_ids: docs.map(({ id }) => id),
    ...(deed && { deed_node_id: deed }),
  };
}

/** Where the member finds their sales. */
export const salesPlace = () => (pageHasPanel("portfolio") ? "Portfolio" : "My Requirements");

/** Gives the House a home to sell, without a key: the client's list tells what has arrived. */
export async function submitDisposal(
  clientId: string,
  body: ReplyRecord,
  otherwise: (status: number) => string,
  members: readonly string[] = ["id"],
): Promise<ReplyRecord> {
  const path = "/client/disposals";
  const confirms = (reply: ReplyRecord) => members.every((member) => firstId(reply, member));
  // Figures and the deed's number the House may write in its own way.
  const { community, building, unit_no, doc_node_ids } = body;
  try {
    const { record } = await sendIntoList(path, body, {
      send: async () => {
        refuseSecondSale(clientDisposals.known(clientId).answer, body);
        const record = asRecord(await askHouse(path, { body, otherwise, confirms }));
        return { id: firstId(record, "id"), record };
      },
      read: async () => recordedIn(await clientDisposals.read(clientId)),
      isIt: (sale) => holdsAll(sale.record, { community, building, unit_no, doc_node_ids }),
    });
    raise("zq:disposals-updated", record);
    return record;
  } catch (failure) {
    await clientDisposals.refresh(clientId);
    throw failure;
  }
}

const CLASS_WORDS = [
  ["land", /\b(land|plot|parcel|gfa)\b/i],
  ["commercial", /\b(commercial|building|office|retail|warehouse|showroom)\b/i],
  ["penthouse", /\bpenthouse\b/i],
  ["townhouse", /\btownhouse\b/i],
  ["villa", /\bvilla\b/i],
  ["residential", /\b(apartment|flat|unit|residential)\b/i],
] as const;

/** What a request for the form brings along; nothing when it only asks for the form. */
export function sellDraftOf({ draft, docs, deed_node_id, prefill }: ReplyRecord): SellDraft | undefined {
  const [asset_class] = CLASS_WORDS.find(([, words]) => words.test(asText(draft))) ?? [];
  const deed = asId(deed_node_id);
  if (!asset_class && !deed && !prefill && asList(docs).length === 0) return undefined;
  return {
    ...asRecord(prefill),
    ...(asset_class && { asset_class }),
    docs: asList(docs),
    ...(deed && { deed_node_id: deed }),
  };
}
