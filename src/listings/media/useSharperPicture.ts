import { useEffect, useState } from "react";
import { loadListingMedia } from "./listingMedia";
import type { ListingPicture } from "./useListingPictures";

/** An enlarged picture: what is there at once, then sharper. */
export function useSharperPicture({ url_path: path, url }: ListingPicture) {
  const [sharper, setSharper] = useState({ path, address: "" });

  useEffect(() => {
    let isCurrent = true;
    const sharpen = async () => {
      for (const variant of ["stage", "orig"] as const) {
        // What is shown already stays when a sharper one can't be had.
        const loaded = await loadListingMedia({ url: path }, { variant, priority: "high" }).catch(() => null);
        if (!isCurrent) return;
        if (loaded?.url) setSharper({ path, address: loaded.url });
      }
    };
    void sharpen();
    return () => {
      isCurrent = false;
    };
  }, [path]);

  return {
    address: (sharper.path === path && sharper.address) || url,
    onError: () => setSharper({ path, address: "" }),
  };
}
