import { deployment } from "../../shell/deploymentSettings";
import { REFUSING } from "../../ui/formats/closedClasses";
import { type ChatAttachment, MAX_FILING_LINKS } from "../attachmentRecords";
import { withoutEndPunctuation } from "./shortcutLinks";
import type { FiledItem } from "./turnFiling";

/** Property sites whose links are filed without being asked. */
export const PROPERTY_PORTAL_DOMAINS = deployment.propertyPortalDomains;

export interface FilingIntent {
  files: boolean;
  links: boolean;
  /** It speaks of selling. */
  sell: boolean;
  /** It only wants something kept, or refuses more: no sale follows from what the files are. */
  keepsOnly: boolean;
}

/** "To save time, see …" asks for nothing. */
const FILING_WORD =
  /(?<!(?:^|[.,;:!?]\s)\s*to )\b(extract|save|file|vault|details?|list|sell|add|keep|store|import|record|read)\b/im;
const SELL_WORD = /\b(sell|selling|dispos(al|als|e|ing))\b/i;
/** Where a member has what they own: "add it to my homes" sells nothing. */
export const OWN_BOOK = "(?:my|our) (?:homes|properties|portfolio)";
const KEEP_WORD = new RegExp(
  String.raw`\b(keep|save|safe|safely|store|archive|vault|file (this|these|it|them|my|our|the)|(to|in|into) ${OWN_BOOK})\b`,
  "i",
);
const REFUSAL = new RegExp(
  String.raw`\b(${REFUSING}|do not|never|without|no need to|no longer|not|rather than|instead of)\s+(\w+\s+){0,2}` +
    String.raw`((sav|fil|stor|add|keep|import|record|archiv|extract|list|sell)\w*|vault|sale)\b`,
  "i",
);

/** The first few https links of a text, or as many as one wants. */
export function findLinks(text: string, most = MAX_FILING_LINKS): string[] {
  const links = new Set<string>();
  for (const [found] of text.matchAll(/https:\/\/[^\s<>"')\]]+/gi)) {
    links.add(withoutEndPunctuation(found));
    if (links.size === most) break;
  }
  return [...links];
}

/** Whether the text refuses filing, listing or selling. */
export function isNegated(text: string): boolean {
  return REFUSAL.test(text);
}

function isPortalLink(link: string): boolean {
  const host = /^https?:\/\/([a-z0-9.-]+)(\/|$)/i.exec(link)?.[1]?.toLowerCase();
  return PROPERTY_PORTAL_DOMAINS.some((domain) => host === domain || host?.endsWith(`.${domain}`));
}

// An address may hold such words ("…/read/list-42"); only the member's own count.
const withoutAddresses = (text: string) => text.replace(/https?:\/\/\S+/gi, " ");

/** Whether a message has the links that come with it put into the vault. */
export const asksToFile = (text: string): boolean => FILING_WORD.test(withoutAddresses(text));

/** What a message asks to be put into the vault. Attachments always are; links when it says so or they are listings. */
export function filingIntent(
  text: string,
  { attachments = [], links = [] }: { attachments?: readonly ChatAttachment[]; links?: readonly string[] } = {},
): FilingIntent {
  const words = withoutAddresses(text);
  const refused = isNegated(words);
  const sell = !refused && SELL_WORD.test(words);
  return {
    files: attachments.length > 0,
    links: !refused && links.length > 0 && (asksToFile(text) || links.some(isPortalLink)),
    sell,
    keepsOnly: refused || (!sell && KEEP_WORD.test(words)),
  };
}

/** Whether a sale is drafted from what a message has filed: it asks for one, or the House reads a property's papers. */
export function startsSale({ sell, keepsOnly }: FilingIntent, filed: readonly FiledItem[]): boolean {
  return (
    sell ||
    (!keepsOnly && filed.some((item) => item.ok && item.kind !== "link" && item.property_pack?.is_property_related))
  );
}
