/*
 * Dictates through the browser's own speech recogniser and updates the text as its results change.
 * Stopping only asks the recogniser to finish: results may still come until its end event, which
 * ends the dictation. An aborted life cuts the recogniser off at once.
 */
import { NO_SPEECH, showDictationHint } from "./dictationHint";
import { DICTATION_LONGEST_MS } from "./dictationLimits";
import type { Dictation, DictationView } from "./dictationView";
import type { SpeechRecogniser } from "./speechRecogniser";
import { spliceDictation } from "./textSplice";

/** For browsers that can neither stream nor record. */
export function recogniserDictation(view: DictationView, life: AbortSignal, recogniser: SpeechRecogniser): Dictation {
  let isListening = true;
  let results: SpeechRecognitionResult[] = [];
  /** How many of them belong to where the member wrote before. */
  let left = 0;
  const splice = spliceDictation(view, life, () => {
    left = results.length;
  });
  const stop = () => {
    // Set before the recogniser stops, so that an error during the wind-down shows no hint.
    isListening = false;
    splice.stop();
    view.show({ listening: false, transcribing: true });
    recogniser.stop();
  };

  recogniser.lang = "en-GB";
  recogniser.interimResults = true;
  recogniser.continuous = true;
  recogniser.onresult = (event) => {
    // The event lists the session's earlier results too, so the words are built anew: with `left`
    // at 2 and four results, the third and fourth are joined.
    results = Array.from(event.results);
    const words = results.slice(left).map(([best]) => best?.transcript.trim());
    if (!life.aborted) splice.show(words.filter(Boolean).join(" "));
  };
  recogniser.onerror = ({ error }) => {
    if (isListening && error !== "aborted") showDictationHint(error === "no-speech" ? NO_SPEECH : undefined);
  };
  // Aborting the recogniser also leads here, when the life is already over.
  recogniser.onend = () => {
    if (!life.aborted) view.end();
  };
  recogniser.start();

  const longest = setTimeout(stop, DICTATION_LONGEST_MS);
  life.addEventListener("abort", () => {
    clearTimeout(longest);
    recogniser.abort();
  });
  view.show({ listening: true });
  return {
    stop,
    takeText: () => {
      if (!splice.getDictated()) return undefined;
      splice.settle();
      return splice.readText();
    },
  };
}
