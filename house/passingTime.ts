import type { Store } from "./store";

const A_DAY = 24 * 3_600_000;

/** Every day and every time that a record holds as a text of its own. */
const dates = /"(\d{4}-\d{2}-\d{2})(T\d{2}:\d{2}[\d:.]*(?:Z|[+-]\d{2}:\d{2})?)?"/g;

const earlier = (record: string, days: number) =>
  record.replace(dates, (written, day: string, time = "") => {
    const at = Date.parse(day);
    return Number.isNaN(at) ? written : `"${new Date(at - days * A_DAY).toISOString().slice(0, 10)}${time}"`;
  });

/**
 * Lets days pass at once: whatever the House's records tell happened that much earlier, and what was to end has ended.
 * With an account it is that seat's records of these kinds alone.
 */
export function letDaysPass(store: Store, days: number, of?: { account_id: string; kinds: readonly string[] }): void {
  const records = store.all<{ position: number; record: string }>(
    `select position, record from records where ? = '' or (account_id = ? and kind in (select value from json_each(?)))`,
    of?.account_id ?? "",
    of?.account_id ?? "",
    JSON.stringify(of?.kinds ?? []),
  );
  store.inTransaction(() => {
    for (const { position, record } of records) {
      store.run("update records set record = ? where position = ?", earlier(record, days), position);
    }
  });
}
