// biome-ignore-all lint/suspicious/noArrayIndexKey: what the web brought never changes its order
import { useState } from "react";
import { asList, asText } from "../../session/replyFields";
import { ExternalLink } from "../../ui/ExternalLink";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { SignGlyph } from "../../ui/primitives/SignGlyph";
import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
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
  const [compares, setCompares] = useState(block.show_comparison === true);
  const properties = recordsIn(block.properties);
  const isResultsPage = ({ enrichment }: { enrichment?: unknown }) => enrichment === "results_page";
  const cards = properties.filter((property) => !isResultsPage(property));
  const portals = [...recordsIn(block.portal_sources), ...properties.filter(isResultsPage)];
  const label = properties.length > 0 ? EXTERNAL_LABEL : EXTERNAL_SOURCES_LABEL;

  return (
    <section className={styles.external} aria-label={label}>
      <header className={styles.head}>
        <SpacedLabel color="var(--zq-amber)" style={{ letterSpacing: "0.12em" }}>
          {label}
        </SpacedLabel>
        {cards.length > 1 ? (
          <PortalButton
            small
            onClick={(click) => {
              click.stopPropagation();
              setCompares(!compares);
            }}
          >
            {compares ? "Hide Comparison" : `Compare Side-by-Side (${cards.length})`}
          </PortalButton>
        ) : null}
      </header>
      {cards.length > 0 ? (
        <div className={styles.cards}>
          {cards.map((p, place) => (
            <ExternalListingCard key={place} p={p} block={block} openImages={openImages} openVideo={openVideo} />
          ))}
        </div>
      ) : null}
      {compares ? <ComparisonTable properties={cards} block={block} /> : null}
      <PortalSources items={portals} citations={block.citations} />
      <Photos block={block} openImages={openImages} />
      <Videos block={block} openVideo={openVideo} />
      <Documents block={block} />
      <Sources citations={readCitations(block.citations)} />
      <FollowUpChips suggestions={block.follow_up_suggestions} onFollowUp={onFollowUp} />
    </section>
  );
}

function Photos({ block, openImages }: Pick<ExternalResultsBlockProps, "block" | "openImages">) {
  const images = asList(block.gallery).filter(isPublicImage);
  if (images.length === 0) return null;
  return (
    <div className={styles.part}>
      <SpacedLabel>Photos · {images.length}</SpacedLabel>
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
    </div>
  );
}

function Videos({ block, openVideo }: Pick<ExternalResultsBlockProps, "block" | "openVideo">) {
  const videos = recordsIn(block.videos).filter(isReachableVideo);
  if (videos.length === 0) return null;
  return (
    <div className={styles.part}>
      <SpacedLabel>Videos · {videos.length}</SpacedLabel>
      <div className={styles.videos}>
        {videos.map((video, place) => (
          <VideoResultCard key={place} v={video} openVideo={openVideo} />
        ))}
      </div>
    </div>
  );
}

function Documents({ block }: { block: WebResultsBlock }) {
  const documents = recordsIn(block.documents).flatMap(({ url, title, type }) => {
    const address = safeHttpsUrl(url);
    return address ? [{ address, title: asText(title), type: asText(type) || "document" }] : [];
  });
  if (documents.length === 0) return null;
  return (
    <div className={styles.part}>
      <SpacedLabel>Documents</SpacedLabel>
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
    </div>
  );
}

function Sources({ citations }: { citations: readonly Citation[] }) {
  if (citations.length === 0) return null;
  return (
    <div className={styles.part}>
      <SpacedLabel>Sources</SpacedLabel>
      <ol className={styles.sources}>
        {citations.map(({ n, href, record }, place) => {
          const site = hostLabel(href ?? asText(record.url));
          const origin = [asText(record.domain) || site, asText(record.published)].filter(Boolean).join(" · ");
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
    </div>
  );
}
