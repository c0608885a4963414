import { Fragment, type ReactNode, useState } from "react";
import { asText, type ReplyRecord } from "../../session/requests/replyFields";
import type { MediaApi } from "../../vault/media/progressiveMedia";
import { MediaLightbox } from "../media/MediaLightbox";
import type { MediaItem, OpenImages, OpenVideo } from "../media/mediaItem";
import { extractWebResults, type WebResultsBlock } from "../webResults/webResultsPayload";
import { ExternalResultsBlock } from "./ExternalResultsBlock";
import { GroundedAnswerBlock } from "./GroundedAnswerBlock";
import { HouseListingsBlock } from "./HouseListingsBlock";
import styles from "./WebResultBlocks.module.css";

interface WebResultBlocksProps {
  /** A web results payload or a list of them, as it came. */
  results: unknown;
  /** Reads the photos of the House's own listings. */
  api?: MediaApi | null;
  /** The time that answers expire by, in milliseconds. */
  now?: number;
  /** Receives the question that the member wants to go on with. */
  onFollowUp?: (suggestion: string) => void;
  /** Receives one of the House's own listings. */
  onSelectHouseProperty?: (property: ReplyRecord) => void;
}

/** The blocks to show: each search's once, and no answer past its time. */
function currentBlocks(results: unknown, now: number): WebResultsBlock[] {
  const payloads = (Array.isArray(results) ? results : [results]).map(extractWebResults);
  const shown = new Set<string>();
  return payloads
    .flatMap((payload) => payload?.blocks ?? [])
    .filter((block) => {
      if (block.kind === "google" && Date.parse(asText(block.expires_at)) < now) return false;
      if (!block.run_id) return true;
      const key = `${block.kind}:${block.run_id}`;
      return !shown.has(key) && shown.add(key);
    });
}

interface OpenLightbox {
  items: readonly MediaItem[];
  index: number;
  opener: { current: HTMLElement };
}

/** What the web brought a reply, as cards under its text. */
export function WebResultBlocks({
  results,
  api,
  now = Date.now(),
  onFollowUp,
  onSelectHouseProperty,
}: WebResultBlocksProps) {
  const [lightbox, setLightbox] = useState<OpenLightbox | null>(null);
  const blocks = currentBlocks(results, now);
  if (blocks.length === 0) return null;

  const openImages: OpenImages = (images, index, opener) =>
    setLightbox({ items: images.map((image) => ({ ...image, type: "image" })), index, opener: { current: opener } });
  const openVideo: OpenVideo = (video, opener) =>
    setLightbox({ items: [video], index: 0, opener: { current: opener } });

  const show = (block: WebResultsBlock): ReactNode => {
    if (block.kind === "google") return <GroundedAnswerBlock block={block} />;
    if (block.kind === "house") {
      return <HouseListingsBlock block={block} api={api} onSelectHouseProperty={onSelectHouseProperty} />;
    }
    return <ExternalResultsBlock block={block} openImages={openImages} openVideo={openVideo} onFollowUp={onFollowUp} />;
  };

  return (
    <div className={styles.blocks}>
      {blocks.map((block, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: blocks are only ever added at the end
        <Fragment key={place}>{show(block)}</Fragment>
      ))}
      {lightbox ? (
        <MediaLightbox
          items={lightbox.items}
          index={lightbox.index}
          onIndex={(index) => setLightbox({ ...lightbox, index })}
          onClose={() => setLightbox(null)}
          returnFocus={lightbox.opener}
        />
      ) : null}
    </div>
  );
}
