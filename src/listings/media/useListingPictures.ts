/*
 * Loads the thumbnails of a listing side by side and hands back those that have arrived, in the
 * order of the items. Each arrival, failed or not, updates one state tagged with the paths it
 * belongs to.
 */
import { useEffect, useState } from "react";
import type { ListingMediaItem } from "../listingRecord";
import { loadListingMedia } from "./listingMedia";

const MOST_LOADED = 12;

export interface ListingPicture extends ListingMediaItem {
  /** An address of bytes in this page. */
  url: string;
}

/** The first pictures of a listing, in their order however they arrive; what can't be loaded is left out. */
export function useListingPictures(items: readonly ListingMediaItem[], most = MOST_LOADED) {
  const wanted = items.slice(0, most);
  // A string compares by value, so a new array with the same paths doesn't start the loading
  // again.
  const key = wanted.map(({ url_path }) => url_path).join("\n");
  const [shown, setShown] = useState({ key, pictures: new Map<string, string>(), ended: 0 });

  useEffect(() => {
    let isCurrent = true;
    const pictures = new Map<string, string>();
    let ended = 0;
    for (const path of key.split("\n").filter(Boolean)) {
      const arrive = (url: string) => {
        if (!isCurrent) return;
        // Failures count as well, or `loading` would never end.
        ended += 1;
        if (url) pictures.set(path, url);
        setShown({ key, pictures: new Map(pictures), ended });
      };
      loadListingMedia({ url: path }, { variant: "thumb" }).then(
        ({ url }) => arrive(url),
        () => arrive(""),
      );
    }
    return () => {
      isCurrent = false;
    };
  }, [key]);

  // After the paths change, the state still holds the former ones until something arrives; the key
  // keeps them from being shown.
  const { pictures, ended } = shown.key === key ? shown : { pictures: new Map<string, string>(), ended: 0 };
  return {
    pictures: wanted.flatMap((item): ListingPicture[] => {
      const url = pictures.get(item.url_path);
      return url ? [{ ...item, url }] : [];
    }),
    loading: ended < wanted.length,
  };
}
