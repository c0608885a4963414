/** What live transcription can listen for, by the code that browsers know. */
export const TRANSCRIPTION_LANGUAGES: Readonly<Record<string, string>> = {
  "en-US": "English",
  "ar-AE": "Arabic (UAE)",
  "fr-FR": "French",
  "de-DE": "German",
  "es-ES": "Spanish",
  "it-IT": "Italian",
  "pt-BR": "Portuguese",
  "ru-RU": "Russian",
  "tr-TR": "Turkish",
  "hi-IN": "Hindi",
  "ur-PK": "Urdu",
  "zh-CN": "Mandarin Chinese",
  "ja-JP": "Japanese",
};

export const TRANSLATION_LANGUAGES: readonly string[] = [
  "Arabic",
  "English",
  "French",
  "German",
  "Spanish",
  "Italian",
  "Portuguese",
  "Russian",
  "Turkish",
  "Hindi",
  "Urdu",
  "Mandarin Chinese",
  "Japanese",
];

/** The choice that lets the member name another language. */
export const OTHER_LANGUAGE_CHOICE = "__other";
const LONGEST_LANGUAGE = 60;

/** The language to listen for first, from the browser's own. */
export function pickTranscriptionLanguage(tag: string): string {
  const codes = Object.keys(TRANSCRIPTION_LANGUAGES);
  const language = tag.slice(0, 2).toLowerCase();
  return codes.find((code) => code === tag) ?? codes.find((code) => code.startsWith(language)) ?? "en-US";
}

/** The language to translate into; "" when the member hasn't named one. */
export function resolveTranslationTarget(choice: string, otherLanguage: string): string {
  if (choice === OTHER_LANGUAGE_CHOICE) return otherLanguage.trim().slice(0, LONGEST_LANGUAGE);
  return TRANSLATION_LANGUAGES.includes(choice) ? choice : "";
}
