import { asRecord, asText, firstId, type ReplyRecord } from "../../session/replyFields";
import { raise } from "../../shell/houseEvents";
import { DiamondGlyph } from "../../ui/primitives/DiamondGlyph";
import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
import type { ZorvTheme } from "../../ui/zorvTheme";
import type { MediaApi } from "../../vault/media/progressiveMedia";
import { VaultThumb } from "../../vault/media/VaultThumb";
import { fieldText } from "../webResults/webFields";
import { HOUSE_LABEL, recordsIn, type WebResultsBlock } from "../webResults/webResultsPayload";
import styles from "./ListingCard.module.css";
import { ListingFigures } from "./ListingFigures";
import { WebImage } from "./WebImage";
import blockStyles from "./WebResultBlocks.module.css";

declare module "../../shell/houseEvents" {
  interface HouseEvents {
    /** The member pressed the card of one of the House's own listings, which is the detail. */
    "zorv:open-house-property": ReplyRecord;
  }
}

interface HouseListingsBlockProps {
  block: WebResultsBlock;
  /** Reads the listings' photos from the vault. */
  api?: MediaApi | null;
  onSelectHouseProperty?: (property: ReplyRecord) => void;
  theme?: ZorvTheme;
}

/** The House's own listings that match what the web was searched for. */
export function HouseListingsBlock({ block, ...card }: HouseListingsBlockProps) {
  const properties = recordsIn(block.properties);
  if (properties.length === 0) return null;
  return (
    <section className={blockStyles.house} aria-label="Zorv Qent listings">
      <header className={blockStyles.head}>
        <DiamondGlyph />
        <SpacedLabel color="var(--zq-gold)">Zorv Qent inventory</SpacedLabel>
      </header>
      <div className={blockStyles.cards}>
        {properties.map((p, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes its order
          <HouseListingCard key={place} {...card} p={p} />
        ))}
      </div>
    </section>
  );
}

interface HouseListingCardProps extends Omit<HouseListingsBlockProps, "block"> {
  p: ReplyRecord;
}

function HouseListingCard({ p, api, onSelectHouseProperty, theme }: HouseListingCardProps) {
  const id = firstId(p, "id");
  const title = asText(p.title) || id;
  const photo = firstId(asRecord(p.image), "vault_id");
  const place = [fieldText(p.fields, "location"), fieldText(p.fields, "developer_name")];
  return (
    <article className={styles.card}>
      {photo && api ? (
        <VaultThumb api={api} nodeId={photo} name={title} height={150} theme={theme} />
      ) : (
        <WebImage src={null} alt="" />
      )}
      <div className={styles.body}>
        <SpacedLabel style={{ letterSpacing: "0.12em" }}>{id ? `${HOUSE_LABEL} · ${id}` : HOUSE_LABEL}</SpacedLabel>
        <h4 className={styles.title}>
          {/* Reaches over the whole card. */}
          <button
            type="button"
            className={styles.open}
            onClick={(click) => {
              click.stopPropagation();
              onSelectHouseProperty?.(p);
              raise("zorv:open-house-property", p);
            }}
          >
            {title}
          </button>
        </h4>
        <p className={styles.place}>{place.filter(Boolean).join(" · ")}</p>
        <ListingFigures p={p} unpriced="Price on request" />
      </div>
    </article>
  );
}
