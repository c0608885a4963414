import { useSyncExternalStore } from "react";
import { type LiveValue, liveValue } from "../../shell/liveValue";
import type { BookRecord } from "./bookRecords";
import type { DeskBook } from "./deskBook";

/** One slice of the desk's book, for the screen that shows it: a value that lies in the record, or a plain one. */
export const useBook = <Slice>(book: DeskBook, select: (record: BookRecord) => Slice): Slice =>
  useSyncExternalStore(book.subscribe, () => select(book.get()));

const written = new WeakMap<DeskBook, Map<string, LiveValue<unknown>>>();

/** What an officer has begun to write lies beside the book, by its key: it waits there while they look at another screen. */
export function useWritten<Text>(
  book: DeskBook,
  key: string,
  nothing: Text,
): [text: Text, write: (change: (now: Text) => Text) => Text] {
  const texts = written.get(book) ?? new Map<string, LiveValue<unknown>>();
  written.set(book, texts);
  const value = (texts.get(key) ?? liveValue<unknown>(nothing)) as LiveValue<Text>;
  texts.set(key, value as LiveValue<unknown>);
  const write = (change: (now: Text) => Text) => {
    value.set(change(value.get()));
    return value.get();
  };
  return [useSyncExternalStore(value.subscribe, value.get), write];
}
