/** One line of what has happened in the terminal. Lines are only ever added. */
export interface LedgerEvent {
  id: string;
  ts: number;
  actor: string;
  /** Dotted, such as "message.sent". */
  type: string;
  detail: string;
}

export const SEED_TIME = Date.now();

/** A few letters and digits that nothing else in the page has. */
export const freshId = (length = 7): string =>
  Array.from(crypto.getRandomValues(new Uint8Array(length)), (byte) => (byte % 36).toString(36)).join("");

export const makeLedgerEvent = (actor: string, type: string, detail: string, age = 0): LedgerEvent => ({
  id: freshId(),
  ts: (age ? SEED_TIME : Date.now()) - age,
  actor,
  type,
  detail,
});
