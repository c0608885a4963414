/*
 * Shows a property's pictures from one of two sources, the House's derivative media or the vault,
 * never both at once. The loaded pictures, the vault's media and the viewer's preference decide
 * which, and the notices about missing photographs or plans look at both sources. Vault media open
 * through the host's onOpen, while the derivative pictures are enlarged within the tab.
 */
import { useState } from "react";
import { WordButton } from "../../ui/primitives/WordButton";
import type { DocApi } from "../../vault/documents/documentsClient";
import { MediaGallery } from "../../vault/media/MediaGallery";
import { ListingBlock } from "../ListingBlock";
import type { ListingMediaItem } from "../listingRecord";
import { type ListingPicture, useListingPictures } from "../media/useListingPictures";
import { useSharperPicture } from "../media/useSharperPicture";
import type { VaultMedium } from "./dossierMedia";
import styles from "./PropertyDossierShell.module.css";

const MOST_SHOWN = 20;

export const NO_PHOTOS =
  "No photographs published for this property yet — full specifications and intelligence remain available below.";
const NO_PLANS =
  "No floor plans published for this property yet — architectural specifications and sizing remain available in Overview.";

interface MediaTabProps {
  vaultMedia: readonly VaultMedium[];
  derivativeMedia: readonly ListingMediaItem[];
  /** The House's own people see the vault's pictures first. */
  prefersVault: boolean;
  /** The host is still loading them. */
  hydrating: boolean;
  docApi?: DocApi;
  onOpen: (nodeId: string) => void;
}

/** A property's photographs and plans: as the House serves them, else from the vault. */
export function MediaTab({ vaultMedia, derivativeMedia, prefersVault, hydrating, docApi, onOpen }: MediaTabProps) {
  const { pictures, loading } = useListingPictures(derivativeMedia, MOST_SHOWN);
  // The url_path of the enlarged picture, or "" for none. Pressing the same picture again clears
  // it.
  const [preview, setPreview] = useState("");
  // toSorted makes a copy, so the array that the hook gave out keeps its order.
  const ordered = pictures.toSorted((one, other) => one.index - other.index);
  // The gallery needs the API as well as the media, so vault media without docApi count for
  // nothing here.
  const opensVault = vaultMedia.length > 0 && docApi;
  // Derivative pictures win unless the viewer prefers the vault and it can be shown. With five
  // pictures and three vault media, prefersVault brings the gallery, but without docApi the five
  // pictures appear after all.
  const showsPictures = pictures.length > 0 && !(prefersVault && opensVault);
  // Looked up anew on each render, so the preview goes when its picture is no longer among the
  // loaded ones.
  const enlarged = ordered.find(({ url_path }) => url_path === preview);
  // The vault also fills in while the pictures are still loading, and yields to them once they are
  // there, unless it is preferred.
  const showsVault = !showsPictures && opensVault;
  // Roles come from both sources, not just the shown one, so a notice says that something is
  // missing only when neither has it.
  const roles = [...vaultMedia, ...derivativeMedia].map(({ role }) => role);
  // The loading words give way as soon as either source can be shown, unless the host itself is
  // still loading. Indexes start at 0, hence the 1 added for the reader: index 0 is PHOTO 1.
  return (
    <ListingBlock heading="PHOTOGRAPHS & ARCHITECTURAL FLOOR PLANS">
      {hydrating || (loading && !showsPictures && !showsVault) ? (
        <p className={styles.notice}>Loading property media...</p>
      ) : (
        <>
          {showsVault ? <MediaGallery api={docApi} media={vaultMedia} empty={NO_PHOTOS} onOpen={onOpen} /> : null}
          {showsPictures ? (
            <div className={styles.pictures}>
              {ordered.map(({ url_path, url, role, index }) => (
                <button
                  key={url_path}
                  type="button"
                  aria-pressed={url_path === preview}
                  className={styles.picture}
                  onClick={() => setPreview(url_path === preview ? "" : url_path)}
                >
                  <img
                    src={url}
                    alt={role === "floor_plan" ? "Architectural floor plan" : `Property photograph ${index + 1}`}
                    decoding="async"
                  />
                  <span className={styles.words}>
                    {role === "floor_plan" ? "FLOOR PLAN" : `PHOTO ${index + 1}`} · ENLARGE
                  </span>
                </button>
              ))}
            </div>
          ) : null}
          {enlarged && showsPictures ? <Preview picture={enlarged} onClose={() => setPreview("")} /> : null}
          {roles.includes("photo") ? null : <p className={styles.notice}>{NO_PHOTOS}</p>}
          {roles.includes("floor_plan") ? null : <p className={styles.notice}>{NO_PLANS}</p>}
        </>
      )}
    </ListingBlock>
  );
}

function Preview({ picture, onClose }: { picture: ListingPicture; onClose: () => void }) {
  // The hook chooses the address and must hear of a failed load, so its onError belongs on the
  // same image that uses the address.
  const { address, onError } = useSharperPicture(picture);
  return (
    <ListingBlock
      heading={picture.role === "floor_plan" ? "FLOOR PLAN PREVIEW" : "PHOTOGRAPH PREVIEW"}
      right={<WordButton onClick={onClose}>Close Preview</WordButton>}
    >
      <img src={address} alt="Enlarged property media" className={styles.enlarged} onError={onError} />
    </ListingBlock>
  );
}
