interface HouseThreadsPage<Thread> {
  threads: readonly Thread[];
  /** Where the next page begins. */
  next?: string | null;
}

const MOST_PAGES = 10;

/** Reads the member's letters with the House from a cursor on. A page may be empty though others follow. */
export async function loadHouseThreadsPage<Thread>(
  api: { threads: (cursor?: string | null) => Promise<HouseThreadsPage<Thread>> },
  cursor?: string | null,
): Promise<HouseThreadsPage<Thread>> {
  let page = await api.threads(cursor);
  for (let read = 1; read < MOST_PAGES && page.threads.length === 0 && page.next; read += 1) {
    page = await api.threads(page.next);
  }
  return page;
}

/** Reads as many letters as the member has before them, or all that there are. */
export async function loadHouseThreads<Thread>(
  api: Parameters<typeof loadHouseThreadsPage<Thread>>[0],
  shown: number,
): Promise<HouseThreadsPage<Thread>> {
  let { threads, next } = await loadHouseThreadsPage(api);
  while (next && threads.length < shown) {
    const page = await loadHouseThreadsPage(api, next);
    if (page.threads.length === 0) break;
    threads = [...threads, ...page.threads];
    next = page.next;
  }
  return { threads, next };
}

/** Names one reply, so that the House sends it once however often it is asked to. */
export function newReplyRequestKey(): string {
  // Browsers keep this from pages that aren't served securely.
  if (typeof crypto.randomUUID === "function") return crypto.randomUUID();
  const letters = Array.from({ length: 10 }, () => Math.floor(Math.random() * 36).toString(36)).join("");
  return `rk-${Date.now().toString(36)}-${letters}`;
}
