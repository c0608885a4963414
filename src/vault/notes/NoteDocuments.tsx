/*
 * Lets the member attach documents to a note and detach them; the list of ids lives in the note,
 * and changes reach it through `edit`. A search result and a file from the device both end in
 * attach, which holds the limit and drops duplicates. A device file goes to keepNoteFile first,
 * and the id from there stands in the list like a vault id. Titles learned on the way are
 * remembered here, and a row without one reads it from the vault.
 */
import { useState } from "react";
import { useLoaded } from "../../session/loading/useLoaded";
import { emptyFileText } from "../../session/requests/askHouse";
import { TextField } from "../../ui/fields/Field";
import { FileButton } from "../../ui/fields/FileButton";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { FoundRows } from "../../ui/lists/FoundRows";
import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
import { SignButton, WordButton } from "../../ui/primitives/WordButton";
import { docApi } from "../sharedDocApi";
import { detach, type EditedNote, type EditNote } from "./editedNote";
import styles from "./NoteDocuments.module.css";
import { keepNoteFile, type NoteDocument, searchNoteDocuments, waitingName } from "./noteRequests";

const MOST_DOCUMENTS = 10;

interface NoteDocumentsProps {
  note: EditedNote;
  edit: EditNote;
  /** The note is being saved, and its files are filed with it. */
  busy: boolean;
  onFlash: (text: string) => void;
}

/** The documents that are attached to a note, and the ways to attach another. */
export function NoteDocuments({ note, edit, busy, onFlash }: NoteDocumentsProps) {
  const { document_ids: ids } = note;
  const uploading = busy && ids.some(waitingName);
  const [titles, setTitles] = useState<Readonly<Record<string, string>>>({});
  const [words, setWords] = useState("");
  // The count gives useLoaded a new key at each submit, so the same words can be searched again:
  // "1 lease", then "2 lease". Null means that no search is open.
  const [searched, setSearched] = useState<{ words: string; times: number } | null>(null);
  const found = useLoaded(searched && `${searched.times} ${searched.words}`, (signal) =>
    searchNoteDocuments(searched?.words ?? "", signal),
  );

  // Changes whenever rows or results come or go. Choosing a new document with two attached turns
  // "2 1" into "3 undefined".
  const section = useFocusKept<HTMLElement>(`${ids.length} ${searched?.times}`);

  const attach = ({ id, title }: NoteDocument) => {
    // The tenth document fits, the eleventh is refused. At ten, one that is already attached gets
    // the message too, since the count is looked at first.
    if (ids.length >= MOST_DOCUMENTS) return onFlash(`A note has room for ${MOST_DOCUMENTS} documents.`);
    setTitles((known) => ({ ...known, [id]: title }));
    // Starts from the ids that `edit` hands over, not those of this render. The Set keeps first
    // places: [a, b] with a again stays [a, b].
    edit(({ document_ids }) => ({ document_ids: [...new Set([...document_ids, id])] }));
  };
  const attachFile = (file: File) => {
    const refusal = emptyFileText(file);
    if (refusal) onFlash(refusal);
    else attach({ id: keepNoteFile(file), title: file.name });
  };

  return (
    <section ref={section} tabIndex={-1} className={styles.documents}>
      <SpacedLabel>ATTACHED DOCUMENTS</SpacedLabel>
      {ids.map((id) => (
        <AttachedDocument key={id} id={id} title={waitingName(id) ?? titles[id]} onDetach={() => edit(detach(id))} />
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
          onFile={attachFile}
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
  // The key is null when the title is known, as it is for a file still waiting on this device.
  const { answer } = useLoaded(title === undefined ? id : null, () => docApi.meta(id));
  // `||` also passes over an empty title. The id stands in until a name is there.
  const name = title || answer?.title || answer?.name || id;
  return (
    <p className={styles.attached}>
      {name}
      <SignButton sign="close" size={10} label={`Detach ${name}`} onClick={onDetach} />
    </p>
  );
}
