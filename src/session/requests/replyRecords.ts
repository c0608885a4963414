import { asList, asNumber, asRecord, asText, firstId, firstText, type ReplyRecord } from "./replyFields";

/**
 * A reply's record is declared once, as its reader; the type follows:
 *
 *     const readSeat = record({ account_id: asId, portal: asText, is_current: asTrue });
 *     type Seat = ReturnType<typeof readSeat>;
 *
 * Readers are lenient, for members may be missing or of another kind. Each also gets the record that its member is in.
 */
export type Reader<Value> = (value: unknown, record: ReplyRecord) => Value;

type Fields = Record<string, Reader<unknown>>;
type Maybe<Given extends Fields> = {
  [Name in keyof Given]: undefined extends ReturnType<Given[Name]> ? Name : never;
}[keyof Given];
/** A member that may be undefined may also be left out, so that records are easily written by hand. */
type RecordOf<Given extends Fields> = {
  [Name in Exclude<keyof Given, Maybe<Given>>]: ReturnType<Given[Name]>;
} & { [Name in Maybe<Given>]?: ReturnType<Given[Name]> };

export function record<Given extends Fields>(fields: Given): (value: unknown) => RecordOf<Given> {
  const readers = Object.entries(fields);
  return (value) => {
    const given = asRecord(value);
    return Object.fromEntries(readers.map(([name, read]) => [name, read(given[name], given)])) as RecordOf<Given>;
  };
}

/** An id: a text, or a number as text. */
export const asId = (value: unknown): string => firstId({ value }, "value");

/** An id, undefined when there is none. */
export const maybeId = (value: unknown): string | undefined => asId(value) || undefined;

/** A file's name in whole letters, without what turns them round: a program could pass for a paper. */
export const asFileName = (value: unknown): string =>
  asText(value)
    .normalize()
    .replace(/[\u202a-\u202e\u2066-\u2069]/g, "");

/** Only `true` is true. */
export const asTrue = (value: unknown): boolean => value === true;

/** A number, 0 when there is none. */
export const asCount = (value: unknown): number => asNumber(value) ?? 0;

/** A text, undefined when there is none. */
export const maybeText = (value: unknown): string | undefined => asText(value) || undefined;

/** The first of these members that holds a text, for a member with several names. */
export const textOf =
  (...members: string[]): Reader<string> =>
  (_value, given) =>
    firstText(given, ...members);

/** A list whose every entry is read alike. */
export const listOf =
  <Value>(read: (value: unknown, record: ReplyRecord) => Value): Reader<Value[]> =>
  (value, given) =>
    asList(value).map((each) => read(each, given));

/** One of a few texts, the first of them when it is none. */
export const oneOf =
  <const Choice extends string>(...choices: readonly [Choice, ...Choice[]]): Reader<Choice> =>
  (value) =>
    choices.find((choice) => choice === value) ?? choices[0];
