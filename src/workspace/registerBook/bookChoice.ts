import { useState } from "react";

/** A filter of a book, or a tab. */
export interface BookChoice {
  id: string;
  label: string;
  count?: number | null;
}

/** A choice that the owner may hold. What the book keeps itself changes only while they don't. */
export function useChoice<Choice>(held: Choice | undefined, first: Choice) {
  const [own, setOwn] = useState(first);
  const choose = (choice: Choice) => {
    if (held === undefined) setOwn(choice);
  };
  return [held === undefined ? own : held, choose] as const;
}

export const wordsOf = ({ label, count }: BookChoice) =>
  count === undefined || count === null ? label : `${label} · ${count}`;

/** The id of the chosen record, which the owner may hold, or name by the record itself. */
export function useChosenId(held: string | null | undefined, itemId: string | null) {
  const [chosenId, choose] = useChoice(held === undefined && itemId !== null ? itemId : held, null);
  return [chosenId ?? itemId, choose] as const;
}
