/**
 * Keeps the entries used last. What it lets go of releases its address of bytes in this page; `ownAddress` tells which
 * one an entry owns, "" for none.
 */
export function addressCache<Entry>(limit: number, ownAddress: (entry: Entry) => string) {
  /** Least recently used first. */
  const entries = new Map<string, Entry>();
  const release = (entry: Entry) => {
    const address = ownAddress(entry);
    if (address) URL.revokeObjectURL(address);
  };

  return {
    get(key: string): Entry | null {
      const entry = entries.get(key);
      if (!entry) return null;
      entries.delete(key);
      entries.set(key, entry);
      return entry;
    },
    put(key: string, entry: Entry): void {
      const old = entries.get(key);
      if (old && ownAddress(old) !== ownAddress(entry)) release(old);
      entries.delete(key);
      entries.set(key, entry);
      for (const [oldest, unused] of entries) {
        if (entries.size <= limit) break;
        entries.delete(oldest);
        release(unused);
      }
    },
    clear(): void {
      for (const entry of entries.values()) release(entry);
      entries.clear();
    },
  };
}
