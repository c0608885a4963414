import { type ComponentPropsWithoutRef, useMemo } from "react";
import { classNames } from "./classNames";
import { readablePage } from "./foreignHtml";
import styles from "./frames.module.css";

interface HtmlFrameProps extends Omit<ComponentPropsWithoutRef<"iframe">, "src" | "srcDoc" | "sandbox"> {
  title: string;
  /** From anywhere: a mail, a document, a web page. */
  content: string;
  /** Its links open, each in a window of its own. Otherwise they lead nowhere. */
  links?: boolean;
  "data-testid"?: string;
}

/** Shows foreign HTML, which can neither run anything nor reach the page around it. */
export function HtmlFrame({ content, links = false, className, ...frame }: HtmlFrameProps) {
  const page = useMemo(() => readablePage(content), [content]);
  return (
    <iframe
      {...frame}
      srcDoc={page}
      sandbox={links ? "allow-popups allow-popups-to-escape-sandbox" : ""}
      className={classNames(styles.frame, className)}
    />
  );
}
