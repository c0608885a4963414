import { asText, type ReplyRecord } from "../../session/requests/replyFields";
import { CardPart } from "../../ui/panels/Card";
import { hostLabel } from "../media/publicWebAddress";
import { SiteLink } from "../media/SiteLink";
import { resolveCardSourceUrl } from "../webResults/citations";
import styles from "./WebResultBlocks.module.css";

/** Pages of property sites where the member can look further. */
export function PortalSources({ items, citations }: { items: readonly ReplyRecord[]; citations: unknown }) {
  if (items.length === 0) return null;
  return (
    <CardPart label="Portal Search & Directory Pages">
      <ul className={styles.chips}>
        {items.map((item, place) => {
          const address = resolveCardSourceUrl(item, [], citations);
          const title = asText(item.title);
          const site = asText(item.source_domain) || (address ? hostLabel(address) : "portal");
          return (
            // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes its order
            <li key={place}>
              {address ? (
                <SiteLink address={address} className={styles.chip}>
                  {title ? `${title} · Browse on ${site}` : `Browse on ${site}`}
                </SiteLink>
              ) : (
                <span className={styles.chip}>{title || site}</span>
              )}
            </li>
          );
        })}
      </ul>
    </CardPart>
  );
}
