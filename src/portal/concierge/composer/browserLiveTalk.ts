import { transcriptionRestartPolicy } from "../../../meetings/call/copilot/transcriptionPolicy";
import { beginSpeaking } from "../../../meetings/capture/speaking";
import { recogniserClass, type SpeechRecogniser } from "../../../meetings/dictation/speechRecogniser";
import { changeKeptText } from "../../../session/keptText/useKeptText";
import { type LiveValue, liveValue } from "../../../shell/liveValue";
import { isMember } from "../../../workspace/conversation/threadMessages";
import { currentThread, type TerminalStore } from "../../state/terminalStore";
import { isOpening } from "../state/threadHistory";
import { CONCIERGE_DRAFT } from "./conciergeDraft";
import { readAloud } from "./readAloud";

/** So long a silence ends what the member says. */
const SILENCE_MS = 1200;

export interface ShownLiveTalk {
  /** Who has the word: the member, the House, or nobody while it considers or the browser can't listen just now. */
  turn: "member" | "house" | "nobody";
  /** What the member has said and the conversation hasn't taken yet. */
  heard: string;
  /** Nothing has been said yet. */
  isNew: boolean;
}

/** Hands-free: what the member says is an ordinary message, and its reply is read out. */
export interface BrowserLiveTalk {
  shown: LiveValue<ShownLiveTalk>;
  /** Sends what was heard without waiting for a silence. */
  submit: () => void;
  /** The member has heard enough of the reply. */
  interrupt: () => void;
  end: () => void;
}

interface LiveTalkHost {
  /** Answers whether the conversation took the message. */
  send: (text: string) => boolean;
  /** It has ended, for whatever reason; `isDeaf` when the browser can't listen here. */
  onEnd: (isDeaf: boolean) => void;
}

/** Listens with the browser's own recogniser, for the conversation that the concierge shows. */
export function startBrowserLiveTalk(store: TerminalStore, { send, onEnd }: LiveTalkHost): BrowserLiveTalk {
  const shown = liveValue<ShownLiveTalk>({ turn: "member", heard: "", isNew: true });
  let isOver = false;
  let recogniser: SpeechRecogniser | undefined;
  /** What earlier recognisers heard of the same message. */
  let before = "";
  let networkErrors = 0;
  let restart: ReturnType<typeof setTimeout> | undefined;
  let silence: ReturnType<typeof setTimeout> | undefined;
  let stopReading: (() => void) | undefined;
  let threadId: string | undefined;
  let awaitsReply = false;
  let isSending = false;

  const show = (change: Partial<ShownLiveTalk>) => shown.set({ ...shown.get(), ...change });

  const stopListening = () => {
    const last = recogniser;
    recogniser = undefined;
    clearTimeout(restart);
    restart = undefined;
    // Unlike a stop, it brings no last words, which would be sent twice.
    last?.abort();
  };

  const end = (isDeaf = false) => {
    if (isOver) return;
    isOver = true;
    stopFollowing();
    clearTimeout(silence);
    stopListening();
    stopReading?.();
    const { heard } = shown.get();
    if (heard) changeKeptText(CONCIERGE_DRAFT, (written) => [written, heard].filter(Boolean).join("\n\n"));
    onEnd(isDeaf);
  };

  const submit = () => {
    clearTimeout(silence);
    silence = undefined;
    const { heard, turn } = shown.get();
    if (!heard || isSending || turn !== "member" || isOpening(store.get())) return;
    // Sending changes the conversation, which is followed.
    isSending = true;
    const isTaken = send(heard);
    isSending = false;
    // Until it is taken, it stands where the member can read it.
    if (!isTaken) return;
    before = "";
    show({ heard: "", isNew: false });
  };

  const hear = (words: string) => {
    if (!words) return;
    show({ heard: words });
    clearTimeout(silence);
    silence = setTimeout(submit, SILENCE_MS);
  };

  const listen = () => {
    const Recogniser = recogniserClass();
    if (recogniser || restart || !Recogniser) return;
    let lastError: string | undefined;
    before = shown.get().heard;
    try {
      const mine = new Recogniser();
      recogniser = mine;
      mine.lang = "en-GB";
      mine.continuous = true;
      mine.interimResults = true;
      mine.onresult = ({ results }) => {
        if (recogniser !== mine) return;
        networkErrors = 0;
        const said = Array.from(results, ([best]) => best?.transcript.trim());
        hear([before, ...said].filter(Boolean).join(" "));
      };
      mine.onerror = (event) => {
        if (recogniser !== mine) return;
        console.warn("[liveTalk] speech error:", event);
        lastError = event.error;
      };
      mine.onend = () => {
        if (recogniser !== mine) return;
        recogniser = undefined;
        const { action, delay } = transcriptionRestartPolicy(lastError, networkErrors);
        if (lastError === "network") networkErrors += 1;
        if (action === "stop") return end(true);
        restart = setTimeout(() => {
          restart = undefined;
          follow();
        }, delay);
        follow();
      };
      mine.start();
    } catch (failure) {
      console.warn("[liveTalk] start failed:", failure);
      end(true);
    }
  };

  const readReply = () => {
    const messages = threadId ? store.messagesOf(threadId) : undefined;
    const newest = messages?.get(messages.ids().at(-1) ?? "");
    // Nobody wants to hear what they have stopped.
    if (!newest?.text || isMember(newest) || newest.partial) return;
    show({ turn: "house" });
    stopReading = readAloud(newest.text, () => {
      stopReading = undefined;
      follow();
    });
  };

  /** Gives the word to whoever has it now. */
  const follow = () => {
    if (isOver) return;
    const record = store.get();
    const shownThread = currentThread(record)?.id;
    if (shownThread !== threadId) {
      threadId = shownThread;
      awaitsReply = false;
      stopReading?.();
      stopReading = undefined;
    }
    if (record.concierge.running) {
      awaitsReply ||= record.concierge.running.threadId === threadId;
      stopReading?.();
      stopReading = undefined;
      stopListening();
      if (shown.get().turn !== "nobody") show({ turn: "nobody" });
      return;
    }
    if (awaitsReply) {
      awaitsReply = false;
      readReply();
    }
    if (stopReading) return;
    listen();
    if (isOver) return;
    const turn = restart && networkErrors > 0 ? "nobody" : "member";
    if (shown.get().turn !== turn) show({ turn });
    if (!silence) submit();
  };

  beginSpeaking(end);
  const stopFollowing = store.subscribe(follow);
  follow();

  return {
    shown,
    submit,
    interrupt: () => {
      stopReading?.();
      stopReading = undefined;
      follow();
    },
    end,
  };
}
