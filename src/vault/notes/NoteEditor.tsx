/*
 * Draws one note for writing and sends the member's input to the owner through `edit`; the note
 * isn't held here. What is held here is passing: the open history, the assistant's suggestion and
 * a question that waits for an answer. Leaving and restoring both go through `dropping`, which
 * asks first when there are changes. Assistant answers arrive late, so they are checked against
 * the present state before they are used. A body that comes from the assistant also makes the text
 * editor start afresh, which typing doesn't.
 */
import { useId, useRef, useState } from "react";
import { PAPERS_KEEP_READERS } from "../../session/firmPrivacy";
import { failureText } from "../../session/requests/replyFailure";
import { ConfirmBox } from "../../ui/dialogs/ConfirmBox";
import { Menu, MenuItem } from "../../ui/dialogs/Menu";
import { CheckField, TextField } from "../../ui/fields/Field";
import { isReadable } from "../../ui/fields/isReadable";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { usePageSteps } from "../../ui/panels/usePageSteps";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
import { SignButton, WordButton } from "../../ui/primitives/WordButton";
import { useSingleAction } from "../../ui/timing/useSingleAction";
import type { EditedNote, EditNote } from "./editedNote";
import { NoteAssistant, type NoteSuggestion } from "./NoteAssistant";
import { NoteDocuments } from "./NoteDocuments";
import styles from "./NoteEditor.module.css";
import { NoteHistory } from "./NoteHistory";
import { NoteLinkPicker } from "./NoteLinkPicker";
import { NoteRichTextEditor } from "./NoteRichTextEditor";
import {
  loadNoteVersions,
  mayBeFiled,
  NOTE_ASSIST_ACTIONS,
  type NoteVersion,
  runNoteAssist,
  withoutTitle,
} from "./noteRequests";

/**
 * Pairs the kind that the picker searches with the note's field that holds the id. `as const`
 * keeps the literal names, so `note[field]` stays typed.
 */
const LINKS = [
  ["client", "client_id"],
  ["asset", "asset_id"],
  ["project", "project_id"],
] as const;

interface NoteEditorProps {
  note: EditedNote;
  edit: EditNote;
  /** Whether the member's firm allows private notes; null without a firm. */
  allowsPrivate: boolean | null;
  /** A save or a restore is under way. */
  busy: boolean;
  onFlash: (text: string) => void;
  onSave: () => void;
  onRestore: (version: number) => void;
  onLeave: () => void;
}

/** One note as the member writes it. Nothing here reaches the House before SAVE. */
export function NoteEditor(props: NoteEditorProps) {
  const { note, edit, allowsPrivate, busy, onFlash, onSave, onRestore, onLeave } = props;
  // Null while the history is closed. An empty list still counts as open.
  const [versions, setVersions] = useState<readonly NoteVersion[] | null>(null);
  const [suggestion, setSuggestion] = useState<NoteSuggestion | null>(null);
  /** What would drop the member's changes, until they agree. */
  const [asked, setAsked] = useState<{ label: string; act: () => void } | null>(null);
  const [readHistory] = useSingleAction();
  const [suggest] = useSingleAction();
  const editor = useRef<HTMLDivElement>(null);
  const assistMenu = useId();
  // The assistant's buttons vanish with its box, so the ref sits on the div around it, which stays
  // on the page and can take the focus through its tabIndex of -1.
  const assistant = useFocusKept<HTMLDivElement>(suggestion === null);

  // With `changes` at 0 the act runs at once; at 3 it is put aside in `asked`, and the confirm box
  // runs it or forgets it. The label becomes the box's confirm button.
  const dropping = (label: string, act: () => void) => {
    if (note.changes > 0) setAsked({ label, act });
    else act();
  };
  // The NOTES button and usePageSteps get the same function, so neither way out skips the
  // question.
  const leave = () => dropping("Discard", onLeave);
  usePageSteps(editor, 1, leave);
  const save = () => {
    // The check looks at the elements on the page because the state can't tell everything: a
    // half-filled datetime-local field reports an empty value, just as a cleared one does.
    if (editor.current && isReadable(editor.current)) onSave();
  };
  const toggleHistory = () => {
    // Closing drops the versions, so the next opening reads them anew and includes saves made in
    // between.
    if (versions) setVersions(null);
    else void readHistory(async () => setVersions(await loadNoteVersions(note.id)));
  };
  const assist = async ([action, label]: (typeof NOTE_ASSIST_ACTIONS)[number]) => {
    // This very object marks the request. The answer is taken further down only if the object is
    // still the state, so a dismissed suggestion doesn't come back, and when a second action is
    // chosen the first one's late answer is dropped. Until `words` is there, the box shows that it
    // is writing. A failure becomes words as well, with isRefusal set so that they can't be put
    // into the note.
    const begun = { action: label };
    setSuggestion(begun);
    const answer = await runNoteAssist(action, note).then(
      (words) => ({ words: withoutTitle(words, note) }),
      (failure) => ({
        words: `The assistant is unavailable: ${failureText(failure, "unavailable")}`,
        isRefusal: true,
      }),
    );
    setSuggestion((now) => (now === begun ? { ...begun, ...answer } : now));
  };
  const replaceBody = (body: string) => {
    // `bodies` is the React key of the text editor, so going from 2 to 3 mounts a new one with the
    // new body as its `initial`. Typing changes `body` alone; a new key at each letter would throw
    // away the editor under the member's hands. APPEND comes through here too, with the old body
    // in front.
    edit(({ bodies }) => ({ body, bodies: bodies + 1 }));
    setSuggestion(null);
  };
  const suggestTags = () =>
    suggest(async () => {
      // A failure is caught here and not shown, unlike one in `assist`. Tags on separate lines are
      // joined for the field: "lease" and "rent" become "lease, rent".
      const words = await runNoteAssist("suggest_tags", note).catch(() => "");
      // What the member has typed meanwhile stays.
      if (words) edit((now) => (now.tagsText === note.tagsText ? { tagsText: words.replaceAll("\n", ", ") } : {}));
    });

  // Tags and reminder show the member's raw text once there is some and the stored value before
  // that, so a comma just typed isn't tidied away. The choice of visibility appears for a new note
  // or the member's own, and not without a firm. Restoring asks only when there are changes to
  // lose.
  return (
    <div ref={editor} className={styles.editor}>
      <header className={styles.head}>
        <WordButton data-takes-focus={note.id ? "" : undefined} quiet sign="arrowLeft" disabled={busy} onClick={leave}>
          NOTES
        </WordButton>
        {note.id ? (
          <WordButton quiet aria-expanded={versions !== null} onClick={toggleHistory}>
            HISTORY
          </WordButton>
        ) : null}
        <PortalButton primary small disabled={busy} onClick={save}>
          SAVE
        </PortalButton>
        <ErrorStrip>{note.unsaved}</ErrorStrip>
      </header>
      {asked ? (
        <ConfirmBox
          danger
          confirmLabel={asked.label}
          cancelLabel="Keep writing"
          onConfirm={() => {
            // The box is closed first. `asked` is still this render's value, so its act can run
            // after the state is cleared.
            setAsked(null);
            asked.act();
          }}
          onCancel={() => setAsked(null)}
        >
          What you have written here isn't saved.
        </ConfirmBox>
      ) : null}
      <input
        data-takes-focus={note.id ? undefined : ""}
        className={styles.title}
        aria-label="Title"
        placeholder="Title"
        value={note.title}
        onChange={({ target }) => edit(() => ({ title: target.value }))}
      />
      {allowsPrivate !== null && (!note.id || note.by_me) ? (
        <NoteVisibility
          isPrivate={note.visibility === "private"}
          allowsPrivate={allowsPrivate}
          keepsReaders={
            [note, note.begun].some(({ visibility }) => visibility === "private") && note.document_ids.some(mayBeFiled)
          }
          onChoose={(visibility) => edit(() => ({ visibility }))}
        />
      ) : null}
      <NoteRichTextEditor
        key={note.bodies}
        initial={note.body}
        onChange={(body) => edit(() => ({ body }))}
        tools={
          <>
            <WordButton sign="spark" popoverTarget={assistMenu} aria-haspopup="menu" className={styles.assist}>
              AI ASSIST…
            </WordButton>
            <Menu id={assistMenu} aria-label="AI assist" className={styles.menu}>
              {NOTE_ASSIST_ACTIONS.map((action) => (
                <MenuItem key={action[0]} onChoose={() => void assist(action)}>
                  {action[1]}
                </MenuItem>
              ))}
            </Menu>
          </>
        }
      />
      <div ref={assistant} tabIndex={-1} className={styles.assistant}>
        {suggestion ? (
          <NoteAssistant
            suggestion={suggestion}
            onReplace={replaceBody}
            onAppend={(words) => replaceBody(`${note.body}\n\n${words}`)}
            onDismiss={() => setSuggestion(null)}
          />
        ) : null}
      </div>
      <NoteDocuments note={note} edit={edit} busy={busy} onFlash={onFlash} />
      <div className={styles.fields}>
        <div className={styles.tags}>
          <TextField
            label="Tags"
            placeholder="Tags (comma separated)"
            value={note.tagsText ?? note.tags.join(", ")}
            onChange={({ target }) => edit(() => ({ tagsText: target.value }))}
          />
          <SignButton sign="spark" label="AI tag suggestions" onClick={() => void suggestTags()} />
        </div>
        <TextField
          label="Reminder"
          type="datetime-local"
          value={note.reminderText ?? note.reminder_at}
          onChange={({ target }) => edit(() => ({ reminderText: target.value }))}
        />
        {LINKS.map(([kind, field]) => (
          <NoteLinkPicker
            key={kind}
            kind={kind}
            value={note[field]}
            placeholder={`Linked ${kind} — type to search`}
            onPick={(id) => edit(() => ({ [field]: id }))}
          />
        ))}
        <div className={styles.states}>
          <CheckField
            label="FOLLOW-UP"
            checked={note.follow_up}
            onChange={({ target }) => edit(() => ({ follow_up: target.checked }))}
          />
          <CheckField
            label="COMPLETED"
            checked={note.completed}
            onChange={({ target }) => edit(() => ({ completed: target.checked }))}
          />
        </div>
      </div>
      {versions ? (
        <NoteHistory versions={versions} onRestore={(version) => dropping("Restore", () => onRestore(version))} />
      ) : null}
    </div>
  );
}

interface NoteVisibilityProps {
  isPrivate: boolean;
  allowsPrivate: boolean;
  /** What is attached may be seen by others than the note, whatever is chosen. */
  keepsReaders: boolean;
  onChoose: (visibility: EditedNote["visibility"]) => void;
}

/**
 * A note that is already private keeps ONLY ME enabled even where the firm doesn't allow it. Once
 * FIRM is chosen there, isPrivate turns false and the button is disabled, so the member can't
 * switch back. The line about readers concerns the attached papers, which this choice doesn't
 * change.
 */
function NoteVisibility({ isPrivate, allowsPrivate, keepsReaders, onChoose }: NoteVisibilityProps) {
  return (
    <div className={styles.visibility}>
      <SpacedLabel>WHO SEES IT</SpacedLabel>
      <WordButton quiet aria-pressed={!isPrivate} onClick={() => onChoose("firm")}>
        FIRM
      </WordButton>
      <WordButton
        quiet
        sign="lock"
        aria-pressed={isPrivate}
        disabled={!allowsPrivate && !isPrivate}
        title={
          allowsPrivate
            ? undefined
            : "Private notes are switched off for your firm — your firm administrator can switch them on"
        }
        onClick={() => onChoose("private")}
      >
        ONLY ME
      </WordButton>
      {keepsReaders ? <p className={styles.note}>{PAPERS_KEEP_READERS}</p> : null}
      {allowsPrivate ? null : (
        <p className={styles.note}>Private notes are off for your firm — your administrator can switch them on.</p>
      )}
    </div>
  );
}
