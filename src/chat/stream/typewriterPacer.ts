export interface PacerSettings {
  intervalMs?: number;
  signal?: AbortSignal;
  now?: () => number;
  isHidden?: () => boolean;
}

export interface TypewriterPacer {
  /** Takes the whole reply so far, never a piece. */
  push: (text: string) => void;
  /** Gives the full text once all of it has been revealed. */
  finish: () => Promise<string>;
  /** Stops at once and gives what was revealed. */
  abandon: () => string;
}

function isPageHidden(): boolean {
  return typeof document !== "undefined" && document.visibilityState === "hidden";
}

function wordsPerStep(backlog: number): number {
  if (backlog > 400) return 6;
  return backlog > 150 ? 3 : 1;
}

/** Where the reveal stands after one more step: the longer the backlog, the more words it takes. */
function nextEnd(text: string, revealed: number): number {
  let end = revealed;
  for (let words = wordsPerStep(text.length - revealed); words > 0 && end < text.length; words--) {
    const space = text.indexOf(" ", end + 1);
    end = space < 0 ? text.length : space;
  }
  return end;
}

/** Reveals a growing reply at a reading pace instead of in the bursts that the network delivers. */
export function typewriterPacer(
  onText: (revealed: string) => void,
  { intervalMs = 24, signal, now = Date.now, isHidden = isPageHidden }: PacerSettings = {},
): TypewriterPacer {
  let text = "";
  let revealed = 0;
  let timer: ReturnType<typeof setInterval> | undefined;
  let lastTick = 0;
  let finishing = false;
  let abandoned = false;
  let complete = () => {};
  const completion = new Promise<void>((resolve) => {
    complete = resolve;
  });

  function stopTimer(): void {
    clearInterval(timer);
    timer = undefined;
  }

  function reveal(steps: number): void {
    const before = revealed;
    for (let step = 0; step < steps && revealed < text.length; step++) revealed = nextEnd(text, revealed);
    if (revealed > before) onText(text.slice(0, revealed));
  }

  /** Shows what is left, then rests until the next push, or ends. */
  function revealAll(): void {
    if (revealed < text.length) {
      revealed = text.length;
      onText(text);
    }
    stopTimer();
    if (finishing) complete();
  }

  function tick(): void {
    if (revealed >= text.length || isHidden()) {
      revealAll();
      return;
    }
    const time = now();
    // A tick that the platform held back makes up for the ones it missed.
    const steps = Math.max(1, Math.round((time - lastTick) / intervalMs));
    lastTick = time;
    reveal(steps);
  }

  function abandon(): string {
    finishing = true;
    abandoned = true;
    stopTimer();
    signal?.removeEventListener("abort", abandon);
    complete();
    return text.slice(0, revealed);
  }

  if (signal?.aborted) abandon();
  else signal?.addEventListener("abort", abandon, { once: true });

  return {
    push(full) {
      if (abandoned) return;
      text = full;
      if (isHidden()) revealAll();
      if (timer !== undefined || revealed >= text.length) return;
      lastTick = now();
      if (revealed === 0) reveal(1);
      // The listener may have stopped the reply on its first words.
      if (!abandoned && revealed < text.length) timer = setInterval(tick, intervalMs);
    },
    async finish() {
      finishing = true;
      if (!abandoned && (timer === undefined || isHidden())) revealAll();
      await completion;
      return text;
    },
    abandon,
  };
}
