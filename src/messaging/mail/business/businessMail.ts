import { HouseRefusal } from "../../../session/requests/askHouse";
import { formatIsoMinute } from "../../../ui/formats/houseTime";
import { safeMailLink } from "../mailLinks";
import type { BusinessFolders, BusinessMessage, ComposeKind, MailSender } from "./businessInboxApi";

declare module "../../../shell/houseEvents" {
  interface HouseEvents {
    /** The member has switched their business mail on or off, or has a new mailbox. */
    "zq:business-inbox-changed": undefined;
  }
}

export const COMPOSE_TITLES: Readonly<Record<ComposeKind, string>> = {
  new: "NEW MESSAGE",
  reply: "REPLY",
  reply_all: "REPLY ALL",
  forward: "FORWARD",
};

/** To whom an answer goes, and under which subject. */
export function buildReplyRecipients(
  kind: ComposeKind,
  { subject, from, to, cc }: Pick<BusinessMessage, "subject" | "from" | "to" | "cc">,
  ownAddress: string,
): { to: string[]; cc: string[]; subject: string } {
  if (kind === "forward") return { to: [], cc: [], subject: /^fwd?:/i.test(subject) ? subject : `Fwd: ${subject}` };
  const answered = /^re:/i.test(subject) ? subject : `Re: ${subject}`;
  if (kind === "reply") return { to: from.address ? [from.address] : [], cc: [], subject: answered };
  const others = (addresses: readonly string[]) =>
    [...new Set(addresses)].filter((address) => address && address.toLowerCase() !== ownAddress.toLowerCase());
  const all = others([from.address, ...to]);
  return { to: all, cc: others(cc).filter((address) => !all.includes(address)), subject: answered };
}

export const splitAddressList = (text: string) => text.split(/[\s,;]+/).filter(Boolean);

export const senderLabel = ({ name, address }: MailSender) => name || address || "(unknown sender)";

/** Mailboxes write dates in many ways. */
export function formatInboxTime(text: string): string {
  const date = new Date(text);
  return Number.isNaN(date.getTime()) ? text.slice(0, 16) : formatIsoMinute(date.toISOString());
}

/** The name under which a letter's file is saved: it has no folders in it. */
export const savedName = (name: string) => name.replace(/[\\/\r\n"]/g, "_") || "attachment";

/** Where the mailbox opens in the member's web mail, and that service's name. */
export function webMailOf({ open }: Pick<BusinessFolders, "open">): { service: string; link: string } | undefined {
  const outlook = safeMailLink(open.outlook);
  if (outlook) return { service: "OUTLOOK", link: outlook };
  const gmail = safeMailLink(open.gmail);
  return gmail ? { service: "GMAIL", link: gmail } : undefined;
}

/** Why the inbox can't be shown at all: a sentence, or "" where nothing is said; undefined for any other failure. */
export function whyClosed(failure: unknown): string | undefined {
  if (!(failure instanceof HouseRefusal)) return undefined;
  if (failure.status === 403 || failure.status === 404) return "";
  if (failure.status !== 409) return undefined;
  return failure.message === "turn on business inbox"
    ? "Turn on “Use this mailbox for my business email” on your mailbox card to read it here."
    : failure.message;
}
