import { type FormEvent, useState } from "react";
import { TextField } from "../fields/Field";
import { useFocusKept } from "../focus/useFocusKept";
import { LazyPart } from "../lazy/LazyPart";
import { PortalButton } from "../primitives/PortalButton";
import { classNames } from "../styles/classNames";
import styles from "../styles/frames.module.css";
import { PdfPages } from "./PdfPages";
import { usePdf } from "./usePdf";
import { ZoomControls } from "./ZoomControls";
import { ZOOM, zoomByKey } from "./zoom";

interface PdfFrameProps {
  title: string;
  /** From anywhere, and of any type: nothing in it can run. */
  content: Blob;
  /** In per cent, with `onZoom`, where the host has controls and keys of its own. */
  zoom?: number;
  onZoom?: (zoom: number) => void;
  /** For a member who may have the file: the way on when it can't be shown. */
  onSave?: () => void;
  className?: string;
  "data-testid"?: string;
}

/** Shows a PDF page by page, the same in every browser, with nothing around it that would save the file. */
export function PdfFrame(frame: PdfFrameProps) {
  return (
    <LazyPart>
      <Frame {...frame} />
    </LazyPart>
  );
}

function Frame({ title, content, zoom, onZoom, onSave, className, "data-testid": testId }: PdfFrameProps) {
  const opened = usePdf(content);
  const frame = useFocusKept<HTMLDivElement>(opened.step);
  const [ownZoom, setOwnZoom] = useState(ZOOM.usual);
  const [shownZoom, setZoom] = onZoom ? [zoom ?? ZOOM.usual, onZoom] : [ownZoom, setOwnZoom];
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: hears the keys of what scrolls inside
    <div
      ref={frame}
      tabIndex={-1}
      className={classNames(styles.document, className)}
      data-testid={testId}
      onKeyDown={(event) => {
        const next = onZoom ? undefined : zoomByKey(event, shownZoom);
        if (next === undefined) return;
        event.preventDefault();
        setZoom(next);
      }}
    >
      {opened.step === "opening" ? (
        <p role="status" className={classNames(styles.instead, styles.opening)}>
          Opening the document…
        </p>
      ) : null}
      {opened.step === "locked" ? <Locked {...opened} /> : null}
      {opened.step === "empty" || opened.step === "damaged" ? (
        <div role="alert" className={styles.instead}>
          <p>{opened.step === "empty" ? "This PDF is empty." : "This PDF is damaged and can't be shown."}</p>
          {onSave ? (
            <PortalButton onClick={onSave}>Save the PDF</PortalButton>
          ) : (
            <p>Ask whoever sent it for another copy.</p>
          )}
        </div>
      ) : null}
      {opened.step === "open" ? (
        <>
          {onZoom ? null : <ZoomControls zoom={shownZoom} onZoom={setZoom} />}
          <PdfPages title={title} pdf={opened.pdf} zoom={shownZoom} onZoom={setZoom} />
        </>
      ) : null}
    </div>
  );
}

function Locked({ unlock, isAgain }: { unlock: (password: string) => void; isAgain: boolean }) {
  const [password, setPassword] = useState("");
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (password) unlock(password);
  };
  return (
    <form className={styles.instead} onSubmit={submit}>
      <p role="status">
        {isAgain ? "That isn't the document's password. Please try again." : "This PDF opens with its password."}
      </p>
      <TextField
        focusOnOpen
        type="password"
        label="Password of the document"
        autoComplete="off"
        value={password}
        onChange={(event) => setPassword(event.target.value)}
      />
      <PortalButton type="submit" disabled={!password}>
        Open
      </PortalButton>
    </form>
  );
}
