import { createHash, randomBytes } from "node:crypto";
import { isoIn, isoNow, type Store } from "./store";

/*
 * Links, tickets and challenges that work once and expire. Only their digests are kept.
 */

export interface TokenFacts<Data = Record<string, unknown>> {
  /** The id of the member, the seat or the other record that the token is for. */
  subject: string;
  /** What its purpose needs when the token is used. */
  data: Data;
  expires_at: string;
}

export function tokenTables(store: Store): void {
  store.createTables(`
    create table if not exists tokens (
      digest text primary key, purpose text not null, subject text not null, data text not null,
      expires_at text not null, spent_at text);
  `);
}

const digestOf = (token: string) => createHash("sha256").update(token).digest("base64url");

export function makeToken(
  store: Store,
  purpose: string,
  { subject = "", data = {}, minutes }: { subject?: string; data?: object; minutes: number },
): string {
  const token = randomBytes(24).toString("base64url");
  store.insert("tokens", {
    digest: digestOf(token),
    purpose,
    subject,
    data: JSON.stringify(data),
    expires_at: isoIn(minutes),
  });
  return token;
}

function readRow<Data>(row: TokenFacts<string> | undefined): TokenFacts<Data> | undefined {
  return row && { ...row, data: JSON.parse(row.data) };
}

/** What a token says while it can still be used. Reading doesn't use it up. */
export function readToken<Data = Record<string, unknown>>(
  store: Store,
  purpose: string,
  token: string,
): TokenFacts<Data> | undefined {
  return readRow(
    store.first(
      `select subject, data, expires_at from tokens
        where digest = ? and purpose = ? and spent_at is null and expires_at > ?`,
      digestOf(token),
      purpose,
      isoNow(),
    ),
  );
}

/** Uses a token up and tells what it said; undefined when it was used before or has expired. */
export function spendToken<Data = Record<string, unknown>>(
  store: Store,
  purpose: string,
  token: string,
): TokenFacts<Data> | undefined {
  const facts = readToken<Data>(store, purpose, token);
  if (facts) store.run("update tokens set spent_at = ? where digest = ?", isoNow(), digestOf(token));
  return facts;
}

/** The newest usable token of a purpose for one subject, without the token itself. */
export function latestToken<Data = Record<string, unknown>>(
  store: Store,
  purpose: string,
  subject: string,
): TokenFacts<Data> | undefined {
  return readRow(
    store.first(
      `select subject, data, expires_at from tokens
        where purpose = ? and subject = ? and spent_at is null and expires_at > ? order by rowid desc limit 1`,
      purpose,
      subject,
      isoNow(),
    ),
  );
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
