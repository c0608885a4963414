import { asRecord, asText, firstId, type ReplyRecord } from "../../session/requests/replyFields";
import { raise } from "../../shell/houseEvents";
import { Card } from "../../ui/panels/Card";
import { FactLine, factLine } from "../../ui/primitives/FactLine";
import { SignGlyph } from "../../ui/primitives/SignGlyph";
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
}

/** The House's own listings that match what the web was searched for. */
export function HouseListingsBlock({ block, ...card }: HouseListingsBlockProps) {
  const properties = recordsIn(block.properties);
  if (properties.length === 0) return null;
  return (
    <Card wide={properties.length > 2} title="Zorv Qent inventory" edge="gold" aria-label="Zorv Qent listings">
      <div className={blockStyles.cards}>
        {properties.map((p, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes its order
          <HouseListingCard key={place} {...card} p={p} />
        ))}
      </div>
    </Card>
  );
}

interface HouseListingCardProps extends Omit<HouseListingsBlockProps, "block"> {
  p: ReplyRecord;
}

function HouseListingCard({ p, api, onSelectHouseProperty }: HouseListingCardProps) {
  const id = firstId(p, "id");
  const title = asText(p.title) || id;
  const photo = firstId(asRecord(p.image), "vault_id");
  const place = [fieldText(p.fields, "location"), fieldText(p.fields, "developer_name")];
  return (
    <article className={styles.card}>
      {photo && api ? (
        <VaultThumb api={api} nodeId={photo} name={title} height={150} />
      ) : (
        <WebImage src={null} alt="" />
      )}
      <div className={styles.body}>
        <p className={styles.origin}>
          <FactLine>{factLine([HOUSE_LABEL, id])}</FactLine>
        </p>
        <h3 className={styles.title}>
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
        </h3>
        <p className={styles.place}>
          <FactLine>{factLine(place)}</FactLine>
        </p>
        <ListingFigures p={p} unpriced="Price on request" />
        <span aria-hidden="true" className={styles.more}>
          View details <SignGlyph sign="arrowRight" size={10} />
        </span>
      </div>
    </article>
  );
}
