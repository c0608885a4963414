import { pause } from "../src/shell/pause";
import { showLoadFailure } from "../src/shell/startup/loadFailure";
import { reloadPage } from "../src/shell/startup/reloadPage";

/** Opens a page whose first script didn't come, as soon as it can be had. */
async function openLater(script: string, wait = 1000): Promise<void> {
  await pause(wait);
  try {
    await import(/* @vite-ignore */ script);
    return;
  } catch (failure) {
    showLoadFailure(failure);
  }
  // Firefox doesn't ask twice, and after a new build another script is the first. But a reload while the line is down would
  // lose this page, too, and a script that stays missing would bring it about for ever.
  const [visit] = performance.getEntriesByType("navigation") as PerformanceNavigationTiming[];
  const answer = visit?.type === "reload" ? null : fetch(script).then((response) => response.blob());
  if (await answer?.catch(() => null)) reloadPage();
  else await openLater(script, 5000);
}

// This stands in the document itself: nothing else is there to tell that its first script isn't.
window.addEventListener(
  "error",
  ({ target }) => {
    if (target instanceof HTMLScriptElement && target.type === "module") void openLater(target.src);
  },
  { capture: true },
);
