/*
 * Draws one web listing as a card: a photo, title, place, figures, and a foot with its source and
 * videos. The record holds only references to pictures and videos, which are looked up in the
 * block it came with. The pictures found serve twice, for the photo at the top and in the search
 * for the source address. The one thing the card remembers is which photo is showing, and that
 * moves on when a picture fails to load.
 */
import { useState } from "react";
import { asList, asText, type ReplyRecord } from "../../session/requests/replyFields";
import { ExternalLink } from "../../ui/primitives/ExternalLink";
import { FactLine, factLine } from "../../ui/primitives/FactLine";
import { isPublicImage, type MediaItem, type OpenImages, type OpenVideo } from "../media/mediaItem";
import { hostLabel, safeHttpsUrl } from "../media/publicWebAddress";
import { SiteLink } from "../media/SiteLink";
import { resolveCardSourceUrl } from "../webResults/citations";
import { fieldText } from "../webResults/webFields";
import { recordsIn, type WebResultsBlock } from "../webResults/webResultsPayload";
import styles from "./ListingCard.module.css";
import { ListingFigures } from "./ListingFigures";
import { VideoResultCard } from "./VideoResultCard";
import { WebImage } from "./WebImage";

interface ExternalListingCardProps {
  p: ReplyRecord;
  /** Holds the pictures, videos and citations that the card refers to. */
  block: WebResultsBlock;
  openImages: OpenImages;
  openVideo: OpenVideo;
}

/** The card's lead picture, then those it refers to in the block's gallery. */
function cardPhotos(p: ReplyRecord, gallery: readonly MediaItem[], source: string | null): readonly MediaItem[] {
  // Without a usable https address for the lead picture, the gallery stands alone, and its first
  // picture leads.
  const lead = safeHttpsUrl(p.image);
  if (!lead) return gallery;
  // Both addresses go through safeHttpsUrl before they are compared, so a lead picture that is
  // also in the gallery is shown once.
  const others = gallery.filter(({ url }) => safeHttpsUrl(url) !== lead);
  return [{ type: "image", url: lead, title: p.title, origin_url: source ?? p.source_url }, ...others];
}

/** A listing found on the public web. */
export function ExternalListingCard({ p, block, openImages, openVideo }: ExternalListingCardProps) {
  // A reference is a position in the block's gallery, counted from zero. With three pictures, [2,
  // "x", 9] gives the third, null and undefined, and the filter leaves at most the third. The
  // positions hold only for the unfiltered gallery, so the filter must come last.
  const gallery = asList(p.gallery_refs)
    .map((ref) => (typeof ref === "number" ? asList(block.gallery)[ref] : null))
    .filter(isPublicImage);
  const source = resolveCardSourceUrl(p, gallery, block.citations);
  const title = asText(p.title);
  const place = [
    fieldText(p.fields, "location") || asText(p.location),
    fieldText(p.fields, "developer_name") || asText(p.developer),
  ];
  // Unlike pictures, videos are found by their own index field, not by their place in the list.
  // They keep the order of the references, and a reference that matches nothing adds nothing.
  const videos = asList(p.video_refs).flatMap((ref) => recordsIn(block.videos).filter(({ index }) => index === ref));

  return (
    <article className={styles.card}>
      <CardPhoto photos={cardPhotos(p, gallery, source)} title={title} openImages={openImages} />
      <div className={styles.body}>
        <p className={styles.origin}>External listing{p.in_uae_market === false ? " · Outside UAE market" : ""}</p>
        <h3 className={styles.title}>
          {source ? (
            <ExternalLink href={source} allowHttp={false}>
              {title || "Untitled listing"}
            </ExternalLink>
          ) : (
            title || "Untitled listing"
          )}
        </h3>
        <p className={styles.place}>
          <FactLine>{factLine(place)}</FactLine>
        </p>
        <ListingFigures p={p} unpriced={asText(p.price_note) || "Price not listed"} />
        {source || videos.length > 0 ? (
          <footer className={styles.foot}>
            {source ? <SiteLink address={source}>{asText(p.source_domain) || hostLabel(source)}</SiteLink> : null}
            {videos.map((video, place) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes its order
              <VideoResultCard key={place} v={video} openVideo={openVideo} compact />
            ))}
          </footer>
        ) : null}
      </div>
    </article>
  );
}

interface CardPhotoProps {
  photos: readonly MediaItem[];
  title: string;
  openImages: OpenImages;
}

/** Shows the first photo that loads; a press shows them all. */
function CardPhoto({ photos, title, openImages }: CardPhotoProps) {
  // A position in photos, which is also where the viewer opens on a press.
  const [shown, setShown] = useState(0);
  // With no photo there is nothing to open, so the empty picture stands without a button.
  if (photos.length === 0) return <WebImage src={null} alt="" />;
  // Answers whether another photo was left to try. Of three photos, the first two failures move on
  // to positions 1 and 2; the third returns false and the last one stays.
  const showNext = () => {
    if (shown + 1 >= photos.length) return false;
    setShown(shown + 1);
    return true;
  };
  return (
    <button
      type="button"
      className={styles.photo}
      aria-label={`View photos: ${title || "listing"}`}
      onClick={(click) => openImages(photos, shown, click.currentTarget)}
    >
      <WebImage src={photos[shown]?.url} alt="" onBroken={showNext} />
    </button>
  );
}
