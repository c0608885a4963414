import { tokenizeChatLinks } from "../../../chat/markdown/chatLinks";
import { hostLabel } from "../../../chat/media/publicWebAddress";

const LANGUAGE = "en-GB";

/** By then a sentence has been read, also by a voice that doesn't say when. */
const longestMs = (text: string) => 5000 + text.length * 120;

/** A voice of the device, the nearest to the House's English. */
function deviceVoice(speech: SpeechSynthesis): SpeechSynthesisVoice | undefined {
  const voices = speech.getVoices().filter(({ localService, lang }) => localService && lang.startsWith("en"));
  return voices.find(({ lang }) => lang.replace("_", "-") === LANGUAGE) ?? voices[0];
}

const sentencesOf = (text: string) =>
  Array.from(new Intl.Segmenter(LANGUAGE, { granularity: "sentence" }).segment(text), ({ segment }) => segment);

/** A reply's text without the signs of its mark-up. Of a web address only the site is worth hearing. */
const spokenWords = (text: string) =>
  tokenizeChatLinks(text)
    .map(({ kind, text: words }) => (kind === "link" && hostLabel(words)) || words)
    .join("")
    .replace(/^[ :|-]+$/gm, "")
    .replace(/\|/g, ",")
    .replace(/[*#_`~>]/g, "")
    .replace(/[\r\n]+/g, " ")
    .trim();

/** Is called within the member's press: phones read nothing out before that. Meanwhile the browser finds its voices. */
export function allowReading(): void {
  const speech: SpeechSynthesis | undefined = globalThis.speechSynthesis;
  speech?.getVoices();
  speech?.speak(new SpeechSynthesisUtterance(""));
}

/** Reads a reply aloud and tells once it has, or can't. Returns what ends it early, which isn't told. */
export function readAloud(reply: string, onEnd: () => void): () => void {
  const speech: SpeechSynthesis | undefined = globalThis.speechSynthesis;
  const text = spokenWords(reply);
  const voice = speech && deviceVoice(speech);
  // Some browsers fall silent in the middle of what a voice from the network reads for long.
  const parts = !speech || !text ? [] : voice ? [text] : sentencesOf(text);
  /** What is being read; the browser may forget one that nobody holds. */
  let read: SpeechSynthesisUtterance | undefined;

  function readNext() {
    clearTimeout(timer);
    const part = parts.shift();
    read = part ? new SpeechSynthesisUtterance(part) : undefined;
    if (!part || !read) return onEnd();
    const mine = read;
    const goOn = () => {
      if (read === mine) readNext();
    };
    timer = setTimeout(goOn, longestMs(part));
    mine.lang = LANGUAGE;
    mine.voice = voice ?? null;
    mine.onend = goOn;
    mine.onerror = goOn;
    speech?.speak(mine);
  }
  speech?.cancel();
  // What is said in the same moment, some browsers cancel, too.
  let timer = setTimeout(readNext);

  return () => {
    clearTimeout(timer);
    read = undefined;
    speech?.cancel();
  };
}
