import { isGiven, isRecord, type ReplyRecord } from "../../../session/requests/replyFields";

/** A district as the House's market view tells of it; its figures show as they come. */
export interface TapeEntry {
  name: string;
  avg_psf: unknown;
  growth_yoy: unknown;
  yield_pct: unknown;
}

/** The first that says something; nothing and zero pass to the next name. */
const firstOf = (record: ReplyRecord, ...names: string[]) => names.map((name) => record[name]).find(Boolean) ?? 0;

const entryOf = (name: unknown, record: ReplyRecord): TapeEntry => ({
  name: String(name),
  avg_psf: firstOf(record, "avg_psf", "price_per_sqft"),
  growth_yoy: firstOf(record, "growth_yoy", "capital_growth_pct", "growth"),
  yield_pct: firstOf(record, "yield_pct", "gross_yield_pct", "net_yield_pct"),
});

export function districtTape({ top_districts, districts }: ReplyRecord): TapeEntry[] {
  if (Array.isArray(top_districts)) {
    return top_districts.filter(isRecord).map((record) => ({
      name: String(record.name ?? ""),
      avg_psf: record.avg_psf ?? 0,
      growth_yoy: record.growth_yoy ?? 0,
      yield_pct: record.yield_pct ?? 0,
    }));
  }
  if (Array.isArray(districts)) {
    return districts
      .filter(isRecord)
      .map((record) => entryOf([record.name, record.district].find(isGiven) ?? "Prime District", record));
  }
  if (!isRecord(districts)) return [];
  return Object.entries(districts).map(([name, record]) => entryOf(name, isRecord(record) ? record : {}));
}
