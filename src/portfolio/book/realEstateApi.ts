import { sendIntoList, sendOnce } from "../../session/actions/sendOnce";
import { askHouse, HouseRefusal, type JsonRequest } from "../../session/requests/askHouse";
import {
  asList,
  asRecord,
  asText,
  firstGiven,
  firstText,
  isGiven,
  type ReplyRecord,
} from "../../session/requests/replyFields";
import { holdsAll } from "../../session/requests/sameFields";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { readFileText } from "../../ui/files/readFileText";
import {
  type ManagedProperty,
  type PropertyLease,
  readManagedProperty,
  readPortfolioSummary,
  type SpaMilestone,
} from "./managedPropertyRecords";

/** Another app that shows the book in its page may say where that lies. */
export const RUNTIME_API_BASE = asText(asRecord(globalThis).__ZORV_API_BASE__) || API_BASE_URL;

/** What a refusal says itself; a list of errors is no sentence. */
function wordsOf({ reply }: HouseRefusal): string {
  const given = firstGiven(reply, "detail", "message", "error");
  return asText(given) || firstText(asRecord(given), "message", "msg");
}

/** Asks for something of the book. A success without readable JSON is an empty record. */
async function ask(path: string, otherwise: string, request: JsonRequest = {}): Promise<unknown> {
  try {
    const asked = { ...request, apiBase: RUNTIME_API_BASE, mayBeEmpty: true, otherwise: () => otherwise };
    return (await askHouse(path, asked)) ?? {};
  } catch (failure) {
    if (!(failure instanceof HouseRefusal) || !failure.status) throw failure;
    throw new HouseRefusal(wordsOf(failure) || otherwise, failure.status, failure.reply);
  }
}

const asked = async (...given: Parameters<typeof ask>): Promise<ReplyRecord> => asRecord(await ask(...given));

const namesHome = (reply: ReplyRecord) => readManagedProperty(reply).id;
/** The changed members of a home; a change has at least one. */
const namesChanges = (reply: ReplyRecord) => Object.keys(reply).length > 0;
const namesMilestones = ({ milestones }: ReplyRecord) => milestones;

const homePath = (id: string, step = "") => `/client/re/properties/${encodeURIComponent(id)}${step && `/${step}`}`;

export interface SimulationRequest {
  property_id?: string;
  /** From -100 to 250. */
  eibor_shock_bps: number;
  horizon_years: number;
  annual_capital_growth_pct: number;
}

export type WaterfallPeriod = "annual" | "quarterly" | "monthly";

/** The member's managed book at the House. */
export const clientRealEstateApi = {
  fetchSummary: async (signal?: AbortSignal) =>
    readPortfolioSummary(await asked("/client/re/summary", "Could not fetch portfolio valuation summary.", { signal })),
  fetchProperties: async (signal?: AbortSignal) => {
    const reply = await ask("/client/re/properties", "Could not fetch property asset book.", { signal });
    return asList(Array.isArray(reply) ? reply : asRecord(reply).properties).map(readManagedProperty);
  },
  fetchPropertyDetail: async (id: string, signal?: AbortSignal) =>
    readManagedProperty(await asked(homePath(id), "Could not fetch property dossier.", { signal })),
  createProperty: (body: object): Promise<ManagedProperty> => {
    const path = "/client/re/properties";
    // What else was sent the House may have worked out anew.
    const { category, title, project_name, area, unit_number } = readManagedProperty(body);
    return sendIntoList(path, body, {
      send: async () => {
        const request = { body, confirms: namesHome };
        return readManagedProperty(await asked(path, "Could not create property asset record.", request));
      },
      read: () => clientRealEstateApi.fetchProperties(),
      isIt: (home) => holdsAll(home, { category, title, project_name, area, unit_number }),
    });
  },
  updateProperty: (id: string, body: object) =>
    asked(homePath(id), "Could not update property record.", {
      method: "PATCH",
      body,
      confirms: namesChanges,
    }),
  refreshValuation: (id: string) =>
    asked(homePath(id, "refresh-valuation"), "Could not refresh live DLD valuation.", {
      method: "POST",
      confirms: namesChanges,
    }),
  initiateDisposal: (id: string) => {
    const path = homePath(id, "initiate-disposal");
    // The sale that comes of it doesn't say of which holding it is.
    return sendOnce(path, id, {
      send: () => asked(path, "Could not initiate confidential disposal instruction.", { body: {} }),
    });
  },
  extractFromVault: async (node_id: string) => {
    const otherwise = "Could not extract property details from document.";
    return asRecord(
      (await asked("/client/re/properties/extract-from-vault", otherwise, { body: { node_id }, repeatable: true }))
        .fields,
    );
  },
  /** The House reads UTF-8, which few spreadsheets save by themselves. */
  importCsv: async (file: File) => {
    const path = "/client/re/properties/import-csv";
    const body = new FormData();
    body.append("file", new File([await readFileText(file)], file.name, { type: "text/csv" }));
    const confirms = (reply: ReplyRecord) => isGiven(firstGiven(reply, "imported_count", "count"));
    // Which homes the House took from it, and which it had, only its answer says.
    return sendOnce(path, [file.name, file.size, file.lastModified], {
      send: () => asked(path, "Could not import portfolio CSV.", { body, confirms }),
    });
  },
  /** Takes a home that the House has settled into the book; answers its id. */
  fromAcquisition: async (room_id: string) => {
    const otherwise = "Could not promote settled room to managed portfolio.";
    const request = { body: { room_id }, confirms: namesHome };
    return readManagedProperty(await asked("/client/re/properties/from-acquisition", otherwise, request)).id;
  },
  createLease: (id: string, lease: PropertyLease) =>
    asked(homePath(id, "leases"), "Could not record Ejari tenancy lease.", {
      body: lease,
      confirms: namesChanges,
    }),
  fetchConnectivity: (id: string, signal?: AbortSignal) =>
    asked(homePath(id, "connectivity"), "Could not fetch commute connectivity data.", { signal }),
  /** Answers nothing new where only its answer was lost: the home then tells it. */
  addMilestone: (id: string, body: Omit<SpaMilestone, "id" | "paid_at">): Promise<ReplyRecord> => {
    const path = homePath(id, "milestones");
    const { status: _itsDayMayBeOver, ...said } = body;
    return sendIntoList(path, body, {
      send: () => asked(path, "Could not record SPA payment milestone.", { body, confirms: namesMilestones }),
      read: async () => (await clientRealEstateApi.fetchPropertyDetail(id)).milestones,
      isIt: (milestone) => holdsAll(milestone, said),
    });
  },
  updateMilestone: (id: string, body: Pick<SpaMilestone, "status" | "paid_at">) => {
    const path = `/client/re/milestones/${encodeURIComponent(id)}`;
    return asked(path, "Could not update milestone record.", { method: "PATCH", body, confirms: namesMilestones });
  },
  fetchWaterfall: (period: WaterfallPeriod = "annual", signal?: AbortSignal) =>
    asked(`/client/re/cashflow/waterfall?period=${period}`, "Could not fetch cashflow waterfall.", { signal }),
  simulateAnalytics: (body: SimulationRequest, signal?: AbortSignal) =>
    asked("/client/re/analytics/simulate", "Could not run investment simulation.", { body, signal, repeatable: true }),
  fetchMarketIntelligence: (signal?: AbortSignal) =>
    asked("/market/intelligence", "Could not fetch UAE market intelligence.", { signal }),
};
