let endListening = () => {};

/** Ends whatever listens to the member: a dictation, a talk with the House, hands-free. A call does so as it begins. */
export function endSpeaking(): void {
  const end = endListening;
  endListening = () => {};
  end();
}

/** Nobody speaks in two places at once: who begins to listen ends the others. `end` may also come when all is over. */
export function beginSpeaking(end: () => void): void {
  endSpeaking();
  endListening = end;
}
