// biome-ignore-all lint/suspicious/noArrayIndexKey: what the web brought never changes its order
import { useRef, useState } from "react";
import { flushSync } from "react-dom";
import { asList, asText } from "../../session/requests/replyFields";
import { Card, CardPart } from "../../ui/panels/Card";
import { ExternalLink } from "../../ui/primitives/ExternalLink";
import { SignGlyph } from "../../ui/primitives/SignGlyph";
import { WordButton } from "../../ui/primitives/WordButton";
import { isPublicImage, type OpenImages, type OpenVideo } from "../media/mediaItem";
import { hostLabel, safeHttpsUrl } from "../media/publicWebAddress";
import { type Citation, readCitations } from "../webResults/citations";
import {
  EXTERNAL_LABEL,
  EXTERNAL_SOURCES_LABEL,
  recordsIn,
  type WebResultsBlock,
} from "../webResults/webResultsPayload";
import { ComparisonTable } from "./ComparisonTable";
import { ExternalListingCard } from "./ExternalListingCard";
import { FollowUpChips } from "./FollowUpChips";
import { PortalSources } from "./PortalSources";
import { isReachableVideo, VideoResultCard } from "./VideoResultCard";
import { WebImage } from "./WebImage";
import styles from "./WebResultBlocks.module.css";

interface ExternalResultsBlockProps {
  block: WebResultsBlock;
  openImages: OpenImages;
  openVideo: OpenVideo;
  onFollowUp?: (suggestion: string) => void;
}

/** What the public web has to say: listings, pages, pictures, videos and documents. */
export function ExternalResultsBlock({ block, openImages, openVideo, onFollowUp }: ExternalResultsBlockProps) {
  // The block decides only how the card begins; after that the member's presses do, even if the
  // block changes.
  const [compares, setCompares] = useState(block.show_comparison === true);
  // Empty while the comparison is hidden, as its element is then not on the page.
  const comparison = useRef<HTMLDivElement>(null);
  const properties = recordsIn(block.properties);
  // Such a record stands for a page of results, not for one listing. It therefore gets no card and
  // no row in the comparison, and is listed with the portals instead.
  const isResultsPage = ({ enrichment }: { enrichment?: unknown }) => enrichment === "results_page";
  const cards = properties.filter((property) => !isResultsPage(property));
  const portals = [...recordsIn(block.portal_sources), ...properties.filter(isResultsPage)];
  // Counts results pages too, so a block with nothing but those still bears the label for
  // listings.
  const label = properties.length > 0 ? EXTERNAL_LABEL : EXTERNAL_SOURCES_LABEL;

  // Offered from two cards on, the same bound that the comparison itself needs. With one card, the
  // block's wish to compare has no effect.
  const toggle =
    cards.length > 1 ? (
      <WordButton
        onClick={(click) => {
          // Keeps the press from also reaching handlers on the elements around the button.
          click.stopPropagation();
          // React would otherwise draw after this handler, and the ref would still be empty on the
          // next line. Drawn at once, an opened comparison can be scrolled to; a closed one has
          // left the ref null, and the scroll is skipped.
          flushSync(() => setCompares(!compares));
          comparison.current?.scrollIntoView({ block: "nearest" });
        }}
      >
        {compares ? "Hide Comparison" : `Compare Side-by-Side (${cards.length})`}
      </WordButton>
    ) : null;

  // Sections with nothing in them vanish by themselves, so most are placed here without a
  // condition. The comparison gets the cards' own list, so its rows follow the order of the cards.
  return (
    <Card wide title={label} tone="amber" edge="amber" state={toggle} aria-label={label}>
      {cards.length > 0 ? (
        <div className={styles.cards}>
          {cards.map((p, place) => (
            <ExternalListingCard key={place} p={p} block={block} openImages={openImages} openVideo={openVideo} />
          ))}
        </div>
      ) : null}
      {compares && cards.length > 1 ? (
        <div ref={comparison}>
          <ComparisonTable properties={cards} block={block} />
        </div>
      ) : null}
      <PortalSources items={portals} citations={block.citations} />
      <Photos block={block} openImages={openImages} />
      <Videos block={block} openVideo={openVideo} />
      <Documents block={block} />
      <Sources citations={readCitations(block.citations)} />
      <FollowUpChips suggestions={block.follow_up_suggestions} onFollowUp={onFollowUp} />
    </Card>
  );
}

/**
 * Shows the block's whole gallery, including pictures that a listing's card already shows.
 */
function Photos({ block, openImages }: Pick<ExternalResultsBlockProps, "block" | "openImages">) {
  // The count, the buttons and the viewer must all share this filtered list, since a button passes
  // its place in it. If the second of three is dropped, the third opens at place 1.
  const images = asList(block.gallery).filter(isPublicImage);
  if (images.length === 0) return null;
  return (
    <CardPart label={`Photos · ${images.length}`}>
      <div className={styles.photos}>
        {images.map((image, place) => (
          <button
            key={place}
            type="button"
            aria-label={`View image: ${asText(image.title) || hostLabel(asText(image.origin_url)) || "photo"}`}
            onClick={(click) => openImages(images, place, click.currentTarget)}
          >
            <WebImage src={image.url} alt="" />
          </button>
        ))}
      </div>
    </CardPart>
  );
}

function Videos({ block, openVideo }: Pick<ExternalResultsBlockProps, "block" | "openVideo">) {
  // Filtered before counting, so the number in the label matches the videos drawn.
  const videos = recordsIn(block.videos).filter(isReachableVideo);
  if (videos.length === 0) return null;
  return (
    <CardPart label={`Videos · ${videos.length}`}>
      <div className={styles.videos}>
        {videos.map((video, place) => (
          <VideoResultCard key={place} v={video} openVideo={openVideo} />
        ))}
      </div>
    </CardPart>
  );
}

function Documents({ block }: { block: WebResultsBlock }) {
  // A document without a usable https address is left out whole, as it would be a line that leads
  // nowhere. The flatMap drops it and keeps the checked address of the others in one pass.
  const documents = recordsIn(block.documents).flatMap(({ url, title, type }) => {
    const address = safeHttpsUrl(url);
    return address ? [{ address, title: asText(title), type: asText(type) || "document" }] : [];
  });
  if (documents.length === 0) return null;
  return (
    <CardPart label="Documents">
      <ul className={styles.sources}>
        {documents.map(({ address, title, type }, place) => (
          <li key={place}>
            <ExternalLink href={address} allowHttp={false}>
              {title || hostLabel(address)}
            </ExternalLink>
            <small>
              {`${type} · ${hostLabel(address)}`} <SignGlyph sign="arrowOut" size={9} />
            </small>
          </li>
        ))}
      </ul>
    </CardPart>
  );
}

/**
 * A citation without an address still has its line, with its title as plain text, so that its
 * number can be found here.
 */
function Sources({ citations }: { citations: readonly Citation[] }) {
  if (citations.length === 0) return null;
  return (
    <CardPart label="Sources">
      <ol className={styles.sources}>
        {citations.map(({ n, href, record }, place) => {
          // The checked address goes first; without one, the record's own text may still name the
          // site, though it is never linked.
          const site = hostLabel(href ?? asText(record.url));
          // With a domain but no date of publication, the domain stands alone, without the dot.
          const origin = [asText(record.domain) || site, asText(record.published)].filter(Boolean).join(" · ");
          // An untitled citation goes by its site's name.
          const title = asText(record.title) || site;
          return (
            <li key={place}>
              <span className={styles.number}>[{n}]</span>
              {href ? (
                <ExternalLink href={href} allowHttp={false}>
                  {title}
                </ExternalLink>
              ) : (
                title
              )}
              <small>
                {origin}
                {record.basis === "model_estimate" ? " · model estimate" : ""}
              </small>
            </li>
          );
        })}
      </ol>
    </CardPart>
  );
}
