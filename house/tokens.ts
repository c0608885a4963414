import { createHash, randomBytes } from "node:crypto";
import { isoIn, isoNow, type Store } from "./store";

/*
 * Links, tickets and challenges that work once and expire. Only their digests are kept.
 */

export interface TokenFacts {
  /** Whom it is for: a member's, a seat's or another record's id. */
  subject: string;
  /** Whatever its purpose needs to remember. */
  data: Record<string, unknown>;
  expires_at: string;
}

export function tokenTables(store: Store): void {
  store.tables(`
    create table if not exists tokens (
      digest text primary key, purpose text not null, subject text not null, data text not null,
      expires_at text not null, spent_at text);
  `);
}

const digestOf = (token: string) => createHash("sha256").update(token).digest("base64url");

export function makeToken(
  store: Store,
  purpose: string,
  { subject = "", data = {}, minutes }: { subject?: string; data?: Record<string, unknown>; minutes: number },
): string {
  const token = randomBytes(24).toString("base64url");
  store.run(
    "insert into tokens (digest, purpose, subject, data, expires_at) values (?, ?, ?, ?, ?)",
    digestOf(token),
    purpose,
    subject,
    JSON.stringify(data),
    isoIn(minutes),
  );
  return token;
}

/** What a token says while it can still be used. Reading doesn't use it up. */
export function readToken(store: Store, purpose: string, token: string): TokenFacts | undefined {
  const found = store.first<{ subject: string; data: string; expires_at: string }>(
    "select subject, data, expires_at from tokens where digest = ? and purpose = ? and spent_at is null and expires_at > ?",
    digestOf(token),
    purpose,
    isoNow(),
  );
  return found && { ...found, data: JSON.parse(found.data) };
}

/** Uses a token up and tells what it said; undefined when it was used before or has expired. */
export function spendToken(store: Store, purpose: string, token: string): TokenFacts | undefined {
  const facts = readToken(store, purpose, token);
  if (facts) store.run("update tokens set spent_at = ? where digest = ?", isoNow(), digestOf(token));
  return facts;
}

/** Ends every unused token of a purpose for one subject, as when a newer link takes its place. */
export function withdrawTokens(store: Store, purpose: string, subject: string): void {
  store.run(
    "update tokens set spent_at = ? where purpose = ? and subject = ? and spent_at is null",
    isoNow(),
    purpose,
    subject,
  );
}
