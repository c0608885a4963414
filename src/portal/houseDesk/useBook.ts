import { useSyncExternalStore } from "react";
import type { BookRecord } from "./bookRecords";
import type { DeskBook } from "./deskBook";

/** One slice of the desk's book, for the screen that shows it: a value that lies in the record, or a plain one. */
export const useBook = <Slice>(book: DeskBook, select: (record: BookRecord) => Slice): Slice =>
  useSyncExternalStore(book.subscribe, () => select(book.get()));
