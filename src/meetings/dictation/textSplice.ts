import type { TextUpdate } from "../../session/keptText/useKeptText";
import { type DictationField, isDictationTarget } from "./dictationTarget";
import { composeDictationSlices, joinTranscriptSegments } from "./transcriptText";

export interface DictatedText {
  /** Must apply an updater at once, to the newest text, and only once: the text is read this way too. */
  setText: (update: TextUpdate) => void;
  /** Where the member wrote last. */
  findField: () => DictationField | null;
}

export type TextSplice = ReturnType<typeof spliceDictation>;

/**
 * Writes dictated words where the caret was, into a text that the member and the composer go on changing. `onMoved` is
 * told when words still to come belong to a place that is gone: the member writes elsewhere, or the text was sent.
 */
export function spliceDictation({ setText, findField }: DictatedText, life: AbortSignal, onMoved: () => void) {
  let prefix = "";
  let committed = "";
  let interim = "";
  let suffix = "";
  /** What the member had selected: the first word takes its place. */
  let selected = "";
  /** The text as it was left, and where the dictated part lies in it. */
  let written = "";
  let from = 0;
  let to = 0;
  let frame = 0;
  let isDue = false;
  let isSpeaking = true;

  const readText = () => {
    let newest = "";
    setText((text) => {
      newest = text;
      return text;
    });
    return newest;
  };

  /** Goes on where the field's caret is, else at the end of the text. */
  const beginAt = (text: string, field?: DictationField | null) => {
    from = field?.selectionStart ?? text.length;
    to = from;
    const end = field?.selectionEnd ?? from;
    prefix = text.slice(0, from);
    selected = text.slice(from, end);
    suffix = text.slice(end);
    committed = "";
    interim = "";
    written = text;
  };

  /** Finds the place again in a text that was changed only before it or only after it. */
  const findPlace = (text: string): boolean => {
    if (text.startsWith(written.slice(0, to))) suffix = text.slice(to);
    else if (text.endsWith(written.slice(from))) prefix = text.slice(0, text.length - written.length + from);
    else return false;
    selected = "";
    return true;
  };

  /** Whoever sets a field's value leaves the caret at its end, and doesn't scroll there. */
  const showPlace = (caret: number) => {
    const field = findField();
    if (field?.value !== written) return;
    if (caret === written.length) field.scrollTop = field.scrollHeight;
    else if (field === document.activeElement && field.selectionStart !== null) field.setSelectionRange(caret, caret);
  };

  /** Where the caret goes as late words come into a text: behind them, unless the member goes on writing elsewhere in it. */
  const caretAfter = (text: string): number => {
    const field = findField();
    const caret = field?.value === text && field === document.activeElement ? field.selectionStart : null;
    const end = text.length - suffix.length;
    if (isSpeaking || caret === null || caret === end) return to;
    return caret > end ? caret + written.length - text.length : Math.min(caret, to);
  };

  const write = () => {
    cancelAnimationFrame(frame);
    frame = 0;
    isDue = false;
    let isLost = false;
    let place = 0;
    setText((text) => {
      isLost = text !== written && !findPlace(text);
      if (isLost) {
        beginAt(text);
        return text;
      }
      const { text: composed, caret, dictated } = composeDictationSlices({ prefix, committed, interim, suffix });
      written = dictated ? composed : prefix + selected + suffix;
      from = caret - dictated.length;
      to = caret;
      place = caretAfter(text);
      return written;
    });
    if (isLost) onMoved();
    else if (to > from) setTimeout(showPlace, 0, place);
  };

  /** At most once a frame, however fast the words come. */
  const writeSoon = () => {
    isDue = true;
    if (frame) return;
    write();
    frame = requestAnimationFrame(() => {
      frame = 0;
      if (isDue && !life.aborted) writeSoon();
    });
  };

  const onTyped = ({ target }: Event) => {
    if (!isSpeaking || !isDictationTarget(target) || target.value === written || target.value !== readText()) return;
    beginAt(target.value, target);
    onMoved();
  };
  document.addEventListener("input", onTyped, { signal: life });

  const text = readText();
  const field = findField();
  beginAt(text, field?.isConnected && field.value === text ? field : null);

  const settle = (words = interim) => {
    committed = joinTranscriptSegments(committed, words);
    interim = "";
    write();
  };

  return {
    /** Words that may still change. */
    show: (words: string) => {
      interim = words;
      if (isSpeaking) writeSoon();
      else write();
    },
    /** Words that stay; without any, those that are shown. */
    settle,
    /** Words that must not be lost, even if their place is. */
    add: (words: string) => {
      settle(words);
      if (!committed) settle(words);
    },
    getDictated: () => joinTranscriptSegments(committed, interim),
    readText,
    /** The member speaks no more: what they type from now on leaves the dictated words in their place. */
    stop: () => {
      isSpeaking = false;
      write();
    },
  };
}
