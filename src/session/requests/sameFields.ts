/** Whether two values say the same as JSON. */
export const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);

/** Nothing is an empty text. Spaces and line breaks don't count: on its way a text may lose some, or get others. */
const lettersOf = (value: unknown) =>
  JSON.stringify(value, (_name, each) => (typeof each === "string" ? each.replace(/\s+/g, "") : (each ?? "")));

/** Whether a record of the House says all that was sent, as far as it has such fields. */
export const holdsAll = (record: object, sent: object): boolean =>
  Object.entries({ ...record }).every(
    ([name, value]) => !(name in sent) || lettersOf(value) === lettersOf(sent[name as keyof typeof sent]),
  );

/** A record as it is at the House by now, with what was edited here since it was `begun`: both windows keep their words. */
export const editedOver = <Fields extends object>(now: Fields, edited: Fields, begun: Fields): Fields =>
  Object.fromEntries(
    Object.entries(edited).map(([name, value]) => {
      const field = name as keyof Fields;
      return [name, isSame(value, begun[field]) ? now[field] : value];
    }),
  ) as Fields;

/** Of each entry that was `begun` whether it is still there `now`, and what is new before it, or at the end. */
function changesOf(begun: readonly string[], now: readonly string[]) {
  // How many entries both have in common, in their order, from these two places on.
  const counts = [...begun, ""].map(() => new Uint16Array(now.length + 1));
  const common = (at: number, place: number) => counts[at]?.[place] ?? 0;
  for (const [at, row] of [...counts.entries()].slice(0, -1).reverse()) {
    for (let place = now.length - 1; place >= 0; place--) {
      row[place] =
        begun[at] === now[place]
          ? common(at + 1, place + 1) + 1
          : Math.max(common(at + 1, place), common(at, place + 1));
    }
  }
  const kept = new Set<number>();
  const added = [...begun, ""].map((): string[] => []);
  let at = 0;
  let place = 0;
  while (place < now.length) {
    const entry = now[place] ?? "";
    const most = common(at, place);
    if (at < begun.length && begun[at] === entry) {
      kept.add(at);
      at += 1;
      place += 1;
    } else if (common(at, place + 1) < most) at += 1;
    else {
      added[at]?.push(entry);
      place += 1;
      // It has taken the place of the one that was there.
      if (at < begun.length && common(at + 1, place) === most) at += 1;
    }
  }
  return { kept, added };
}

/**
 * The same for a list, or a text by its lines: what either has added is there, and what either has taken away isn't. An
 * entry that both have changed is there twice.
 */
export function bothEdited(now: readonly string[], edited: readonly string[], begun: readonly string[]): string[] {
  if (isSame(now, begun)) return [...edited];
  const [theirs, own] = [changesOf(begun, now), changesOf(begun, edited)];
  return [...begun, ""].flatMap((entry, at) => {
    const there = theirs.added[at] ?? [];
    const fresh = own.added[at]?.filter((each) => !there.includes(each)) ?? [];
    return [...there, ...fresh, ...(theirs.kept.has(at) && own.kept.has(at) ? [entry] : [])];
  });
}
