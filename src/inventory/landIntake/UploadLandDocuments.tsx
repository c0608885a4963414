/*
 * Lets a member collect evidence for a plot and keeps that list in step with uploads still under
 * way. The list itself belongs to the host: each change is worked out from a ref holding the
 * newest version and then reported through `onEvidenceChange`. A file from the device first
 * becomes an "Uploading" row, is then posted as a form, and ends as a "Ready" row, a "Failed" row
 * or the contents of its archive. A vault document joins the list at once, as it already has an id
 * there.
 */
import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { failureText } from "../../session/requests/replyFailure";
import { Dialog } from "../../ui/dialogs/Dialog";
import { FileBox } from "../../ui/fields/FileBox";
import { useBlobAddress } from "../../ui/files/useBlobAddress";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { Part } from "../../ui/panels/Part";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { WordButton } from "../../ui/primitives/WordButton";
import { type LandTheme, landColours } from "../land/landTheme";
import { EvidenceRow } from "./EvidenceRow";
import {
  arrivedEvidence,
  evidenceForm,
  failedEvidence,
  type LandEvidenceFile,
  refusalOf,
  stagedFile,
  withEvidence,
  withVaultDocument,
} from "./landEvidence";
import styles from "./landIntake.module.css";
import { type LandRequestSettings, landApiRequest, landOpportunityPaths } from "./landOpportunityPaths";
import { VaultDocumentPicker } from "./VaultDocumentPicker";

const ACCEPTED = ".pdf,.jpg,.jpeg,.png,.webp,.doc,.docx,.xls,.xlsx,.csv,.zip";

type Evidence = readonly LandEvidenceFile[];
/**
 * One shared array, so that the default is the same object at each render. A fresh `[]` would run
 * the layout effect below every time and empty `latest`.
 */
const NONE: Evidence = [];

interface UploadLandDocumentsProps extends LandRequestSettings {
  /** The host keeps the list. */
  evidenceItems?: Evidence;
  /**
   * Receives the whole new list. It shows only once the host passes it back as `evidenceItems`.
   */
  onEvidenceChange: (items: Evidence) => void;
  role?: string;
  /**
   * Travels as `listing_id` with each upload, unless it is empty or begins with "draft-".
   */
  draftListingId?: string;
  theme?: Partial<LandTheme>;
  disabled?: boolean;
}

/** Gathers the papers of a plot, from the device and from the vault, and has each of them filed. */
export function UploadLandDocuments(props: UploadLandDocumentsProps) {
  const { evidenceItems = NONE, onEvidenceChange, role, draftListingId, theme, disabled = false, ...settings } = props;
  const [error, setError] = useState("");
  const [picking, setPicking] = useState(false);
  // Holds the row as it stood at the click, so the open preview outlasts a change to that row or
  // its removal.
  const [previewed, preview] = useState<LandEvidenceFile>();
  // The button that removes a paper goes with it.
  const place = useFocusKept<HTMLDivElement>(evidenceItems.length);

  // Several uploads run beside one another and beside what the member does: each changes the newest list.
  const latest = useRef(evidenceItems);
  // A list newly passed in by the host replaces the local one, and does so before the browser
  // paints.
  useLayoutEffect(() => {
    latest.current = evidenceItems;
  }, [evidenceItems]);
  const isGone = useRef(false);
  useEffect(() => {
    // React's strict mode runs the cleanup once and mounts again in development; without this
    // reset the ref would stay true and no upload could settle.
    isGone.current = false;
    return () => {
      isGone.current = true;
    };
  }, []);
  const change = (next: (items: Evidence) => Evidence) => {
    // Written before the host has rendered, so that changes in quick succession add up: from [a],
    // adding b and then c gives [a, b, c], not [a, c].
    latest.current = next(latest.current);
    onEvidenceChange(latest.current);
  };

  // Takes just the id of the staged row and looks the rest up when its turn comes, since the
  // member may have chosen a category while it waited.
  const upload = async ({ id }: LandEvidenceFile, refusals: string) => {
    const settle = (replace: (item: LandEvidenceFile) => LandEvidenceFile[]) => {
      // Its host may have begun another plot with a list of its own.
      if (!isGone.current) change((items) => withEvidence(items, id, replace));
    };
    // A row removed while it waited is no longer found, and its file isn't sent.
    const item = latest.current.find((each) => each.id === id);
    if (!item) return;
    try {
      const path = landOpportunityPaths(role).uploadPath(draftListingId);
      const reply = await landApiRequest(settings, path, evidenceForm(item, draftListingId));
      settle((now) => arrivedEvidence(now, reply));
    } catch (failure) {
      const words = failureText(failure, "Document upload failed");
      setError([refusals, words].filter(Boolean).join(" "));
      // The words go into the row too: the strip shows only the latest failure, while each failed
      // row keeps its own.
      settle((now) => [failedEvidence(now, words)]);
    }
  };
  const uploadLandEvidenceFiles = async (files: readonly File[]) => {
    // Whatever isn't taken stands nowhere else, so that no later failure may replace it.
    const refusals = files.map(refusalOf).filter(Boolean).join(" ");
    setError(refusals);
    const staged = files.filter((file) => !refusalOf(file)).map(stagedFile);
    if (staged.length === 0) return;
    // The whole batch is listed before the first request, so that files still waiting also count
    // as "Uploading" and `obstacleIn` holds the submission back.
    change((items) => [...items, ...staged]);
    for (const item of staged) {
      if (isGone.current) return;
      // One file at a time within a batch. A failed request ends as a "Failed" row rather than a
      // rejection, so the next file still gets its turn.
      await upload(item, refusals);
    }
  };

  return (
    <div ref={place} tabIndex={-1} style={landColours(theme)}>
      <Part
        title="UPLOAD LAND DOCUMENTS & PRIMARY EVIDENCE (8 INSTITUTIONAL CATEGORIES)"
        actions={
          <>
            <WordButton sign="vault" disabled={disabled} onClick={() => setPicking(true)}>
              Select from Vault
            </WordButton>
            <WordButton
              disabled={disabled}
              onClick={() => place.current?.querySelector<HTMLInputElement>("input[type=file]")?.click()}
            >
              + Upload from Device / ZIP
            </WordButton>
          </>
        }
      >
        <FileBox
          label="Drag & Drop Title Deed, Affection Plan, Permits, or ZIP Archive here"
          accept={ACCEPTED}
          multiple
          onFiles={uploadLandEvidenceFiles}
        />
        <p className={styles.note}>Supports PDF, JPG, PNG, DOCX, XLSX, and ZIP archives up to 25MB</p>
        <ErrorStrip>{error}</ErrorStrip>
        {evidenceItems.length > 0 ? (
          <ul className={styles.evidence}>
            {evidenceItems.map((item) => (
              <EvidenceRow
                key={item.id}
                item={item}
                onCategory={(category) =>
                  change((items) => withEvidence(items, item.id, (now) => [{ ...now, category }]))
                }
                onPreview={() => preview(item)}
                onRemove={() => change((items) => withEvidence(items, item.id, () => []))}
              />
            ))}
          </ul>
        ) : null}
      </Part>
      {picking ? (
        <VaultDocumentPicker
          role={role}
          settings={settings}
          evidence={evidenceItems}
          onAttach={(document) => change((items) => withVaultDocument(items, document))}
          onClose={() => setPicking(false)}
        />
      ) : null}
      {previewed ? <EvidencePreview item={previewed} onClose={() => preview(undefined)} /> : null}
    </div>
  );
}

function EvidencePreview({ item, onClose }: { item: LandEvidenceFile; onClose: () => void }) {
  const own = useBlobAddress(item.file);
  // A vault document brings its own address; a file from the device has none and is shown from the
  // blob. With neither, the dialog opens without a picture.
  const address = item.previewUrl ?? own;
  return (
    <Dialog label={`PREVIEW: ${item.name}`} width={960} onClose={onClose}>
      {address ? <img src={address} alt={item.name} className={styles.preview} /> : null}
    </Dialog>
  );
}
