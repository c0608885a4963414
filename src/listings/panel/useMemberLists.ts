import { useState } from "react";
import { asText } from "../../session/requests/replyFields";
import { useHouseEvent } from "../../shell/useHouseEvent";
import { compareListingsKey, readStoredList, savedListingsKey, writeStoredList } from "../memberLists";

const MOST_COMPARED = 4;
const refsIn = (key: string) => readStoredList(key).map(asText).filter(Boolean);

/**
 * The member's shortlist and comparison. Another tab may have changed them, so each change begins from what is stored, and
 * says what is wanted: a toggle there would do the opposite of what its button reads here.
 */
export function useMemberLists() {
  const [saved, setSaved] = useState(() => refsIn(savedListingsKey()));
  const [compared, setCompared] = useState(() => refsIn(compareListingsKey()));
  /** Whether the comparison is on screen, once it holds something. */
  const [matrixShown, setMatrixShown] = useState(false);
  // Somebody else may have signed in.
  useHouseEvent("zq:clear-active-context", () => {
    setSaved(refsIn(savedListingsKey()));
    setCompared(refsIn(compareListingsKey()));
  });

  /** The same for all time, so that an entry is drawn again only when something in it has changed. */
  const [changes] = useState(() => {
    const change = (key: string, show: (refs: string[]) => void, step: (refs: string[]) => string[]) => {
      const next = step(refsIn(key));
      writeStoredList(key, next);
      show(next);
      return next;
    };
    const without = (ref: string) => (refs: string[]) => refs.filter((each) => each !== ref);
    /** The oldest makes room for a fifth. */
    const withAnother = (ref: string) => (refs: string[]) => [...without(ref)(refs).slice(1 - MOST_COMPARED), ref];
    return {
      save: (ref: string, isWanted = true) =>
        void change(savedListingsKey(), setSaved, (refs) => [...without(ref)(refs), ...(isWanted ? [ref] : [])]),
      compare: (ref: string, isWanted = true) => {
        const next = change(compareListingsKey(), setCompared, (isWanted ? withAnother : without)(ref));
        if (next.length > 0) setMatrixShown(true);
      },
      clearCompared: () => {
        change(compareListingsKey(), setCompared, () => []);
        setMatrixShown(false);
      },
      setMatrixShown,
    };
  });
  return { saved, compared, matrixShown: matrixShown && compared.length > 0, ...changes };
}

export type MemberLists = ReturnType<typeof useMemberLists>;
