import { type ComponentPropsWithoutRef, useEffect, useMemo, useRef } from "react";
import { classNames } from "../styles/classNames";
import styles from "../styles/frames.module.css";
import { readablePage } from "./foreignHtml";

interface HtmlFrameProps extends Omit<ComponentPropsWithoutRef<"iframe">, "src" | "srcDoc" | "sandbox"> {
  title: string;
  /** From anywhere: a mail, a document, a web page. */
  content: string;
  /** Its links open, each in a window of its own. Otherwise they lead nowhere. */
  links?: boolean;
  /** As high as what it shows, in place of a height of its own. */
  fits?: boolean;
  /** On a tone of paper in place of white, unless it has colours of its own. */
  onPaper?: boolean;
  "data-testid"?: string;
}

/** In pixels. Beyond it the frame scrolls. */
const HIGHEST = 4000;
/** Of a window to try a page in. */
const TRIED = 1000;
const IN_LINE = { position: "static", height: "auto", "min-height": "0", "max-height": "none" };

/**
 * What a page lays over its window or sizes by it says nothing about the page's own height, and would show in a low frame
 * as an empty strip. It takes its place among the other words, as high as what it holds.
 */
function bringIntoLine(frame: HTMLIFrameElement, root: HTMLElement): void {
  const elements = [root, ...root.querySelectorAll<HTMLElement>("*")];
  const heightsIn = (height: number) => {
    frame.style.height = `${height}px`;
    return elements.map(({ offsetHeight }) => offsetHeight);
  };
  const low = heightsIn(0);
  const high = heightsIn(TRIED);
  const led = elements.filter((element, at) => low[at] !== high[at] || getComputedStyle(element).position === "fixed");
  for (const { style } of led)
    for (const [name, value] of Object.entries(IN_LINE)) style?.setProperty(name, value, "important");
}

/** Gives a frame the height of its page, anew with each width. The page must be readable from here. */
function followHeight(frame: HTMLIFrameElement): () => void {
  let width = 0;
  const measure = () => {
    const root = frame.contentDocument?.documentElement;
    if (!root) return;
    width = frame.clientWidth;
    // In a low frame a scroll bar would take its width from the lines.
    root.style.scrollbarWidth = "none";
    bringIntoLine(frame, root);
    frame.style.height = "0";
    // Enlarged, a page may end between two pixels.
    const height = Math.min(Math.max(root.scrollHeight, 24), HIGHEST) + 1;
    frame.style.height = `${height}px`;
    root.style.scrollbarWidth = "";
    // A page that is wider than its frame has a scroll bar there.
    frame.style.height = `${2 * height - root.clientHeight}px`;
  };
  let waiting = 0;
  const resized = new ResizeObserver(() => {
    cancelAnimationFrame(waiting);
    if (frame.clientWidth !== width) waiting = requestAnimationFrame(measure);
  });
  resized.observe(frame);
  frame.addEventListener("load", measure);
  return () => {
    cancelAnimationFrame(waiting);
    resized.disconnect();
    frame.removeEventListener("load", measure);
  };
}

/** Shows foreign HTML, which can neither run anything nor reach the page around it. */
export function HtmlFrame({
  content,
  links = false,
  fits = false,
  onPaper = false,
  className,
  ...frame
}: HtmlFrameProps) {
  const page = useMemo(() => readablePage(content, onPaper), [content, onPaper]);
  const element = useRef<HTMLIFrameElement>(null);
  useEffect(() => (fits && element.current ? followHeight(element.current) : undefined), [fits]);
  // Without scripts, being of this page's origin only lets the height be read.
  const allowed = [fits && "allow-same-origin", links && "allow-popups allow-popups-to-escape-sandbox"];
  return (
    <iframe
      {...frame}
      ref={element}
      srcDoc={page}
      sandbox={allowed.filter(Boolean).join(" ")}
      className={classNames(styles.frame, className)}
    />
  );
}
