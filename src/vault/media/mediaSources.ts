import { fileExtension, isPictureName } from "../fileNames";

/** A size to load a picture in: a width, or its full size. */
export type MediaVariant = "thumb" | "stage" | "orig" | "full" | "original" | number | string;

/** A picture as records name it: by an address or by its vault node. */
export interface MediaRecord {
  url?: string | null;
  src?: string | null;
  href?: string | null;
  nodeId?: string | null;
  id?: string | null;
  name?: string | null;
  ext?: string | null;
  role?: string | null;
}

/** A bare text is an address when it looks like one, else a vault node. */
export type MediaSource = MediaRecord | string | null | undefined;

/** Pictures that browsers can't show; the House renders them. */
export const HEIC_EXT_RE = /^hei[cf]$/;

const withoutQuery = (text: string) => text.replace(/[?#].*$/s, "");

/** Whether a file name or a bare extension is a picture's. */
export function isImageExt(value: string | null | undefined): boolean {
  return isPictureName(withoutQuery((value ?? "").trim()));
}

export function mediaVariantWidth(variant: MediaVariant): string {
  if (variant === "thumb") return "480";
  if (variant === "stage") return "1600";
  if (variant === 0 || variant === "orig" || variant === "full" || variant === "original") return "orig";
  const width = Math.round(Number(variant));
  return Number.isFinite(width) && width > 0 ? String(width) : "480";
}

/** Names a source for caches; all three are empty when there is none. */
export function mediaSourceKey(source: MediaSource): { key: string; url: string; nodeId: string } {
  const record: MediaRecord =
    typeof source === "string"
      ? /^(\/|https?:\/\/|blob:|data:)/.test(source)
        ? { url: source }
        : { id: source }
      : (source ?? {});
  const url = (record.url || record.src || record.href || "").trim();
  const nodeId = (record.nodeId || record.id || "").trim();
  return { key: url || (nodeId && `node:${nodeId}`), url, nodeId };
}

/** The file extension of a source, in lower case. */
export function mediaExtension(source: MediaSource): string {
  const record = typeof source === "string" ? { name: source } : (source ?? {});
  if (record.ext) return record.ext.replace(/^\./, "").toLowerCase();
  const name = record.name || record.url || record.src || record.href || "";
  return fileExtension(withoutQuery(name));
}

export function mediaRole({ role, name }: MediaRecord): "floor_plan" | "photo" {
  if (role === "floor_plan" || role === "photo") return role;
  return /floor|plan|layout/i.test(name ?? "") ? "floor_plan" : "photo";
}

/** Puts the API base in front of a path below it; any other address stays. */
export function belowApiBase(path: string, apiBase: string): string {
  if (!/^\/(?!\/)/.test(path)) return path;
  const [, origin = "", basePath = ""] = /^(https?:\/\/[^/]*)?(.*?)\/*$/i.exec(apiBase.trim()) ?? [];
  return basePath && path.startsWith(`${basePath}/`) ? origin + path : origin + basePath + path;
}

/** The address of a picture in one size. */
export function buildMediaDerivativeUrl(url: string, variant: MediaVariant = "thumb", apiBase = ""): string {
  const given = url.trim();
  if (!given || /^(blob|data):/i.test(given)) return given;
  const address = belowApiBase(given, apiBase);
  const [, path = "", query = "", fragment = ""] = /^([^?#]*)(?:\?([^#]*))?(#.*)?$/s.exec(address) ?? [];
  const parameters = new URLSearchParams(query);
  const width = mediaVariantWidth(variant);
  if (width === "orig") parameters.delete("w");
  else parameters.set("w", width);
  return path + (parameters.size ? `?${parameters}` : "") + fragment;
}

/** Whether an address is the House's own, so that it may see the session. */
export function isInternalMediaUrl(url: string, apiBase = ""): boolean {
  const page = globalThis.location?.href;
  const resolve = (address: string) => (URL.canParse(address, page) ? new URL(address, page) : null);
  const address = url.trim() ? resolve(url) : null;
  if (!address || !/^https?:$/.test(address.protocol)) return false;
  if (address.origin === globalThis.location?.origin) return true;
  const base = apiBase.trim() ? resolve(apiBase) : null;
  const below = (path: string) => `${path.replace(/\/+$/, "")}/`;
  return address.origin === base?.origin && below(address.pathname).startsWith(below(base.pathname));
}
