import { useState } from "react";
import { asText } from "../../session/replyFields";
import { useHouseEvent } from "../../shell/useHouseEvent";
import { compareListingsKey, readStoredList, savedListingsKey, writeStoredList } from "../memberLists";

const MOST_COMPARED = 4;
const refsIn = (key: string) => readStoredList(key).map(asText).filter(Boolean);

/** The member's shortlist and comparison. Another tab may have changed them, so each change begins from what is stored. */
export function useMemberLists() {
  const [saved, setSaved] = useState(() => refsIn(savedListingsKey()));
  const [compared, setCompared] = useState(() => refsIn(compareListingsKey()));
  // Somebody else may have signed in.
  useHouseEvent("zq:clear-active-context", () => {
    setSaved(refsIn(savedListingsKey()));
    setCompared(refsIn(compareListingsKey()));
  });

  const change = (key: string, show: (refs: string[]) => void, step: (refs: string[]) => string[]) => {
    const next = step(refsIn(key));
    writeStoredList(key, next);
    show(next);
    return next;
  };
  const without = (ref: string) => (refs: string[]) => refs.filter((each) => each !== ref);
  return {
    saved,
    compared,
    save: (ref: string) => change(savedListingsKey(), setSaved, (refs) => [...without(ref)(refs), ref]),
    toggleSaved: (ref: string) =>
      change(savedListingsKey(), setSaved, (refs) => (refs.includes(ref) ? without(ref)(refs) : [...refs, ref])),
    /** Answers the list as it is then; the oldest makes room for a fifth. */
    compare: (ref: string) =>
      change(compareListingsKey(), setCompared, (refs) => [...without(ref)(refs).slice(1 - MOST_COMPARED), ref]),
    toggleCompared: (ref: string) =>
      change(compareListingsKey(), setCompared, (refs) =>
        refs.includes(ref) ? without(ref)(refs) : [...refs.slice(1 - MOST_COMPARED), ref],
      ),
    clearCompared: () => change(compareListingsKey(), setCompared, () => []),
  };
}
