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

const isTexts = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every((each) => typeof each === "string");

/**
 * Choices, each taken or not, that were changed here while others have changed them: what either has taken is there, and
 * what either has taken back isn't.
 */
export function bothChosen<Choice>(
  now: readonly Choice[],
  chosen: readonly Choice[],
  begun: readonly Choice[],
): Choice[] {
  if (isSame(chosen, begun)) return [...now];
  const isTakenBack = (choice: Choice) => begun.includes(choice) && !(now.includes(choice) && chosen.includes(choice));
  return [...new Set([...chosen, ...now])].filter((choice) => !isTakenBack(choice));
}

/**
 * A record as it is at the House by now, with what was edited here since it was `begun`: both windows keep their words,
 * and lists of texts are choices.
 */
export const editedOver = <Fields extends object>(now: Fields, edited: Fields, begun: Fields): Fields =>
  Object.fromEntries(
    Object.entries(edited).map(([name, value]) => {
      const field = name as keyof Fields;
      const [there, before]: unknown[] = [now[field], begun[field]];
      if (isTexts(value) && isTexts(there) && isTexts(before)) return [name, bothChosen(there, value, before)];
      return [name, isSame(value, before) ? there : value];
    }),
  ) as Fields;

/** Entries that stand one after another in two lists. */
interface Run {
  at: number;
  place: number;
  length: number;
}
interface Reached {
  at: number;
  runs: { last: Run; before: Reached["runs"] } | undefined;
}

/** A text with more changed lines counts as written anew between its first and its last ones: to compare all would take long. */
const MOST_CHANGES = 1000;

/** What two lists have in common, in its order. A few changes are found at once, however long the lists are. */
function commonRuns(one: readonly string[], other: readonly string[]): Run[] {
  const runFrom = (at: number, place: number): Run => {
    let length = 0;
    while (at + length < one.length && place + length < other.length && one[at + length] === other[place + length]) {
      length += 1;
    }
    return { at, place, length };
  };
  // How far so many changes lead, for each distance between the places in both.
  const furthest = new Map<number, Reached>([[1, { at: 0, runs: undefined }]]);
  for (let changes = 0; changes <= MOST_CHANGES; changes += 1) {
    for (let apart = -changes; apart <= changes; apart += 2) {
      const [less, more] = [furthest.get(apart - 1), furthest.get(apart + 1)];
      const isAdded = more && !(less && less.at >= more.at);
      const at = isAdded ? more.at : (less?.at ?? 0) + 1;
      const before = (isAdded ? more : less)?.runs;
      const last = runFrom(at, at - apart);
      const reached = { at: at + last.length, runs: last.length > 0 ? { last, before } : before };
      furthest.set(apart, reached);
      if (reached.at < one.length || reached.at - apart < other.length) continue;
      const runs: Run[] = [];
      for (let each = reached.runs; each; each = each.before) runs.push(each.last);
      return runs.reverse();
    }
  }
  const first = runFrom(0, 0);
  const most = Math.min(one.length, other.length) - first.length;
  let length = 0;
  while (length < most && one.at(-1 - length) === other.at(-1 - length)) length += 1;
  return [first, { at: one.length - length, place: other.length - length, length }];
}

/** Of each entry that was `begun` whether it is still there `now`, and what is new before it, or at the end. */
function changesOf(begun: readonly string[], now: readonly string[]) {
  const kept = new Set<number>();
  const added = new Map<number, readonly string[]>();
  let [at, place] = [0, 0];
  for (const run of [...commonRuns(begun, now), { at: begun.length, place: now.length, length: 0 }]) {
    if (run.place > place) added.set(at, now.slice(place, run.place));
    [at, place] = [run.at + run.length, run.place + run.length];
    for (let each = run.at; each < at; each += 1) kept.add(each);
  }
  return { kept, added };
}

/** What comes after the entries with which both have begun alike. */
function beyond(there: readonly string[], own: readonly string[]): readonly string[] {
  let next = 0;
  const other = own.findIndex((entry) => {
    next = there.indexOf(entry, next) + 1;
    return next === 0;
  });
  return other < 0 ? [] : own.slice(other);
}

/**
 * A list of lines, or a text by its lines, that was edited here while others have changed it: what either has added is
 * there in its place, and what either has taken away isn't. A line that both have changed is there twice.
 */
export function bothEdited(now: readonly string[], edited: readonly string[], begun: readonly string[]): string[] {
  if (isSame(now, begun)) return [...edited];
  const [theirs, own] = [changesOf(begun, now), changesOf(begun, edited)];
  return [...begun, ""].flatMap((entry, at) => {
    const there = theirs.added.get(at) ?? [];
    const fresh = beyond(there, own.added.get(at) ?? []);
    return [...there, ...fresh, ...(theirs.kept.has(at) && own.kept.has(at) ? [entry] : [])];
  });
}
