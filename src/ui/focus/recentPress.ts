import { isEditableElementFocused } from "../../shell/viewport/viewportProbe";

/** What opens later than this, in milliseconds, is no longer what the member waits for. */
const RECENT = 1000;

let pressedAt = Number.NEGATIVE_INFINITY;

// The button that sends leaves the caret in the text, and whoever wrote a sentence goes on writing.
const note = ({ type, timeStamp }: Event) => {
  pressedAt = type === "click" && !isEditableElementFocused() ? timeStamp : Number.NEGATIVE_INFINITY;
};
globalThis.window?.addEventListener("click", note, true);
globalThis.window?.addEventListener("input", note, true);

/** When the member has pressed something just now, and so goes on in what opens; otherwise 0. */
export const recentPress = (): number => (performance.now() - pressedAt < RECENT ? pressedAt : 0);
