import { askHouse } from "../../session/requests/askHouse";

/** The seats that register land in the House's own book. */
export const HOUSE_LAND_SEATS: readonly string[] = [
  "staff",
  "admin",
  "desk",
  "mlro",
  "house",
  "house_admin",
  "super_admin",
  "managing_director",
];

/** A seat as its member or a host may write it: " Agent". */
export const landSeat = (role: string): string => role.trim().toLowerCase() || "developer";

export const VAULT_NODES = "/workspace/nodes?exclude_listing_photos=true";

interface LandOpportunityPaths {
  assessPath: string;
  submitPath: string;
  /** The same for every listing: the form itself names it. */
  uploadPath: (listingId?: string) => string;
  vaultPath: string;
}

/** Where a seat has a plot assessed, submits it and files its papers. */
export function landOpportunityPaths(role = ""): LandOpportunityPaths {
  const seat = landSeat(role);
  if (seat === "agent") {
    return {
      assessPath: "/agent/listings/preview-intel",
      submitPath: "/agent/listings/land-opportunity",
      uploadPath: () => "/agent/land-opportunities/upload-evidence",
      vaultPath: "/agent/vault-documents",
    };
  }
  if (seat === "client") {
    return {
      assessPath: "/client/disposals/preview-intel",
      submitPath: "/client/disposals",
      uploadPath: () => "/client/disposals/upload-evidence",
      vaultPath: VAULT_NODES,
    };
  }
  const base = `/${HOUSE_LAND_SEATS.includes(seat) ? "book" : "partner"}/land-opportunities`;
  return {
    assessPath: `${base}/assess`,
    submitPath: base,
    uploadPath: () => `${base}/upload-evidence`,
    vaultPath: VAULT_NODES,
  };
}

/** How a host has the requests sent; without it they go to this page's back end with the stored session. */
export interface LandRequestSettings {
  /** Sends them all, gives back the parsed reply and fails with words that can be read. */
  apiFetch?: (path: string, request: RequestInit) => Promise<unknown>;
  apiBase?: string;
  getToken?: () => string;
}

/** Reads what lies at a path, or posts a record or a form there. */
export async function landApiRequest(
  settings: LandRequestSettings,
  path: string,
  body?: object,
  repeatable = false,
): Promise<unknown> {
  const { apiFetch, apiBase, getToken } = settings;
  if (!apiFetch) {
    const request = { body, repeatable, apiBase, token: getToken?.(), mayBeEmpty: true };
    return (await askHouse(path, { ...request, otherwise: (status) => `HTTP ${status}` })) ?? {};
  }
  if (!body) return apiFetch(path, { method: "GET" });
  if (body instanceof FormData) return apiFetch(path, { method: "POST", body });
  return apiFetch(path, {
    method: "POST",
    headers: { "Content-Type": "application/json" },
    body: JSON.stringify(body),
  });
}
