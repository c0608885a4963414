/*
 * Draws a notice for the intake states that have an entry in KINDS and nothing for the others. A
 * partly imported listing also gets buttons to upload, to retry and to open the member's listings.
 * Chosen and dropped files go through the same upload function. Uploading and retrying each have
 * their own single-action guard, whose flag disables the matching button, so one can run beside
 * the other.
 */
import { type CSSProperties, type DragEvent, type MouseEvent, useState } from "react";
import { asRecord, firstId } from "../../session/requests/replyFields";
import { FilesButton } from "../../ui/fields/FilesButton";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { classNames } from "../../ui/styles/classNames";
import { lookProperties } from "../../ui/styles/themeColours";
import { useSingleAction } from "../../ui/timing/useSingleAction";
import { IntakeStatusBadge } from "./IntakeStatusBadge";
import styles from "./intake.module.css";
import { deriveIntakeStatus, intakeReason } from "./intakeStatus";

type TakeFiles = (files: File[], listing: string) => unknown;

interface IntakeStatusBannerProps {
  listing: object;
  status?: string;
  onUploadManual?: TakeFiles;
  onUploadFiles?: TakeFiles;
  onRetryMedia?: (listing: object) => unknown;
  onOpenMyListings?: (press: MouseEvent) => void;
  /** Its host's own colours. */
  theme?: Partial<Record<"gold" | "bone", string>>;
  style?: CSSProperties;
}

const KINDS: Readonly<Record<string, { title: string; tone?: string }>> = {
  import_failed: { title: "IMPORT FAILED", tone: styles.failed },
  media_processing: { title: "MEDIA INGESTION IN PROGRESS", tone: styles.busy },
  partially_imported: { title: "PARTIALLY IMPORTED — SOURCE MEDIA INCOMPLETE", tone: styles.partial },
};
/**
 * Applies to the file button alone; dropped files reach the callback whatever their kind.
 */
const PHOTOGRAPHS = ".jpg,.jpeg,.png,.webp,.heic,.pdf,.zip";

/** What the member should know or do before a listing can be reviewed. Where there is nothing, it isn't there. */
export function IntakeStatusBanner({ listing, status, theme = {}, style, ...host }: IntakeStatusBannerProps) {
  // The hooks stand above the early return because React needs the same hooks in the same order on
  // each render, also when a new status takes the banner away.
  const [isHeld, setHeld] = useState(false);
  const [uploadOnce, uploading] = useSingleAction();
  const [retryOnce, retrying] = useSingleAction();
  const record = asRecord(listing);
  const now = status || deriveIntakeStatus(listing);
  // Looking only at own keys keeps a status such as "constructor" from finding what every object
  // inherits.
  const kind = Object.hasOwn(KINDS, now) ? KINDS[now] : undefined;
  if (!kind) return null;
  // Also handed to the upload callback as the listing, which therefore has to expect "Draft" for a
  // record without an id.
  const label = firstId(record, "id", "listing_id") || "Draft";
  const { onRetryMedia, onOpenMyListings, onUploadManual, onUploadFiles } = host;
  const take = onUploadManual ?? onUploadFiles;

  /** Its host tells how it ended; here it has only ended. */
  const quietly = async (work: () => unknown) => {
    // Catches a throw as well as a rejection, so the guarded promise ends normally and the calls
    // marked void leave no unhandled rejection. Telling the member about a failure is up to the
    // host.
    try {
      await work();
    } catch {}
  };
  const upload = (files: File[]) => {
    if (files.length > 0 && take) void uploadOnce(() => quietly(() => take(files, label)));
  };
  // Makes the handlers for both edges of a drag. Dragged text or links are left to the browser.
  // For files the default must be prevented while they hover, or the browser refuses the drop, and
  // again on the drop, or it may open the file itself.
  const drag = (held: boolean) => (event: DragEvent) => {
    if (!event.dataTransfer.types.includes("Files")) return;
    event.preventDefault();
    setHeld(held);
  };
  // Keeps the press from also reaching a pressable row or card that the banner may stand in.
  const pressed = (act: (press: MouseEvent) => void) => (press: MouseEvent) => {
    press.stopPropagation();
    act(press);
  };
  return (
    <section
      aria-label={kind.title}
      className={classNames(styles.banner, kind.tone, isHeld && styles.held)}
      style={{ ...lookProperties(theme), ...style }}
      onDragOver={drag(true)}
      onDragLeave={drag(false)}
      onDrop={(event) => {
        // Prevents the default and takes the highlight away. After a drop of mere text the file
        // list is empty, and upload then does nothing.
        drag(false)(event);
        upload([...event.dataTransfer.files]);
      }}
    >
      <header>
        <h4>{kind.title}</h4>
        <IntakeStatusBadge size="small" status={now} />
      </header>
      <p>
        <strong>Listing {label}:</strong> {intakeReason(record, now)}
      </p>
      {now === "partially_imported" ? (
        <div className={styles.ways}>
          <FilesButton small accept={PHOTOGRAPHS} disabled={uploading} onFiles={upload}>
            {uploading ? "UPLOADING..." : "+ Upload Photographs / ZIP Manually"}
          </FilesButton>
          {record.source_url && onRetryMedia ? (
            <PortalButton
              small
              disabled={retrying}
              onClick={pressed(() => void retryOnce(() => quietly(() => onRetryMedia(listing))))}
            >
              {retrying ? "RETRYING MEDIA…" : "↻ Retry Media Import"}
            </PortalButton>
          ) : null}
          {onOpenMyListings ? (
            <PortalButton small onClick={pressed(onOpenMyListings)}>
              Open in My Listings →
            </PortalButton>
          ) : null}
        </div>
      ) : null}
    </section>
  );
}
