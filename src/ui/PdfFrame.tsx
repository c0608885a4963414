import { type ComponentPropsWithoutRef, useLayoutEffect, useRef } from "react";
import { classNames } from "./classNames";
import styles from "./frames.module.css";
import { PortalButton } from "./primitives/PortalButton";
import { saveFile } from "./saveFile";

interface PdfFrameProps extends Omit<ComponentPropsWithoutRef<"iframe">, "src" | "srcDoc" | "sandbox" | "content"> {
  title: string;
  content: Blob;
  /** In per cent. */
  zoom?: number;
  /** Where the browser has no viewer, the document can be saved under this name. */
  fileName?: string;
  "data-testid"?: string;
}

/** Shows a PDF with the browser's own viewer. */
export function PdfFrame({ content, zoom = 100, fileName, className, ...frame }: PdfFrameProps) {
  const element = useRef<HTMLIFrameElement>(null);
  useLayoutEffect(() => {
    if (!element.current) return;
    // Whatever type came with the bytes: as a PDF they can run nothing, though their address belongs to this page.
    const address = URL.createObjectURL(new Blob([content], { type: "application/pdf" }));
    // Its list of pages would take half of a panel.
    element.current.src = `${address}#zoom=${zoom}&navpanes=0`;
    return () => URL.revokeObjectURL(address);
  }, [content, zoom]);

  if (!navigator.pdfViewerEnabled) {
    // Most phones would save it unasked, under the name of its address.
    return (
      <div className={styles.unshown}>
        <p>This browser can't show PDFs inside a page.</p>
        {fileName ? <PortalButton onClick={() => saveFile(content, fileName)}>Save the PDF</PortalButton> : null}
      </div>
    );
  }
  // The viewer takes another zoom only when it starts.
  return <iframe key={zoom} {...frame} ref={element} className={classNames(styles.frame, className)} />;
}
