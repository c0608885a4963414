import { hear } from "../../shell/houseEvents";

let endListening = () => {};

function endSpeaking(): void {
  const end = endListening;
  endListening = () => {};
  end();
}

/**
 * A dictation, a talk with the House or hands-free begins to listen. Nobody speaks in two places at once: it ends the
 * others, and a call ends them all. `end` may also come when all is over.
 */
export function beginSpeaking(end: () => void): void {
  endSpeaking();
  endListening = end;
}

hear("zorv:call-begins", endSpeaking);
