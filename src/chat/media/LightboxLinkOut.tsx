import styles from "./MediaLightbox.module.css";
import type { MediaItem } from "./mediaItem";
import { hostLabel, safeHttpsUrl } from "./publicWebAddress";
import { SiteLink } from "./SiteLink";

/** Says why something isn't shown here, and leads to where it is. */
export function LightboxLinkOut({ item, reason }: { item: MediaItem; reason: string }) {
  const address = safeHttpsUrl(item.url) ?? safeHttpsUrl(item.origin_url);
  return (
    <div className={styles.linkOut}>
      <p>{reason}</p>
      {address ? <SiteLink address={address}>Open on {hostLabel(address)}</SiteLink> : null}
    </div>
  );
}
