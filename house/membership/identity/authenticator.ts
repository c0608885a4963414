import { randomInt } from "node:crypto";
import { hashRaw } from "@node-rs/argon2";
import { Secret, TOTP } from "otpauth";
import { isoNow, newId, type Store } from "../../store";
import { countAttempt, forgetAttempts } from "./attempts";

interface Factor {
  id: string;
  secret: string;
  /** The time step of the last accepted code, so that no code works twice. */
  last_step: number | null;
}

export function authenticatorTables(store: Store): void {
  store.createTables(`
    create table if not exists authenticators (
      id text primary key, member_id text not null unique references members(id), secret text not null,
      label text not null, confirmed integer not null default 0, last_step integer);
    create table if not exists backup_codes (
      member_id text not null references members(id), hash text not null, used_at text);
  `);
}

const findFactor = (store: Store, memberId: string, confirmed: 0 | 1) =>
  store.first<Factor>(
    "select id, secret, last_step from authenticators where member_id = ? and confirmed = ?",
    memberId,
    confirmed,
  );

export const hasTwoFactor = (store: Store, memberId: string) => findFactor(store, memberId, 1) !== undefined;

/** A new authenticator in place of an earlier one. It counts once it is confirmed. */
export function addAuthenticator(
  store: Store,
  memberId: string,
  { label = "Authenticator", secret = new Secret().base32, confirmed = false } = {},
): { id: string; secret: string } {
  const id = newId("factor");
  store.inTransaction(() => {
    removeAuthenticator(store, memberId);
    store.insert("authenticators", { id, member_id: memberId, secret, label, confirmed });
  });
  return { id, secret };
}

export function removeAuthenticator(store: Store, memberId: string): void {
  store.run("delete from authenticators where member_id = ?", memberId);
  store.run("delete from backup_codes where member_id = ?", memberId);
}

/** Accepts a code of the moment, or of the half minute before or after, once. */
function acceptTimedCode(store: Store, factor: Factor, code: string): boolean {
  const totp = new TOTP({ secret: factor.secret });
  const timestamp = Date.now();
  const offset = totp.validate({ token: code, timestamp, afterCounter: factor.last_step });
  if (offset === null) return false;
  const step = totp.counter({ timestamp }) + offset;
  store.run("update authenticators set last_step = ? where id = ?", step, factor.id);
  return true;
}

/** Slow to compute and the same for the same member, so that one digest finds the code among the member's ten. */
async function backupCodeHash(memberId: string, code: string): Promise<string> {
  const digest = await hashRaw(code.replace(/[\s-]/g, ""), { salt: Buffer.from(memberId) });
  return digest.toString("base64url");
}

async function acceptBackupCode(store: Store, memberId: string, code: string): Promise<boolean> {
  const hash = await backupCodeHash(memberId, code);
  const used = store.run(
    "update backup_codes set used_at = ? where member_id = ? and hash = ? and used_at is null",
    isoNow(),
    memberId,
    hash,
  );
  return used > 0;
}

/** Digits alone, as phones show a keypad for them. */
const newBackupCode = () =>
  String(randomInt(100_000_000))
    .padStart(8, "0")
    .replace(/^\d{4}/, "$&-");

/** Switches two-factor on when the code is right, and gives the backup codes this once. */
export async function confirmAuthenticator(
  store: Store,
  memberId: string,
  factorId: string,
  code: string,
): Promise<string[] | undefined> {
  const factor = findFactor(store, memberId, 0);
  if (factor?.id !== factorId || !acceptTimedCode(store, factor, code)) return undefined;
  const codes = Array.from({ length: 10 }, newBackupCode);
  const hashes = await Promise.all(codes.map((each) => backupCodeHash(memberId, each)));
  store.inTransaction(() => {
    store.run("update authenticators set confirmed = 1 where id = ?", factor.id);
    for (const hash of hashes) store.insert("backup_codes", { member_id: memberId, hash });
  });
  return codes;
}

export const backupCodesLeft = (store: Store, memberId: string) =>
  store.first<{ left: number }>(
    "select count(*) as left from backup_codes where member_id = ? and used_at is null",
    memberId,
  )?.left ?? 0;

/** Whether a code of the member's authenticator, or a backup code, is right. It works once. */
export async function acceptSecondFactor(store: Store, memberId: string, given: string): Promise<boolean> {
  const factor = findFactor(store, memberId, 1);
  if (!factor) return false;
  const what = `two-factor ${memberId}`;
  countAttempt(store, what, 423, "Too many wrong codes. Please wait a quarter of an hour.");
  const code = given.replace(/\s/g, "");
  const right = /^\d{6}$/.test(code)
    ? acceptTimedCode(store, factor, code)
    : await acceptBackupCode(store, memberId, code);
  if (right) forgetAttempts(store, what);
  return right;
}
