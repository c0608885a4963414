import { type RefObject, useCallback, useEffect, useLayoutEffect, useState } from "react";
import { useFocusAwaited } from "../focus/useFocusAwaited";
import { classNames } from "../styles/classNames";
import { useSettled } from "../timing/useSettled";
import type { OpenedPdf } from "./OpenedPdf";
import { PdfPage } from "./PdfPage";
import styles from "./pdf.module.css";
import { useKeptPlace } from "./useKeptPlace";
import { useSteadySelection } from "./useSteadySelection";
import { useZoomGestures } from "./useZoomGestures";
import { ZOOM } from "./zoom";

/** Laying out words takes a moment, which scrolling and typing must not wait for. */
const WRITTEN_AT_ONCE = 2;
const WRITING_PAUSE_MS = 40;
/** Beyond, a page has its words while it is near. */
const MOST_WRITTEN = 600;

interface PdfPagesProps {
  title: string;
  pdf: OpenedPdf;
  zoom: number;
  onZoom: (zoom: number) => void;
}

/** A PDF's pages below one another, each as wide as the view at 100 %. */
export function PdfPages({ title, pdf, zoom, onZoom }: PdfPagesProps) {
  const view = useFocusAwaited<HTMLElement>();
  const [room, setRoom] = useState(0);
  useLayoutEffect(() => {
    const element = view.current;
    if (!element) return;
    const measure = () => setRoom(element.clientWidth);
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, [view]);
  useSteadySelection(view);
  const width = (room * zoom) / 100;
  const gesture = useKeptPlace(view, width);
  useZoomGestures(view, zoom, (next, point) => {
    gesture.current = point;
    onZoom(next);
  });

  return (
    <section
      ref={view}
      // Measured in whole pixels, pages may be wider than the view by a part of one.
      className={classNames(styles.view, zoom > ZOOM.usual && styles.enlarged)}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: a scrolling region must be reachable by keyboard
      tabIndex={0}
      aria-label={title}
    >
      {width > 0 ? <Pages view={view} pdf={pdf} width={width} /> : null}
    </section>
  );
}

/** Pages that are up to one view away are drawn; the others let their picture go. */
function useNearPages(view: RefObject<HTMLElement | null>): ReadonlySet<number> {
  const [near, setNear] = useState<ReadonlySet<number>>(new Set());
  useEffect(() => {
    const now = new Set<number>();
    let timer: ReturnType<typeof setTimeout> | undefined;
    const tell = () => {
      timer = undefined;
      setNear(new Set(now));
    };
    const observer = new IntersectionObserver(
      (entries) => {
        for (const { target, isIntersecting } of entries) {
          const at = Number((target as HTMLElement).dataset.page);
          if (isIntersecting) now.add(at);
          else now.delete(at);
        }
        // Pages that only fly past aren't drawn.
        timer ??= setTimeout(tell, 80);
      },
      { root: view.current, rootMargin: "100% 0px" },
    );
    for (const page of view.current?.querySelectorAll("[data-page]") ?? []) observer.observe(page);
    return () => {
      clearTimeout(timer);
      observer.disconnect();
    };
  }, [view]);
  return near;
}

/** How many pages have their words, from the first on: the browser finds only what is there. */
function useWrittenPages(count: number): number {
  const [written, setWritten] = useState(0);
  useEffect(() => {
    if (written >= count) return;
    const timer = setTimeout(() => setWritten(written + WRITTEN_AT_ONCE), WRITING_PAUSE_MS);
    return () => clearTimeout(timer);
  }, [written, count]);
  return written;
}

function Pages({ view, pdf, width }: { view: RefObject<HTMLElement | null>; pdf: OpenedPdf; width: number }) {
  const near = useNearPages(view);
  const written = useWrittenPages(Math.min(pdf.sizes.length, MOST_WRITTEN));
  const drawnWidth = useSettled(width, 150);
  const showPage = useCallback(
    (at: number) => view.current?.querySelector(`[data-page="${at}"]`)?.scrollIntoView({ block: "start" }),
    [view],
  );
  return (
    <div className={styles.pages} style={{ width }}>
      {pdf.sizes.map((_, at) => (
        <PdfPage
          // biome-ignore lint/suspicious/noArrayIndexKey: a page is its place
          key={at}
          pdf={pdf}
          at={at}
          width={width}
          drawnWidth={drawnWidth}
          isNear={near.has(at)}
          isWritten={at < written}
          onPage={showPage}
        />
      ))}
    </div>
  );
}
