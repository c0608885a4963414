import { type RefObject, useEffect, useRef, useState } from "react";
import { ErrorStrip } from "../primitives/ErrorStrip";
import { MONO_FONT, UI_FONT } from "../styles/palette";
import { useReducedMotion } from "../window/useReducedMotion";
import styles from "./ChartArea.module.css";
import { type ChartLibrary, loadChartLibrary } from "./chartLibrary";
import type { ChartOption } from "./chartOption";

export type DrawnChart = ReturnType<ChartLibrary["init"]>;

interface ChartAreaProps {
  option: ChartOption;
  /** In pixels; it is as wide as its place. */
  height: number;
  /** What the chart shows, in words. */
  label: string;
  /** Holds the chart for as long as it is drawn. */
  chart?: RefObject<DrawnChart | null>;
}

/** A canvas measures text once and keeps the result, so the fonts come first. One that fails has a stand-in. */
const loadFonts = () => Promise.allSettled([UI_FONT, MONO_FONT].map((font) => document.fonts.load(`11px ${font}`)));

/** Draws a chart with the chart library, which the first one fetches. */
export function ChartArea({ option, height, label, chart }: ChartAreaProps) {
  const area = useRef<HTMLDivElement>(null);
  const drawn = useRef<DrawnChart>(null);
  const [library, setLibrary] = useState<ChartLibrary>();
  const [error, setError] = useState("");
  const [attempt, setAttempt] = useState(0);
  const lessMotion = useReducedMotion();

  // biome-ignore lint/correctness/useExhaustiveDependencies: new options and another attempt ask again after a failure
  useEffect(() => {
    if (library) return;
    let gone = false;
    Promise.all([loadChartLibrary(), loadFonts()]).then(
      ([loaded]) => {
        if (gone) return;
        setLibrary(loaded);
        setError("");
      },
      (failure: unknown) => {
        if (!gone) setError(failure instanceof Error ? failure.message : String(failure));
      },
    );
    return () => {
      gone = true;
    };
  }, [library, option, attempt]);

  useEffect(() => {
    const place = area.current;
    if (!library || !place) return;
    drawn.current ??= library.init(place, null, { renderer: "canvas" });
    const current = drawn.current;
    if (chart) chart.current = current;
    current.setOption(
      { animation: !lessMotion, animationDuration: 180, animationDurationUpdate: 180, ...option },
      { notMerge: true },
    );
    const sizes = new ResizeObserver(() => current.resize());
    sizes.observe(place);
    return () => sizes.disconnect();
  }, [library, option, chart, lessMotion]);

  useEffect(
    () => () => {
      drawn.current?.dispose();
      drawn.current = null;
      if (chart) chart.current = null;
    },
    [chart],
  );

  if (error) {
    return <ErrorStrip onRetry={() => setAttempt(attempt + 1)}>THE CHART COULD NOT LOAD — {error}</ErrorStrip>;
  }
  return (
    <div ref={area} role="img" aria-label={label} aria-busy={!library} className={styles.area} style={{ height }} />
  );
}
