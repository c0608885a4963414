const GROUP_SIZE = 25;

export interface ThreadGroup {
  key: number;
  ids: readonly string[];
}

/** A thread's messages in groups. Each keeps its group, whatever is put before, between or behind them. */
export interface GroupedThread {
  ids: readonly string[];
  groups: readonly ThreadGroup[];
  /** A number for each message, rising; those put before the first one count downwards. */
  places: ReadonlyMap<string, number>;
}

function placeMessages(ids: readonly string[], before: ReadonlyMap<string, number>): Map<string, number> {
  const known = ids.findIndex((id) => before.has(id));
  let last = known < 0 ? -1 : (before.get(ids[known] ?? "") ?? 0) - known - 1;
  return new Map(
    ids.map((id) => {
      last = Math.max(last, before.get(id) ?? last + 1);
      return [id, last];
    }),
  );
}

const isSame = (one: readonly string[], other: readonly string[]) =>
  one.length === other.length && one.every((id, at) => id === other[at]);

/** Groups a thread's messages. A group of `before` in which nothing changed is the same one again. */
export function groupThread(ids: readonly string[], before?: GroupedThread): GroupedThread {
  const places = placeMessages(ids, before?.places ?? new Map());
  const members = new Map<number, string[]>();
  for (const [id, place] of places) {
    const key = Math.floor(place / GROUP_SIZE);
    const group = members.get(key);
    if (group) group.push(id);
    else members.set(key, [id]);
  }
  const earlier = new Map(before?.groups.map((group) => [group.key, group]));
  const groups = [...members].map(([key, grouped]) => {
    const group = earlier.get(key);
    return group && isSame(group.ids, grouped) ? group : { key, ids: grouped };
  });
  return { ids, groups, places };
}
