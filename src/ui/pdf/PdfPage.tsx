/*
 * Shows one page as a box of its final height, known before anything is drawn, so that the scroll
 * length doesn't change as pages fill. Separate effects put a picture, the words and the links
 * into it, each with its own conditions: picture and links wait until the page is near, words may
 * come earlier. `OpenedPdf` fills the two referenced elements itself, so React must render no
 * children into them.
 */
import { type CSSProperties, memo, useEffect, useRef, useState } from "react";
import { ExternalLink } from "../primitives/ExternalLink";
import type { OpenedPdf, PageLink } from "./OpenedPdf";
import styles from "./pdf.module.css";

interface PdfPageProps {
  pdf: OpenedPdf;
  /** Its place in the document, from 0 on. */
  at: number;
  width: number;
  /** The width to draw it for, which follows once a zoom has come to rest. */
  drawnWidth: number;
  /** In sight, or about to be. */
  isNear: boolean;
  /** Its words are there also while it is far away. */
  isWritten: boolean;
  onPage: (at: number) => void;
}

/**
 * `memo` spares the pages whose props stay the same when others come near, which needs an `onPage`
 * that keeps its identity.
 */
export const PdfPage = memo(function PdfPage(props: PdfPageProps) {
  const { pdf, at, width, drawnWidth, isNear, isWritten, onPage } = props;
  const picture = useRef<HTMLDivElement>(null);
  const words = useRef<HTMLDivElement>(null);
  const [links, setLinks] = useState<PageLink[]>([]);
  const [isBroken, setBroken] = useState(false);
  const size = pdf.sizes[at] ?? { width: 1, height: 1 };
  const hasWords = isNear || isWritten;

  // Kept apart from drawing, so that a new `drawnWidth` doesn't empty the place: the old picture
  // stays, stretched, until the new one replaces it.
  useEffect(() => {
    const place = picture.current;
    if (isNear && place) return () => pdf.clear(at, place);
  }, [pdf, at, isNear]);
  useEffect(() => {
    if (isNear && picture.current) return pdf.draw(at, picture.current, drawnWidth, () => setBroken(true));
  }, [pdf, at, isNear, drawnWidth]);
  // No width is needed here: words are laid out at scale 1 and follow `--total-scale-factor`,
  // which is 2 for a page of 300 shown at 600. A written page that comes near keeps `hasWords`
  // true and isn't written again.
  useEffect(() => {
    if (hasWords && words.current) return pdf.write(at, words.current);
  }, [pdf, at, hasWords]);
  // Places are in per cent, so a zoom needs no new links. If reading them fails, the page simply
  // keeps those it has.
  useEffect(() => {
    if (isNear) pdf.links(at).then(setLinks, String);
  }, [pdf, at, isNear]);

  return (
    <section
      className={styles.page}
      aria-label={`Page ${at + 1} of ${pdf.sizes.length}`}
      data-page={at}
      style={
        { height: (width * size.height) / size.width, "--total-scale-factor": width / size.width } as CSSProperties
      }
    >
      <div ref={picture} aria-hidden="true" className={styles.picture} />
      <div ref={words} className={styles.words} />
      {isBroken ? <p className={styles.broken}>This page is damaged and can't be shown.</p> : null}
      {links.map(({ id, place, address, findPage }) =>
        address ? (
          <ExternalLink
            key={id}
            href={address}
            title={address}
            aria-label={address}
            className={styles.link}
            style={place}
          />
        ) : (
          <button
            key={id}
            type="button"
            aria-label="To its page in this document"
            className={styles.link}
            style={place}
            onClick={() => findPage?.().then(onPage, String)}
          />
        ),
      )}
    </section>
  );
});
