import { type ComponentPropsWithoutRef, useEffect, useMemo, useRef } from "react";
import { classNames } from "./classNames";
import { readablePage } from "./foreignHtml";
import styles from "./frames.module.css";

interface HtmlFrameProps extends Omit<ComponentPropsWithoutRef<"iframe">, "src" | "srcDoc" | "sandbox"> {
  title: string;
  /** From anywhere: a mail, a document, a web page. */
  content: string;
  /** Its links open, each in a window of its own. Otherwise they lead nowhere. */
  links?: boolean;
  /** As high as what it shows, in place of a height of its own. */
  fits?: boolean;
  "data-testid"?: string;
}

/** In pixels. Beyond it the frame scrolls: what is sized by its window would grow for ever. */
const HIGHEST = 4000;

/** Gives a frame the height of its page, anew with each width. The page must be readable from here. */
function followHeight(frame: HTMLIFrameElement): () => void {
  let width = 0;
  const measure = () => {
    const page = frame.contentDocument?.documentElement;
    if (!page) return;
    width = frame.clientWidth;
    frame.style.height = "0";
    frame.style.height = `${Math.min(Math.max(page.scrollHeight, 24), HIGHEST)}px`;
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
export function HtmlFrame({ content, links = false, fits = false, className, ...frame }: HtmlFrameProps) {
  const page = useMemo(() => readablePage(content), [content]);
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
