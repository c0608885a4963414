import { isFocusLost } from "../focus/isFocusLost";
import { lastFocused } from "../focus/lastFocus";

/** Open notices that nothing may cover. */
const notices = new Set<HTMLDialogElement>();
/** What opens the dialogs that wait for a notice to go. */
const waiting = new Set<() => void>();
/** From the lowest to the topmost. */
let open: readonly HTMLDialogElement[] = [];
const watching = new Set<() => void>();

function setOpen(dialogs: readonly HTMLDialogElement[]): void {
  open = dialogs;
  for (const tell of watching) tell();
}

export const topDialog = () => open.at(-1);

/** Whether it is to be on screen, whatever the browser has done with it. */
export const isToBeOpen = (dialog: HTMLDialogElement) => open.includes(dialog);

export function onTopDialog(changed: () => void): () => void {
  watching.add(changed);
  return () => watching.delete(changed);
}

/** Lays a dialog over everything. The focus goes to its content, past the ways out in its head. */
export function showDialog(dialog: HTMLDialogElement, head: HTMLElement | null): void {
  head?.toggleAttribute("inert", true);
  dialog.showModal();
  head?.toggleAttribute("inert", false);
  // The browser goes to the first control, which may lie at the end of a long text.
  if (dialog.scrollTop > 0) {
    dialog.focus();
    dialog.scrollTop = 0;
  }
  setOpen([...open.filter((other) => other !== dialog), dialog]);
}

/**
 * Remembers where the member is writing and returns what puts the caret back there: Chromium gives a text field the
 * focus back without it, and what is typed then goes nowhere.
 */
function holdCaret(): () => void {
  const field = document.activeElement;
  if (!(field instanceof HTMLTextAreaElement || field instanceof HTMLInputElement)) return () => {};
  const { selectionStart, selectionEnd } = field;
  return () => {
    // Fields for numbers and dates have no caret to set.
    if (document.activeElement === field && selectionStart !== null) {
      field.setSelectionRange(selectionStart, selectionEnd);
    }
  };
}

/**
 * Opens a dialog and returns what closes it. The browser lays what opens last on top, so a dialog that comes while a
 * notice is up waits for its end: to open the notice anew would take the focus and the caret from whoever types in it.
 */
export function openInTurn(dialog: HTMLDialogElement, head: HTMLElement | null, above: boolean): () => void {
  let giveCaretBack = () => {};
  let opener: EventTarget | undefined;
  const show = () => {
    waiting.delete(show);
    opener = lastFocused();
    giveCaretBack = holdCaret();
    showDialog(dialog, head);
  };
  const covers = !above && [...notices].some((notice) => !notice.contains(dialog));
  if (covers) waiting.add(show);
  else show();
  if (above) notices.add(dialog);
  return () => {
    waiting.delete(show);
    notices.delete(dialog);
    // Before 130, Chromium crashes if words have just changed in a size container around the dialog: this lays them out.
    dialog.getBoundingClientRect();
    dialog.close();
    giveCaretBack();
    setOpen(open.filter((other) => other !== dialog));
    // The browser gives the focus back, but not to a button that was disabled as the dialog opened.
    if (isFocusLost() && opener instanceof HTMLButtonElement) opener.focus({ preventScroll: true });
    // It may be gone by now, as a contract's row is once that is signed.
    const beneath = topDialog() ?? dialog.parentElement?.closest<HTMLElement>("[tabindex]");
    if (isFocusLost()) beneath?.focus({ preventScroll: true });
    if (above && notices.size === 0) for (const showNext of [...waiting]) showNext();
  };
}
