const SOURCE =
  "let timer; onmessage = ({ data }) => { clearInterval(timer); timer = setInterval(() => postMessage(0), data); };";

/**
 * Does something again and again at its full pace, also while another tab is in front: display frames stop there, and the
 * page's own timers nearly do. Returns what ends it.
 */
export function steadyTicks(milliseconds: number, act: () => void): () => void {
  const address = URL.createObjectURL(new Blob([SOURCE], { type: "text/javascript" }));
  let worker: Worker | undefined;
  let timer: ReturnType<typeof setInterval> | undefined;
  const tickHere = () => {
    timer ??= setInterval(act, milliseconds);
  };
  try {
    worker = new Worker(address);
    worker.onmessage = act;
    // A policy may forbid it.
    worker.onerror = tickHere;
    worker.postMessage(milliseconds);
  } catch {
    tickHere();
  }
  return () => {
    worker?.terminate();
    clearInterval(timer);
    URL.revokeObjectURL(address);
  };
}
