import { useState } from "react";
import { asText } from "../../session/requests/replyFields";
import { LightboxLinkOut } from "./LightboxLinkOut";
import styles from "./MediaLightbox.module.css";
import type { MediaItem } from "./mediaItem";
import { safeHttpsUrl } from "./publicWebAddress";

/** A picture of the public web, fitted into the stage. */
export function LightboxImage({ item }: { item: MediaItem }) {
  const [failed, setFailed] = useState(false);
  const address = safeHttpsUrl(item.url);
  if (!address || failed) {
    return <LightboxLinkOut item={{ url: item.origin_url }} reason="This image could not be loaded here." />;
  }
  return (
    <img
      className={styles.image}
      src={address}
      alt={asText(item.title)}
      referrerPolicy="no-referrer"
      onError={() => setFailed(true)}
    />
  );
}
