import { askHouse, fetchFromHouse, type JsonRequest } from "../../session/requests/askHouse";
import { asList, asRecord } from "../../session/requests/replyFields";
import {
  type DocumentMeta,
  type DocumentPreview,
  type DocumentRelationship,
  readDocumentMeta,
  readDocumentPreview,
  readShareRecords,
  readShareTargets,
  type ShareRecord,
  type ShareRequest,
  type ShareTarget,
} from "./documentRecords";

export type { DocumentMeta, DocumentRelationship } from "./documentRecords";

/** Reads, previews, downloads, links and shares the vault's documents. A refusal throws with the reply's `status`. */
export interface DocApi {
  meta(id: string): Promise<DocumentMeta>;
  /** The document's bytes; with `preview` a rendition that browsers can show. */
  contentBlob(id: string, options?: { preview?: boolean }): Promise<Blob>;
  /** A picture, as wide as it is shown. */
  mediaBlob(id: string, size: { w: string }): Promise<Blob>;
  preview(id: string): Promise<DocumentPreview>;
  downloadBlob(id: string): Promise<Blob>;
  related(first: string, second: string): Promise<unknown[]>;
  patchMeta(id: string, patch?: object): Promise<unknown>;
  addLink(id: string, link: DocumentRelationship): Promise<unknown>;
  removeLink(id: string, link: DocumentRelationship): Promise<unknown>;
  shareTargets(query?: string): Promise<ShareTarget[]>;
  share(id: string, request?: ShareRequest): Promise<{ shares: ShareRecord[] }>;
  sharedWithMe(): Promise<ShareRecord[]>;
  sharedByMe(): Promise<ShareRecord[]>;
  revokeShare(shareId: string, reason?: string): Promise<unknown>;
}

export interface DocApiSettings {
  /** Empty means the page's own origin. */
  apiBase: string;
  /** Asked before every request, so that one client serves across sign-ins. */
  getToken: () => string | null | undefined;
}

export function makeDocApi({ apiBase, getToken }: DocApiSettings): DocApi {
  const segment = encodeURIComponent;

  const house = () => ({ apiBase, token: getToken() ?? "" });
  const readFile = async (path: string) => (await fetchFromHouse(`/documents/${path}`, house())).blob();
  /** What only has to succeed may be answered with nothing. */
  const ask = (path: string, method = "GET", body?: object, confirms?: JsonRequest["confirms"]): Promise<unknown> =>
    askHouse(`/documents/${path}`, { ...house(), method, body, confirms, mayBeEmpty: method !== "GET" });

  return {
    meta: async (id) => readDocumentMeta(await ask(segment(id))),
    contentBlob: (id, { preview = false } = {}) => readFile(`${segment(id)}/content${preview ? "?preview=1" : ""}`),
    mediaBlob: (id, { w }) => readFile(`${segment(id)}/content?w=${w}`),
    preview: async (id) => readDocumentPreview(await ask(`${segment(id)}/preview`)),
    downloadBlob: (id) => readFile(`${segment(id)}/download`),
    related: async (first, second) =>
      first && second ? asList(await ask(`related/${segment(first)}/${segment(second)}`)) : [],
    patchMeta: (id, patch = {}) => ask(segment(id), "PATCH", patch),
    addLink: (id, link) => ask(`${segment(id)}/links`, "POST", link),
    removeLink: (id, { rel, target_kind, target_id }) =>
      ask(`${segment(id)}/links?${new URLSearchParams({ rel, target_kind, target_id })}`, "DELETE"),
    shareTargets: async (query = "") => readShareTargets(await ask(`share-targets?q=${segment(query)}`)),
    share: async (id, request) => {
      const reply = asRecord(await ask(`${segment(id)}/share`, "POST", request ?? {}, ({ shares }) => shares));
      return { shares: readShareRecords(reply.shares) };
    },
    sharedWithMe: async () => readShareRecords(await ask("shared-with-me")),
    sharedByMe: async () => readShareRecords(await ask("shared-by-me")),
    revokeShare: (shareId, reason) => ask(`shares/${segment(shareId)}/revoke`, "POST", reason ? { reason } : {}),
  };
}
