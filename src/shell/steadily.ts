/**
 * Acts again and again, also while another tab is in front: browsers let a hidden page's own timers sleep for a minute.
 * Ends with what this returns.
 */
export function steadily(milliseconds: number, act: () => void): () => void {
  const clock = new Worker(new URL("./frameClock.ts", import.meta.url), { type: "module" });
  clock.onmessage = () => {
    clock.postMessage(milliseconds);
    act();
  };
  clock.postMessage(milliseconds);
  return () => clock.terminate();
}
