import { asList } from "../../session/requests/replyFields";
import { plainText, recordOrNull } from "./payloadFields";

type BriefFigure = string | number | boolean;

/** The corporate project brief as the reply wrote it, cut to size; what its members mean is the corporate desk's. */
export type BriefDirective = Record<string, BriefFigure | (BriefFigure | Record<string, BriefFigure>)[]>;

function readFigure(value: unknown, length: number): BriefFigure | null {
  if (typeof value === "string") return value.slice(0, length);
  return typeof value === "number" || typeof value === "boolean" ? value : null;
}

/** The first members of a record that `read` accepts. */
function readMembers<Value>(record: object, count: number, nameLength: number, read: (value: unknown) => Value | null) {
  const members = Object.entries(record)
    .slice(0, count)
    .flatMap(([name, value]): [string, Value][] => {
      const kept = read(value);
      return kept === null ? [] : [[name.slice(0, nameLength), kept]];
    });
  return Object.fromEntries(members);
}

function readListEntry(entry: unknown): BriefFigure | Record<string, BriefFigure> {
  const record = recordOrNull(entry);
  return record ? readMembers(record, 12, 30, (value) => readFigure(value, 600)) : plainText(entry).slice(0, 400);
}

export function readBrief(payload: unknown): BriefDirective | null {
  const brief = readMembers(recordOrNull(payload) ?? {}, 40, 40, (value) =>
    Array.isArray(value) ? asList(value).slice(0, 24).map(readListEntry) : readFigure(value, 2400),
  );
  return Object.keys(brief).length > 0 ? brief : null;
}
