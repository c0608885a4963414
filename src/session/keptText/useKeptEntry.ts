import { fieldsOf } from "../../ui/fields/useEntry";
import { parsedRecord } from "../requests/replyFields";
import { changeKeptText, useKeptText } from "./useKeptText";

/**
 * What a form holds, as `useEntry` has it, kept by its key as `useKeptText` keeps words: it waits for its record until it
 * is sent. `fresh` is what an empty form holds, and stands for whatever the member hasn't `changed`: a price that the House
 * proposes follows the House. All members can be written as JSON.
 */
export function useKeptEntry<Entry extends object>(key: string, fresh: Entry) {
  const [text, , clear] = useKeptText(key);
  const changed = parsedRecord(text) as Partial<Entry>;
  const entry: Entry = { ...fresh, ...changed };
  const change = (changes: Partial<Entry>) =>
    changeKeptText(key, (now) => JSON.stringify({ ...parsedRecord(now), ...changes }));
  return { entry, changed, field: fieldsOf(entry, change), change, clear };
}
