import { useState } from "react";
import { useLoaded } from "../../session/loading/useLoaded";
import { failureText } from "../../session/requests/replyFailure";
import { TextField } from "../../ui/fields/Field";
import { FileButton } from "../../ui/fields/FileButton";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { FoundRows } from "../../ui/lists/FoundRows";
import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
import { SignButton, WordButton } from "../../ui/primitives/WordButton";
import { docApi } from "../sharedDocApi";
import styles from "./NoteDocuments.module.css";
import { attachNoteFile, type Note, type NoteDocument, searchNoteDocuments } from "./noteRequests";

interface NoteDocumentsProps {
  ids: readonly string[];
  /** Who sees the note, and with it a file that is attached now. */
  visibility: Note["visibility"];
  onAttach: (id: string) => void;
  onDetach: (id: string) => void;
  /** Whether a file from the member's device is under way. */
  uploading: boolean;
  upload: (action: () => Promise<void>) => Promise<void>;
  onFlash: (text: string) => void;
}

/** The documents of the vault that are attached to a note, and the ways to attach another. */
export function NoteDocuments({ ids, visibility, onAttach, onDetach, uploading, upload, onFlash }: NoteDocumentsProps) {
  const [titles, setTitles] = useState<Readonly<Record<string, string>>>({});
  const [words, setWords] = useState("");
  const [searched, setSearched] = useState<{ words: string; times: number } | null>(null);
  const found = useLoaded(searched && `${searched.times} ${searched.words}`, (signal) =>
    searchNoteDocuments(searched?.words ?? "", signal),
  );

  const section = useFocusKept<HTMLElement>(`${ids.length} ${searched?.times}`);

  const attach = ({ id, title }: NoteDocument) => {
    setTitles((known) => ({ ...known, [id]: title }));
    onAttach(id);
  };
  const attachFile = (file: File) =>
    upload(async () => {
      try {
        attach(await attachNoteFile(file, visibility));
        onFlash("FILED TO THE VAULT — OCR RUNNING");
      } catch (failure) {
        onFlash(failureText(failure, "UPLOAD FAILED"));
      }
    });

  return (
    <section ref={section} tabIndex={-1} className={styles.documents}>
      <SpacedLabel>ATTACHED DOCUMENTS</SpacedLabel>
      {ids.map((id) => (
        <AttachedDocument key={id} id={id} title={titles[id]} onDetach={() => onDetach(id)} />
      ))}
      <form
        className={styles.search}
        onSubmit={(event) => {
          event.preventDefault();
          setSearched({ words, times: (searched?.times ?? 0) + 1 });
        }}
      >
        <TextField
          label="Search the vault to attach"
          labelHidden
          placeholder="Search the vault to attach…"
          enterKeyHint="search"
          value={words}
          onChange={({ target }) => setWords(target.value)}
        />
        <WordButton type="submit">VAULT</WordButton>
        <FileButton
          quiet
          sign={uploading ? undefined : "clip"}
          aria-label="Attach a file from this device"
          title="Attach a file from this device"
          busy={uploading}
          onFile={(file) => void attachFile(file)}
        >
          {uploading ? "…" : null}
        </FileButton>
      </form>
      <p className={styles.note}>Desktop files are OCR-processed and filed in the vault automatically.</p>
      {searched ? (
        <FoundRows
          error={found.error}
          nothing={found.answer?.length === 0 ? "Nothing matched." : ""}
          rows={(found.answer ?? []).map((document) => ({
            id: document.id,
            text: document.title,
            about: document.id,
            onChoose: () => {
              attach(document);
              setSearched(null);
            },
          }))}
        />
      ) : null}
    </section>
  );
}

interface AttachedDocumentProps {
  id: string;
  /** Read from the vault when it isn't known. */
  title?: string;
  onDetach: () => void;
}

function AttachedDocument({ id, title, onDetach }: AttachedDocumentProps) {
  const { answer } = useLoaded(title === undefined ? id : null, () => docApi.meta(id));
  const name = title || answer?.title || answer?.name || id;
  return (
    <p className={styles.attached}>
      {name}
      <SignButton sign="close" size={10} label={`Detach ${name}`} onClick={onDetach} />
    </p>
  );
}
