import { asText, firstId, firstText, type ReplyRecord } from "../../session/requests/replyFields";
import { deployment } from "../../shell/deploymentSettings";

const PROPERTY_KINDS = ["property", "listing"];
const isProperty = (kind: string) => PROPERTY_KINDS.includes(kind.toLowerCase() || "property");

const pageOrigin = () => {
  const origin = globalThis.location?.origin ?? "";
  return origin === "null" ? "" : origin;
};

/** The address that opens a property or a document in the portal; "" without an id. */
export function buildCanonicalResourceLink(resource: { kind?: string; id?: string } | null | undefined): string {
  const { kind = "", id = "" } = resource ?? {};
  if (!id) return "";
  const forProperty = isProperty(kind);
  const origin = pageOrigin() || (forProperty ? deployment.publicSite : deployment.portalUrls.desk);
  return `${origin}/?${forProperty ? "listing_id" : "vault_doc"}=${encodeURIComponent(id)}`;
}

export interface SharedItem {
  kind: "property" | "document";
  id: string;
  title: string;
  subtitle: string;
  isArchive: boolean;
  link: string;
}

/** What a host asks to share, whose records name it in many ways; null without an id. */
export function readSharedItem(item: ReplyRecord | null | undefined): SharedItem | null {
  const id = firstId(item ?? {}, "id", "node_id", "listing_id");
  if (!item || !id) return null;
  const kind = isProperty(asText(item.kind)) ? "property" : "document";
  const title = firstText(item, "title", "name", "building", "label").trim() || id;
  const isArchive =
    Boolean(item.isZip || item.is_zip) || asText(item.ext).toLowerCase() === "zip" || /\.zip$/i.test(title);
  const subtitle = firstText(item, "subtitle", "community").trim();
  return { kind, id, title, subtitle, isArchive, link: buildCanonicalResourceLink({ kind, id }) };
}
