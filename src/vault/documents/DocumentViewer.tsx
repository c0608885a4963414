/*
 * Shows one document with its details, zoom, download and sharing, either in a dialog over the
 * page or inside the host's area. DocumentViewer picks the frame and OpenedViewer does the work in
 * both cases. The id on show is state of its own, so a link to another document can replace it
 * while the host's nodeId stays the same; that id feeds the loading hook, the download and both
 * share dialogs. The zoom is shared by the header controls, the menu, the content and a key
 * listener on the window.
 */
import { type ReactNode, useEffect, useEffectEvent, useId, useLayoutEffect, useRef, useState } from "react";
import { useAction } from "../../session/actions/useAction";
import { Dialog } from "../../ui/dialogs/Dialog";
import { Menu, MenuItem } from "../../ui/dialogs/Menu";
import { saveFile } from "../../ui/files/saveFile";
import { LazyPart } from "../../ui/lazy/LazyPart";
import { lazyView } from "../../ui/lazy/lazyView";
import { ZoomControls } from "../../ui/pdf/ZoomControls";
import { ZOOM, zoomByKey } from "../../ui/pdf/zoom";
import { DiamondGlyph } from "../../ui/primitives/DiamondGlyph";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
import { StatusChip } from "../../ui/primitives/StatusChip";
import { SignButton, WordButton } from "../../ui/primitives/WordButton";
import { classNames } from "../../ui/styles/classNames";
import { useNarrowWindow } from "../../ui/window/useNarrowWindow";
import { docApi } from "../sharedDocApi";
import { DocumentMetadataPanel, type OpenRelated } from "./DocumentMetadataPanel";
import { DocumentContent, DocumentViewerNotice } from "./DocumentPreviews";
import styles from "./DocumentViewer.module.css";
import { documentErrorText, documentStatusTone, isVoid } from "./documentFormat";
import type { DocApi } from "./documentsClient";
import { useOpenedDocument } from "./useOpenedDocument";

/**
 * The import sits inside the function, so the dialog's module is not fetched along with the
 * viewer's own code.
 */
const ShareDialog = lazyView(async () => (await import("../sharing/ShareDialog")).ShareDialog);
const UniversalShareModal = lazyView(async () => (await import("../sharing/UniversalShareModal")).UniversalShareModal);

/** Up to this width the details rise over the document. */
const DETAILS_OVER_PX = 640;

interface DocumentViewerProps {
  /**
   * The document to open first. A followed link may replace it on show until the host passes
   * another one.
   */
  nodeId: string;
  api?: DocApi;
  /**
   * Left out, no close button is drawn in the head or foot, and Escape does nothing inline.
   */
  onClose?: () => void;
  /** A linked record that is no document was chosen. */
  onOpenRelated?: OpenRelated;
  /** Where the document is open, as the foot says. */
  context?: { label?: string };
  /**
   * Wins over the record's own title in the heading, but plays no part in the file name of a saved
   * copy.
   */
  titleOverride?: string;
  /** Fills the host's area instead of covering the page. */
  inline?: boolean;
  /** The member's seat. */
  shareRole?: string;
  /**
   * True when left out; false hides both share buttons, whatever the record says.
   */
  shareable?: boolean;
}

/** One document of the vault, with what is known of it. */
export function DocumentViewer({ inline = false, ...viewer }: DocumentViewerProps) {
  // Read before the inline return, though only the dialog needs it: hooks must run in the same
  // order on each render, and inline may change.
  const phone = useNarrowWindow();
  if (inline) return <OpenedViewer {...viewer} inline />;
  return (
    <Dialog label="Document" title={null} width={1100} placement={phone ? "screen" : "centre"} onClose={viewer.onClose}>
      <OpenedViewer {...viewer} inline={false} />
    </Dialog>
  );
}

/** Keys pressed in a field or dialog elsewhere are meant for that, and so are all while another dialog is open. */
function isMeantElsewhere(event: KeyboardEvent, viewer: HTMLElement | null): boolean {
  const { target } = event;
  // A press inside the viewer is its own, even in a field there. A target that is no element, such
  // as the document itself, belongs to no field, so the viewer may take it too.
  if (!(target instanceof Element) || viewer?.contains(target)) return false;
  // With the focus in a search field of the page, place is that field, which doesn't hold the
  // viewer, so the answer is true. With the focus on the dialog around the viewer, place holds it,
  // so the answer is false.
  const place = target.closest("input, textarea, select, [contenteditable], dialog, [role=dialog]");
  // A press on the document's own words puts the focus on the dialog around it.
  return place !== null && !place.contains(viewer);
}

function OpenedViewer({
  nodeId,
  api = docApi,
  onClose,
  onOpenRelated,
  context,
  titleOverride,
  inline,
  shareRole,
  shareable = true,
}: DocumentViewerProps) {
  // The host's nodeId is kept beside the id on show, to tell a changed prop from a followed link.
  // After a link from "a" to "b" this is nodeId "a", id "b"; if the host then passes "c", both
  // become "c".
  const [shown, setShown] = useState({ nodeId, id: nodeId });
  const [zoom, setZoom] = useState(ZOOM.usual);
  // State set while rendering makes React run this component again before its children, so the
  // former document isn't drawn under the new nodeId. The condition is false on that second run,
  // which prevents a loop.
  if (shown.nodeId !== nodeId) {
    setShown({ nodeId, id: nodeId });
    setZoom(ZOOM.usual);
  }
  const { id } = shown;
  const { meta, content, preview, error } = useOpenedDocument(id, api);
  const phone = useNarrowWindow();
  // The width counts only for the first render; a window that narrows later doesn't close the
  // details.
  const [detailsOpen, setDetailsOpen] = useState(!phone);
  // Which share dialog is open, if any. While one is, onKey ignores the keyboard.
  const [sharing, setSharing] = useState<"people" | "anywhere" | null>(null);
  const download = useAction();
  const viewer = useRef<HTMLElement>(null);
  const menuId = useId();
  // A layout effect runs before the browser paints, so details that don't fit aren't seen to open
  // and close again. At a width of 640 they close, at 641 they stay.
  useLayoutEffect(() => {
    // Beside a narrow conversation they would lie over the document that was just opened.
    if (inline && (viewer.current?.clientWidth ?? 0) <= DETAILS_OVER_PX) setDetailsOpen(false);
  }, [inline]);

  // The article can take the focus only because of its tabIndex of -1.
  useEffect(() => {
    // Until there is something to read, whose keys are the likeliest.
    if (!inline) viewer.current?.focus();
  }, [inline]);
  // Joined with || rather than ??, so an empty title also falls through to the next choice.
  const title = titleOverride || meta?.title || meta?.name || "Document";
  // Needs an explicit true, so there is no download while the record is loading or when it doesn't
  // mention the right.
  const canDownload = meta?.permitted?.download === true;
  const detailsLabel = detailsOpen ? "Hide details" : "Details";
  // A document that somebody else shared with the member can't be shared on from here, nor one
  // whose record hasn't arrived or that failed to open.
  const canShare = shareable && meta !== undefined && !meta.share && !error;

  // An effect event sees the latest zoom, sharing and onClose at each press, so the listener below
  // can be added once and still not work with old values.
  const onKey = useEffectEvent((event: KeyboardEvent) => {
    if (sharing || event.defaultPrevented || isMeantElsewhere(event, viewer.current)) return;
    if (event.key === "Escape" && inline) {
      onClose?.();
      return;
    }
    // Undefined means that the press doesn't change the zoom and keeps its normal effect.
    // Otherwise the default is prevented, so that the browser doesn't act on the same press.
    const next = zoomByKey(event, zoom);
    if (next === undefined) return;
    event.preventDefault();
    setZoom(next);
  });
  // On the window, so that the keys work before anything in the viewer has the focus. The cleanup
  // removes the same function that was added.
  useEffect(() => {
    window.addEventListener("keydown", onKey);
    return () => window.removeEventListener("keydown", onKey);
  }, []);

  // Serves the foot's button and the content's onSave alike. Both go through one action, so its
  // busy state and its error show in the foot whichever was used.
  const saveCopy = () =>
    download.run(async () => {
      saveFile(await api.downloadBlob(id), meta?.name || meta?.title || "document");
    }, documentErrorText);
  // A linked document opens in this same viewer, and the error of the former one's download is
  // cleared with it. Other kinds go to the host and do nothing if it gave no handler.
  const openRelated: OpenRelated = (kind, target, relationship) => {
    if (kind === "document") {
      setShown({ nodeId, id: target });
      download.clear();
    } else onOpenRelated?.(kind, target, relationship);
  };

  // An error is tested first, so it shows even if content is there; without either, the document
  // counts as still opening.
  let body: ReactNode;
  if (error) body = <DocumentViewerNotice title="Document" lines={[error]} />;
  else if (!content) body = <DocumentViewerNotice title="Opening document" />;
  else {
    // The key makes React build the content anew for each id, so state held inside it doesn't pass
    // from one document to the next.
    body = (
      <DocumentContent
        key={id}
        title={title}
        content={content}
        preview={preview}
        zoom={zoom}
        onZoom={setZoom}
        onSave={canDownload ? saveCopy : undefined}
      />
    );
  }

  // The head's tools and the menu drive the same state, so either may be used. The button behind
  // the details is hidden from screen readers and the tab order, because the sheet's own close
  // button does the same.
  return (
    <article
      ref={viewer}
      tabIndex={-1}
      className={classNames(styles.viewer, !inline && styles.over)}
      aria-label={title}
      aria-busy={!content && !error}
    >
      <header className={styles.head}>
        <DiamondGlyph size={5} />
        <h2 className={styles.title}>{title}</h2>
        {meta?.doc_type ? (
          <span className={styles.type}>
            <StatusChip tone="dim">{meta.doc_type.replaceAll("_", " ")}</StatusChip>
          </span>
        ) : null}
        {meta?.doc_status ? (
          <span className={classNames(styles.state, isVoid(meta.doc_status) && styles.void)}>
            <StatusChip tone={documentStatusTone(meta.doc_status)}>{meta.doc_status}</StatusChip>
          </span>
        ) : null}
        <div className={styles.end}>
          <div className={styles.tools}>
            <ZoomControls zoom={zoom} onZoom={setZoom} />
            <WordButton onClick={() => setDetailsOpen(!detailsOpen)}>{detailsLabel}</WordButton>
          </div>
          <SignButton
            sign="dots"
            size={16}
            label="Zoom and details"
            popoverTarget={menuId}
            aria-haspopup="menu"
            className={styles.more}
          />
          <Menu id={menuId} aria-label="Zoom and details" className={styles.menu}>
            <div className={styles.zoom}>
              <SpacedLabel>Zoom</SpacedLabel>
              <ZoomControls inMenu zoom={zoom} onZoom={setZoom} />
            </div>
            <MenuItem onChoose={() => setDetailsOpen(!detailsOpen)}>{detailsLabel}</MenuItem>
          </Menu>
          {onClose ? <SignButton sign="close" label="Close" onClick={onClose} /> : null}
        </div>
      </header>
      <div className={styles.body}>
        <div className={styles.content}>{body}</div>
        {detailsOpen && meta ? (
          <button
            type="button"
            aria-hidden="true"
            tabIndex={-1}
            className={styles.dimmed}
            onClick={() => setDetailsOpen(false)}
          />
        ) : null}
        {detailsOpen && meta ? (
          <aside className={styles.details} aria-label="Document Details">
            <div className={styles.sheetHead}>
              <span>Document Details</span>
              <SignButton sign="close" label="Hide details" onClick={() => setDetailsOpen(false)} />
            </div>
            <DocumentMetadataPanel meta={meta} onOpenRelated={openRelated} />
          </aside>
        ) : null}
      </div>
      <footer className={styles.foot}>
        <span className={styles.place}>{context?.label || "House record"}</span>
        {download.told.error ? (
          <span role="alert" className={styles.error}>
            {download.told.error}
          </span>
        ) : null}
        {canShare ? (
          <>
            <WordButton onClick={() => setSharing("people")}>Share</WordButton>
            <WordButton onClick={() => setSharing("anywhere")}>Chat / Email</WordButton>
          </>
        ) : null}
        {canDownload ? (
          <PortalButton primary small disabled={download.busy} onClick={saveCopy}>
            {download.busy ? "Preparing…" : "Download"}
          </PortalButton>
        ) : null}
        {onClose ? (
          <PortalButton small className={styles.leave} onClick={onClose}>
            Close
          </PortalButton>
        ) : null}
      </footer>
      <LazyPart>
        {sharing === "people" ? (
          <ShareDialog nodeId={id} name={title} api={api} seat={shareRole} onClose={() => setSharing(null)} />
        ) : null}
        {sharing === "anywhere" ? (
          <UniversalShareModal
            item={{ kind: "document", id, title, ext: meta?.ext }}
            seat={shareRole}
            onClose={() => setSharing(null)}
          />
        ) : null}
      </LazyPart>
    </article>
  );
}
