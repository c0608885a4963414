import { useMemo } from "react";
import { useLoaded } from "../../session/loading/useLoaded";
import { docApi } from "../../vault/sharedDocApi";

async function lookUp(id: string) {
  const meta = await docApi.meta(id).catch(() => undefined);
  // What can't be looked up counts as a picture without a name.
  const { ext = "", name, title = "" } = meta ?? {};
  return { id, name: name || title, isPage: /^html?$/i.test(ext), isUnread: !meta };
}

/** What the desk has released with an invitation: previews written as pages, and pictures. Undefined until it is known. */
export function useReleasedMedia(ids: readonly string[]) {
  const { answer, reload } = useLoaded(ids.join(" ") || null, () => Promise.all(ids.map(lookUp)));
  const released = ids.length > 0 ? answer : undefined;
  const isKnown = ids.length === 0 || released !== undefined;
  return useMemo(
    () =>
      isKnown
        ? {
            previews: released?.filter(({ isPage }) => isPage) ?? [],
            pictures: released?.filter(({ isPage }) => !isPage) ?? [],
            /** There where some couldn't be looked up. */
            readAgain: released?.some(({ isUnread }) => isUnread) ? reload : undefined,
          }
        : undefined,
    [released, isKnown, reload],
  );
}
