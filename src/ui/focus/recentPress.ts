import { isEditableElementFocused } from "../../shell/viewport/viewportProbe";

/** What opens later than this, in milliseconds, is no longer what the member waits for. */
const RECENT = 1000;

let loads = 0;
let loadsSince = 0;
let loadedFor = 0;

/** Code is loading for what the member may have opened. What it returns says that it has come, or won't. */
export function awaitCode(): () => void {
  if (loads++ === 0) loadsSince = performance.now();
  return () => {
    if (--loads === 0) loadedFor += performance.now() - loadsSince;
  };
}

/** A clock that stands still while code loads: on a slow line what was pressed opens no later for it. */
const countedTime = () => (loads > 0 ? loadsSince : performance.now()) - loadedFor;

let pressedAt = 0;
let countsFrom = Number.NEGATIVE_INFINITY;

/** Whoever wrote a sentence goes on writing, although a key on the button has sent it. */
export const forgetPress = (): void => {
  countsFrom = Number.NEGATIVE_INFINITY;
};

globalThis.window?.addEventListener("input", forgetPress, true);
globalThis.window?.addEventListener(
  "click",
  ({ timeStamp }) => {
    // A button that sends leaves the caret in the text.
    if (isEditableElementFocused()) forgetPress();
    else {
      pressedAt = timeStamp;
      countsFrom = countedTime();
    }
  },
  true,
);

/** When the member has pressed something just now, and so goes on in what opens; otherwise 0. */
export const recentPress = (): number => (countedTime() - countsFrom < RECENT ? pressedAt : 0);

let openedAt = 0;
for (const type of ["input", "click", "keydown"]) {
  globalThis.window?.addEventListener(
    type,
    (event) => {
      if (isEditableElementFocused()) openedAt = 0;
      else if (!(event instanceof KeyboardEvent) || /^(Enter| )$/.test(event.key)) openedAt = event.timeStamp;
    },
    true,
  );
}

/** When they last pressed something, by hand or key, for what may take its time to open; 0 where they have written since. */
export const lastPress = (): number => openedAt;
