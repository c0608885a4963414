/** The browser's own speech recogniser, as far as it is used here. */
export interface SpeechRecogniser {
  lang: string;
  interimResults: boolean;
  continuous: boolean;
  onresult: (event: Pick<SpeechRecognitionEvent, "results">) => void;
  onerror: (event: Pick<SpeechRecognitionErrorEvent, "error">) => void;
  onend: () => void;
  start(): void;
  stop(): void;
  abort(): void;
}

declare global {
  interface Window {
    SpeechRecognition?: new () => SpeechRecogniser;
    webkitSpeechRecognition?: new () => SpeechRecogniser;
  }
}

export const recogniserClass = () => globalThis.window?.SpeechRecognition ?? globalThis.window?.webkitSpeechRecognition;
