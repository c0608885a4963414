import { deployment } from "../../shell/deploymentSettings";
import { type ChatAttachment, MAX_FILING_LINKS } from "../attachmentRecords";
import { withoutEndPunctuation } from "./shortcutLinks";

/** Property sites whose links are filed without being asked. */
export const PROPERTY_PORTAL_DOMAINS = deployment.propertyPortalDomains;

export interface FilingIntent {
  files: boolean;
  links: boolean;
  sell: boolean;
}

const FILING_WORD = /\b(extract|save|file|vault|details?|list|sell|add|keep|store|import|record|read)\b/i;
const SELL_WORD = /\b(list|sell|selling|dispos\w*|offer\w*)\b/i;
const REFUSAL = new RegExp(
  [
    "\\b(don['’]t|dont|do not|never|without|no need to|not|rather than|instead of)\\s+(\\w+\\s+){0,2}",
    "((sav|fil|stor|add|keep|import|record|archiv|extract|list|sell)\\w*|vault)\\b",
  ].join(""),
  "i",
);

/** The first few https links of a text. */
export function findLinks(text: string): string[] {
  const links = new Set<string>();
  for (const [found] of text.matchAll(/https:\/\/[^\s<>"')\]]+/gi)) {
    links.add(withoutEndPunctuation(found));
    if (links.size === MAX_FILING_LINKS) break;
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

/** What a message asks to be put into the vault. Attachments always are; links when it says so or they are listings. */
export function filingIntent(
  text: string,
  { attachments = [], links = [] }: { attachments?: readonly ChatAttachment[]; links?: readonly string[] } = {},
): FilingIntent {
  // An address may hold such words ("…/read/list-42"); only the member's own count.
  const words = text.replace(/https?:\/\/\S+/gi, " ");
  const refused = isNegated(words);
  return {
    files: attachments.length > 0,
    links: !refused && links.length > 0 && (FILING_WORD.test(words) || links.some(isPortalLink)),
    sell: !refused && SELL_WORD.test(words),
  };
}
