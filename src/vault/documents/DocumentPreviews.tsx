import { type CSSProperties, type ReactNode, type SyntheticEvent, useMemo, useState } from "react";
import { HtmlFrame } from "../../ui/files/HtmlFrame";
import { useFocusAwaited } from "../../ui/focus/useFocusAwaited";
import { withoutPiles } from "../../ui/formats/cutText";
import { PdfFrame } from "../../ui/pdf/PdfFrame";
import { DiamondGlyph } from "../../ui/primitives/DiamondGlyph";
import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
import { WordButton } from "../../ui/primitives/WordButton";
import { classNames } from "../../ui/styles/classNames";
import styles from "./DocumentPreviews.module.css";
import { formatDocumentSize } from "./documentFormat";
import type { DocumentBlock, DocumentPreview, DocumentSheet } from "./documentRecords";
import type { OpenedContent } from "./useOpenedDocument";

export function DocumentViewerNotice({ title, lines = [] }: { title: string; lines?: readonly string[] }) {
  return (
    <div className={styles.notice} role="status">
      <DiamondGlyph size={6} />
      <SpacedLabel reading>{title}</SpacedLabel>
      {lines.filter(Boolean).map((line) => (
        <p key={line}>{line}</p>
      ))}
    </div>
  );
}

function Rows({ rows }: { rows: readonly (readonly string[])[] }) {
  return (
    <table className={styles.rows}>
      <tbody>
        {rows.map((row, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a sheet's rows have nothing else
          <tr key={at}>
            {row.map((cell, column) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: nor have its cells
              <td key={column} title={cell}>
                {cell}
              </td>
            ))}
          </tr>
        ))}
      </tbody>
    </table>
  );
}

/** A workbook as the House reads it. */
export function DocumentSheetPreview({ sheets }: { sheets: readonly DocumentSheet[] }) {
  const [chosen, setChosen] = useState(0);
  const sheet = sheets[chosen] ?? sheets[0];
  if (!sheet) return null;
  return (
    <div>
      {sheets.length > 1 ? (
        <div className={styles.sheets}>
          {sheets.map(({ name }, at) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: sheets may share a name
            <WordButton key={at} aria-pressed={sheets[at] === sheet} onClick={() => setChosen(at)}>
              {name}
            </WordButton>
          ))}
        </div>
      ) : null}
      <div className={styles.sheet}>
        <Rows rows={sheet.rows} />
      </div>
      {sheet.truncated ? <SpacedLabel>PREVIEW TRUNCATED — DOWNLOAD FOR THE FULL SHEET</SpacedLabel> : null}
    </div>
  );
}

/** A letter or report as the House reads it. */
export function DocumentBlocksPreview({ blocks }: { blocks: readonly DocumentBlock[] }) {
  return (
    <div className={styles.blocks}>
      {blocks.map(({ t, text, rows }, at) => {
        // biome-ignore-start lint/suspicious/noArrayIndexKey: blocks have nothing else
        if (t === "h")
          return (
            <h3 key={at} dir="auto">
              {text}
            </h3>
          );
        if (t === "table") return <Rows key={at} rows={rows} />;
        return (
          <p key={at} dir="auto">
            {text}
          </p>
        );
        // biome-ignore-end lint/suspicious/noArrayIndexKey: blocks have nothing else
      })}
    </div>
  );
}

/** Whole lines, as far as they aren't longer themselves. */
const BLOCKS = /.{1,10000}(?:\n|$)|.{10000}/gsu;

/** A plain text in blocks that are laid out only near the view: a long one as a whole would hold up the page. */
function PlainText({ text, zoom }: { text: string; zoom: number }) {
  const blocks = useMemo(() => withoutPiles(text).match(BLOCKS) ?? [], [text]);
  return (
    <pre className={styles.text} style={{ fontSize: `${((11.5 * zoom) / 100).toFixed(1)}px` }}>
      {blocks.map((block, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: blocks have nothing else
        <span key={at}>{block}</span>
      ))}
    </pre>
  );
}

const zoomed = (zoom: number): CSSProperties => ({ zoom: zoom / 100 });

/** A page in a frame grows with its zoom; smaller than whole, it shrinks from its corner. */
const framed = (zoom: number): CSSProperties => ({
  width: `${Math.max(100, zoom)}%`,
  height: `${Math.max(100, zoom)}%`,
  ...(zoom < 100 && { transform: `scale(${zoom / 100})`, transformOrigin: "top left" }),
});

function Scrolled({ label, className, children }: { label: string; className?: string; children: ReactNode }) {
  const element = useFocusAwaited<HTMLElement>();
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: a scrolling region must be reachable by keyboard
    <section ref={element} className={classNames(styles.content, className)} tabIndex={0} aria-label={label}>
      {children}
    </section>
  );
}

/** What a browser has recorded doesn't say how long it is: only its end does, and before that nobody can move in it. */
function findLength({ currentTarget: video }: SyntheticEvent<HTMLVideoElement>): void {
  if (Number.isFinite(video.duration)) return;
  const toStart = () => {
    video.currentTime = 0;
  };
  video.addEventListener("seeked", toStart, { once: true });
  video.currentTime = Number.MAX_SAFE_INTEGER;
}

interface DocumentContentProps {
  title: string;
  content: OpenedContent;
  preview?: DocumentPreview;
  zoom: number;
  onZoom: (zoom: number) => void;
  /** For a member who may download it. */
  onSave?: () => void;
}

/** A document in the way that suits its type. */
export function DocumentContent({ title, content, preview, zoom, onZoom, onSave }: DocumentContentProps) {
  const { mime, size, extension, text, pdf, address } = content;
  const [isBroken, setIsBroken] = useState(false);
  const kind = mime.split("/")[0];
  const about = (...parts: string[]) => [...parts, formatDocumentSize(size)].filter(Boolean).join(" · ");
  const show = (view: ReactNode, className?: string) => (
    <Scrolled label={`Content of ${title}`} className={className}>
      {view}
    </Scrolled>
  );

  if (pdf) {
    return <PdfFrame title={`Content of ${title}`} content={pdf} zoom={zoom} onZoom={onZoom} onSave={onSave} />;
  }
  if (kind === "image" && isBroken) {
    const isPhoto = extension === "heic" || extension === "heif";
    return (
      <DocumentViewerNotice
        title={
          isPhoto
            ? `This ${extension.toUpperCase()} photo cannot be previewed in this browser`
            : "This image cannot be previewed"
        }
        lines={[
          about(extension ? `.${extension}` : ""),
          onSave ? "Use Download below to open it on your device." : "Ask the House for a downloadable copy.",
        ]}
      />
    );
  }
  if (kind === "image") {
    const fitted = zoom === 100;
    return show(
      <img
        src={address}
        alt={title}
        className={fitted ? styles.fitted : styles.picture}
        style={fitted ? undefined : { width: `${zoom}%` }}
        onError={() => setIsBroken(true)}
      />,
      zoom <= 100 ? styles.centred : undefined,
    );
  }
  if (kind === "text" && !text?.trim()) return <DocumentViewerNotice title="This document is empty" />;
  if (mime === "text/html") {
    return show(<HtmlFrame title={title} content={text ?? ""} style={framed(zoom)} />);
  }
  if (kind === "text") return show(<PlainText text={text ?? ""} zoom={zoom} />);
  if (preview?.kind === "sheet")
    return show(
      <div style={zoomed(zoom)}>
        <DocumentSheetPreview sheets={preview.sheets} />
      </div>,
    );
  if (preview?.kind === "doc")
    return show(
      <div style={zoomed(zoom)}>
        <DocumentBlocksPreview blocks={preview.blocks} />
      </div>,
    );
  // biome-ignore lint/a11y/useMediaCaption: a member's own recording has none
  const video = <video src={address} controls className={styles.fitted} onLoadedMetadata={findLength} />;
  if (kind === "video") return show(video, styles.centred);
  // biome-ignore lint/a11y/useMediaCaption: a member's own recording has none
  if (kind === "audio") return show(<audio src={address} controls className={styles.sound} />, styles.centred);
  return (
    <DocumentViewerNotice
      title="Preview not supported for this format"
      lines={[
        about(mime || "unknown type"),
        onSave ? "Use Download below to retrieve the file." : "This format has no in-app preview.",
      ]}
    />
  );
}
