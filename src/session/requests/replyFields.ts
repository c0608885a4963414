/** Lenient readers for what the back end sends: outside input, whose members may be missing or of another kind. */

import { withoutPiles } from "../../ui/formats/cutText";

export type ReplyRecord = Record<string, unknown>;

export function isRecord(value: unknown): value is ReplyRecord {
  return value !== null && typeof value === "object" && !Array.isArray(value);
}

export function asRecord(value: unknown): ReplyRecord {
  return isRecord(value) ? value : {};
}

export function asList(value: unknown): unknown[] {
  return Array.isArray(value) ? value : [];
}

/** A text that can be drawn; "" for anything else. */
export function asText(value: unknown): string {
  return typeof value === "string" ? withoutPiles(value) : "";
}

/** A finite number, also from a text that holds one. */
export function asNumber(value: unknown): number | undefined {
  const number = typeof value === "string" && value.trim() ? Number(value) : value;
  return typeof number === "number" && Number.isFinite(number) ? number : undefined;
}

/** Whether a value says anything; 0 and false do. */
export const isGiven = (value: unknown): boolean => value !== undefined && value !== null && value !== "";

/** The first of the named members that says anything, of whatever kind. */
export const firstGiven = (record: ReplyRecord, ...members: string[]): unknown =>
  members.map((member) => record[member]).find(isGiven);

/** The first of the named members that isn't missing; an empty text isn't. */
export const firstPresent = (record: ReplyRecord, ...members: string[]): unknown =>
  members.map((member) => record[member]).find((value) => value !== undefined && value !== null);

/** The first of the named members that is a non-empty text. */
export function firstText(record: ReplyRecord, ...members: string[]): string {
  for (const member of members) {
    const value = asText(record[member]);
    if (value) return value;
  }
  return "";
}

/** Half of a letter pair without the other. No address can name a record whose id holds one. */
const LONE_HALF = /\p{Surrogate}/u;

/** The first of the named members that can be an id: a non-empty text, or a number as text. */
export function firstId(record: ReplyRecord, ...members: string[]): string {
  for (const member of members) {
    const value = record[member];
    const id = typeof value === "number" ? String(value) : asText(value).trim();
    if (id && !LONE_HALF.test(id)) return id;
  }
  return "";
}

/** What a text holds as JSON; undefined when it holds none. */
export function parsedJson(text: string | null | undefined): unknown {
  // An exception is slow, and most of what is stored is empty.
  if (!text) return undefined;
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** The record that a text holds as JSON; an empty one when it holds none. */
export const parsedRecord = (text: string | null | undefined) => asRecord(parsedJson(text));

/** A reply's JSON as a record; an empty or unreadable body counts as an empty one. */
export async function readReply(reply: Response): Promise<ReplyRecord> {
  try {
    return asRecord(await reply.json());
  } catch {
    return {};
  }
}
