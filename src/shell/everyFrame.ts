/** Once no frame was displayed for so long, another tab is in front. */
const AWAY_MS = 200;
const FRAME_MS = 1000 / 30;

/**
 * Draws with each frame that the page displays, and thirty times a second while it displays none: others go on seeing
 * what is drawn here. Ends with what this returns.
 */
export function everyFrame(draw: () => void): () => void {
  let displayedAt = performance.now();
  const onDisplay = () => {
    request = requestAnimationFrame(onDisplay);
    draw();
    displayedAt = performance.now();
  };
  let request = requestAnimationFrame(onDisplay);

  const clock = new Worker(new URL("./frameClock.ts", import.meta.url), { type: "module" });
  // It is asked anew for each time, so that a busy page has never more than one waiting.
  clock.onmessage = () => {
    const away = performance.now() - displayedAt > AWAY_MS;
    clock.postMessage(away ? FRAME_MS : AWAY_MS);
    if (away) draw();
  };
  clock.postMessage(AWAY_MS);

  return () => {
    cancelAnimationFrame(request);
    clock.terminate();
  };
}
