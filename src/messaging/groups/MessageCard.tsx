/*
 * Shows something shared into a conversation as a card of facts, with the actions its type allows.
 * Title, kind, rows and file name come from the helpers in sharedCard, so the component itself
 * decides which buttons appear and keeps three pieces of state: whether the viewer is open, the
 * brief sign of a copied link, and the download. Buttons need an id as well as the right type, so
 * an asset or task card shows its facts alone.
 */
import { useState } from "react";
import { useAction } from "../../session/actions/useAction";
import { copyText } from "../../ui/files/copyText";
import { saveFile } from "../../ui/files/saveFile";
import { lazyView } from "../../ui/lazy/lazyView";
import { Card } from "../../ui/panels/Card";
import { WordButton } from "../../ui/primitives/WordButton";
import { Fact, Facts } from "../../ui/records/Facts";
import { useBriefly } from "../../ui/timing/useBriefly";
import { docApi } from "../../vault/sharedDocApi";
import { buildCanonicalResourceLink } from "../../vault/sharing/canonicalLink";
import styles from "./MessageCard.module.css";
import {
  cardFileName,
  cardKind,
  cardRows,
  cardTitle,
  isArchive,
  openSharedListing,
  type SharedCard,
} from "./sharedCard";

/**
 * The viewer's module is imported through lazyView; its element is rendered once Preview has set
 * isOpen, and closing takes it out again.
 */
const DocumentViewer = lazyView(async () => (await import("../../vault/documents/DocumentViewer")).DocumentViewer);

interface MessageCardProps {
  card: SharedCard;
}

/** A home, a paper or a task that somebody shared, with the way to it. */
export function MessageCard({ card }: MessageCardProps) {
  const { ctype, ref_id: id, snapshot } = card;
  const [isOpen, setIsOpen] = useState(false);
  const [wasCopied, tellCopied] = useBriefly();
  const download = useAction();

  const copyLink = () => {
    // The empty second handler takes up a refused copy, so no unhandled rejection arises and the
    // status line simply doesn't say "Link copied".
    copyText(buildCanonicalResourceLink({ kind: "listing", id })).then(tellCopied, () => {});
  };
  const save = () =>
    download.run(async () => {
      // saveFile runs only after the download has resolved; a failed one throws here instead, and
      // its message reaches the status line through download.told.error, which goes before the
      // copied text.
      saveFile(await docApi.downloadBlob(id), cardFileName(card));
      return undefined;
    }, "Access unavailable");

  return (
    <Card title={cardTitle(card)} state={cardKind(card)} data-testid="message-card">
      <Facts>
        {cardRows(card).map(([label, value]) => (
          <Fact key={label} label={label}>
            {value}
          </Fact>
        ))}
      </Facts>
      {id && ctype === "property" ? (
        <div className={styles.ways}>
          <WordButton data-testid="message-card-view-listing" onClick={() => openSharedListing(id, snapshot)}>
            View Listing →
          </WordButton>
          {"clipboard" in navigator ? (
            <WordButton quiet data-testid="message-card-copy-link" onClick={copyLink}>
              Copy Link
            </WordButton>
          ) : null}
        </div>
      ) : null}
      {id && ctype === "document" ? (
        <div className={styles.ways}>
          <WordButton data-testid="message-card-preview-doc" onClick={() => setIsOpen(true)}>
            {isArchive(card) ? "Inspect Archive" : "Preview"}
          </WordButton>
          <WordButton quiet data-testid="message-card-download-doc" disabled={download.busy} onClick={save}>
            {download.busy ? "Downloading…" : isArchive(card) ? "Download ZIP" : "Download"}
          </WordButton>
        </div>
      ) : null}
      <p role="status" className={styles.status} data-testid="message-card-status">
        {download.told.error || (wasCopied ? "Link copied" : "")}
      </p>
      {isOpen ? <DocumentViewer nodeId={id} onClose={() => setIsOpen(false)} /> : null}
    </Card>
  );
}
