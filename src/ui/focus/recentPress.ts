import { isEditableElementFocused } from "../../shell/viewport/viewportProbe";

/** What opens later than this, in milliseconds, is no longer what the member waits for. */
const RECENT = 1000;

let pressedAt = Number.NEGATIVE_INFINITY;

/** Whoever wrote a sentence goes on writing, although a key on the button has sent it. */
export const forgetPress = (): void => {
  pressedAt = Number.NEGATIVE_INFINITY;
};

globalThis.window?.addEventListener("input", forgetPress, true);
globalThis.window?.addEventListener(
  "click",
  ({ timeStamp }) => {
    // A button that sends leaves the caret in the text.
    if (isEditableElementFocused()) forgetPress();
    else pressedAt = timeStamp;
  },
  true,
);

/** When the member has pressed something just now, and so goes on in what opens; otherwise 0. */
export const recentPress = (): number => (performance.now() - pressedAt < RECENT ? pressedAt : 0);
