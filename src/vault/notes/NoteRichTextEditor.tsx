import { type ReactNode, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from "react";
import { WordButton } from "../../ui/primitives/WordButton";
import { asWritten } from "../../ui/styles/asWritten";
import styles from "./NoteRichTextEditor.module.css";
import { editorToNoteText, noteTextToDom } from "./noteMarkup";

const HINT = "Write the note — use B, I, H and LIST above";

interface NoteRichTextEditorProps {
  /** The body that it begins with. */
  initial: string;
  onChange: (body: string) => void;
  /** Stands at the end of the toolbar. */
  tools?: ReactNode;
}

/** The block around the caret, of one kind. */
function aroundCaret(selector: string): Element | null {
  const at = document.getSelection()?.anchorNode;
  return (at instanceof Element ? at : (at?.parentElement ?? null))?.closest(selector) ?? null;
}

function toggleHeading(): void {
  const isHeading = aroundCaret("h1, h2, h3, h4, h5, h6");
  // An item can't be a heading.
  if (aroundCaret("li")) document.execCommand("insertUnorderedList");
  document.execCommand("formatBlock", false, isHeading ? "div" : "h3");
}

function toggleList(): void {
  if (aroundCaret("h1, h2, h3, h4, h5, h6")) document.execCommand("formatBlock", false, "div");
  document.execCommand("insertUnorderedList");
}

/**
 * Inserts plain text at the caret as one change; as text, the browser would type a long one line by line. In a list each
 * line is an item.
 */
function insertWords(text: string): void {
  const lines = text.split(/\r\n?|\n/);
  if (lines.length === 1) {
    document.execCommand("insertText", false, text);
    return;
  }
  const isList = aroundCaret("li");
  const block = document.createElement(isList ? "ul" : "div");
  for (const line of lines) {
    const row = document.createElement(isList ? "li" : "div");
    row.append(line || document.createElement("br"));
    block.append(row);
  }
  document.execCommand("insertHTML", false, isList ? block.outerHTML : block.innerHTML);
}

/** Formatted text that is read and written as a note's light mark-up. */
export function NoteRichTextEditor({ initial, onChange, tools }: NoteRichTextEditorProps) {
  const area = useRef<HTMLDivElement>(null);
  const isFilled = useRef(false);
  /** What was pasted or dropped last: Safari's `beforeinput` has it without its line breaks. */
  const brought = useRef("");
  const [isEmpty, setIsEmpty] = useState(initial === "");

  useLayoutEffect(() => {
    // Its content is the member's from then on, also when the view was hidden for a while.
    if (isFilled.current) return;
    isFilled.current = true;
    area.current?.replaceChildren(noteTextToDom(initial));
  }, [initial]);

  const onInput = () => {
    if (!area.current) return;
    const body = editorToNoteText(area.current);
    setIsEmpty(body === "");
    onChange(body);
  };

  const onBeforeInput = useEffectEvent((event: InputEvent) => {
    const { inputType, dataTransfer } = event;
    if (inputType === "insertLineBreak") document.execCommand("insertParagraph");
    else if (dataTransfer && /^insertFrom(Paste|Drop)/.test(inputType)) {
      const words = brought.current || dataTransfer.getData("text/plain");
      // Not before the drop is over: its place is selected then, and Firefox tells of what is changed.
      if (inputType === "insertFromDrop") setTimeout(() => insertWords(words));
      else insertWords(words);
    } else if (!inputType.startsWith("format") || /^format(Bold|Italic)$/.test(inputType)) return;
    event.preventDefault();
  });
  useEffect(() => {
    const element = area.current;
    element?.addEventListener("beforeinput", onBeforeInput);
    return () => element?.removeEventListener("beforeinput", onBeforeInput);
  }, []);

  /** Acts on the selection, which a press on a button must not take from the editor. */
  const formats = (name: string, act: () => void) => ({
    "aria-label": name,
    onMouseDown: (event: { preventDefault: () => void }) => event.preventDefault(),
    onClick: () => {
      area.current?.focus();
      act();
    },
  });

  return (
    <>
      <div role="toolbar" aria-label="Formatting" className={styles.tools}>
        <WordButton quiet {...formats("Bold", () => document.execCommand("bold"))}>
          <b>B</b>
        </WordButton>
        <WordButton quiet {...formats("Italic", () => document.execCommand("italic"))}>
          <em>I</em>
        </WordButton>
        <WordButton quiet {...formats("Heading", toggleHeading)}>
          H
        </WordButton>
        <WordButton quiet {...formats("List", toggleList)}>
          • LIST
        </WordButton>
        {tools}
      </div>
      <div className={styles.frame}>
        {isEmpty ? (
          <p aria-hidden="true" className={styles.hint}>
            {HINT}
          </p>
        ) : null}
        {/* biome-ignore lint/a11y/useSemanticElements: no field shows formatted text */}
        <div
          ref={area}
          role="textbox"
          aria-multiline="true"
          aria-label="Note"
          aria-placeholder={HINT}
          contentEditable
          suppressContentEditableWarning
          tabIndex={0}
          {...asWritten(`zq-notes-rte ${styles.area}`)}
          onPaste={({ clipboardData }) => {
            brought.current = clipboardData.getData("text/plain");
          }}
          onDrop={({ dataTransfer }) => {
            brought.current = dataTransfer.getData("text/plain");
          }}
          onInput={onInput}
        />
      </div>
    </>
  );
}
