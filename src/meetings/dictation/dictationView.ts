import type { DictationHints } from "./socket/dictationFrames";
import type { DictatedText } from "./textSplice";

/** What the member sees of a dictation. */
export interface ShownDictation {
  /** The microphone is open. */
  listening: boolean;
  /** It is closed again, and words are awaited. */
  transcribing: boolean;
  interimText: string;
  micError: string;
}

/** The view that a dictation belongs to. */
export interface DictationView extends DictatedText {
  options: DictationHints & { apiBase?: string };
  show(change: Partial<ShownDictation>): void;
  /** The dictation is over: ends its life and all that hangs on it. */
  end(): void;
}

/** A dictation whose microphone is open. */
export interface Dictation {
  /** The member has spoken. Words that are still on their way come into the text by themselves. */
  stop(): void;
  /** The whole text for sending; undefined while there are no words yet, or a recording isn't put into words. */
  takeText(): string | undefined;
}
