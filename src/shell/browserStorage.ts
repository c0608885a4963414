/** The browser's storage without its exceptions: a private window or a full disk must never stop the page. */
export interface BrowserStorage {
  /** The stored text, or null when there is none or the storage refuses. */
  read(key: string): string | null;
  /** Answers whether the text reads back. Whatever reloads the page once per mark goes on only with a yes. */
  write(key: string, value: string): boolean;
  remove(key: string): void;
  keys(): string[];
  clear(): void;
}

function storageOver(open: () => Storage): BrowserStorage {
  const attempt = <Result>(step: (storage: Storage) => Result, otherwise: Result): Result => {
    try {
      return step(open());
    } catch {
      return otherwise;
    }
  };
  return {
    read: (key) => attempt((storage) => storage.getItem(key), null),
    write: (key, value) =>
      attempt((storage) => {
        storage.setItem(key, value);
        return storage.getItem(key) === value;
      }, false),
    remove: (key) => attempt((storage) => storage.removeItem(key), undefined),
    keys: () => attempt((storage) => Object.keys(storage), []),
    clear: () => attempt((storage) => storage.clear(), undefined),
  };
}

/** Kept for the browser profile and shared by every tab of the origin. */
export const lastingStorage = storageOver(() => window.localStorage);

/** Kept for one tab. */
export const tabStorage = storageOver(() => window.sessionStorage);
