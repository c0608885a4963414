import { tabStorage } from "../../shell/browserStorage";
import { CHUNK_RELOADED_KEY, isMissingPart, reloadOnceFor } from "../../shell/startup/chunkReloadGuard";

export type ChartLibrary = typeof import("./chartEngine");

/** This loader's own line among the failures that a reload has answered. */
const RELOAD_MARK = "chart-library";

/** After a success the next deployment may be answered with a reload again; the other parts' lines stay. */
function forgetReload(): void {
  const answered = tabStorage.read(CHUNK_RELOADED_KEY)?.split("\n") ?? [];
  const others = answered.filter((line) => line !== RELOAD_MARK && line !== "1");
  if (others.length === answered.length) return;
  if (others.length) tabStorage.write(CHUNK_RELOADED_KEY, others.join("\n"));
  else tabStorage.remove(CHUNK_RELOADED_KEY);
}

/** Loads the library once for everyone who asks; after a failure the next one who asks tries again. */
export function chartLibraryLoader(load: () => Promise<ChartLibrary>): () => Promise<ChartLibrary> {
  let loading: Promise<ChartLibrary> | undefined;
  return () => {
    loading ??= load().then(
      (library) => {
        forgetReload();
        return library;
      },
      (failure: unknown) => {
        loading = undefined;
        if (isMissingPart(failure)) void reloadOnceFor(RELOAD_MARK);
        throw failure;
      },
    );
    return loading;
  };
}

/** The chart library, fetched when the page draws its first chart. */
export const loadChartLibrary = chartLibraryLoader(() => import("./chartEngine"));
