import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { ChatMessage } from "../../../chat/memory/chatMessage";
import { endSpeaking } from "../../../meetings/capture/speaking";
import { changeKeptText } from "../../../session/keptText/useKeptText";
import {
  changeConcierge,
  changeThread,
  createTerminalStore,
  type RunningTurn,
  selectThread,
  type TerminalStore,
} from "../../state/terminalStore";
import { type BrowserLiveTalk, startBrowserLiveTalk } from "./browserLiveTalk";
import { CONCIERGE_DRAFT } from "./conciergeDraft";

/** The browser's recogniser, in the test's hands. */
class Recogniser {
  /**
   * Holds the instances in order of creation, so a test can count restarts and still reach one
   * that was let go.
   */
  static all: Recogniser[] = [];
  isOn = false;
  onresult: (event: object) => void = () => {};
  onerror: (event: object) => void = () => {};
  onend = () => {};

  constructor() {
    Recogniser.all.push(this);
  }
  start() {
    this.isOn = true;
  }
  /**
   * Reports its end at once. The talk has let go of the recogniser before it aborts, so it ignores
   * this end and plans no restart.
   */
  abort() {
    this.isOn = false;
    this.onend();
  }
  /**
   * Each argument becomes one result with one alternative. The talk joins all results anew at each
   * event, so a later call has to repeat the earlier words.
   */
  hear(...said: string[]) {
    this.onresult({ results: said.map((transcript) => [{ transcript }]) });
  }
  /**
   * Without an error this is a recogniser that simply stops, which the talk answers with a
   * restart.
   */
  fail(error?: string) {
    this.isOn = false;
    if (error) this.onerror({ error });
    this.onend();
  }
}
const newest = () => Recogniser.all.at(-1) as Recogniser;

let store: TerminalStore;
let talk: BrowserLiveTalk;
let sent: string[];
let read: SpeechSynthesisUtterance[];
let voices: object[];
const onEnd = vi.fn();
/**
 * The tests count on TH-1, which has the later time, being the conversation shown until another is
 * selected.
 */
const thread = (id: string) => ({ id, convId: id, history: "read", createdTs: id === "TH-1" ? 2 : 1 }) as const;
const said = (message: ChatMessage, threadId = "TH-1") => store.messagesOf(threadId).append(message);

/** The conversation takes a message, and is busy with it. */
function send(text: string): boolean {
  said({ who: "client", text });
  // The talk reads nothing but the thread of a running turn, so a partial object will do.
  changeConcierge(store, { running: { threadId: "TH-1", reply: new AbortController() } as RunningTurn });
  sent.push(text);
  return true;
}
function answer(message: Partial<ChatMessage>): void {
  said({ who: "agent", text: "", ...message });
  // The reply must be in the thread before the turn ends, because the talk looks at the newest
  // message at that moment. In the other order it would find the member's own message and read
  // nothing.
  changeConcierge(store, { running: null });
  vi.advanceTimersByTime(0);
}
const start = (take = send) => {
  talk = startBrowserLiveTalk(store, { send: take, onEnd });
};
const draft = () => {
  let text = "";
  // Handing the text back unchanged makes this a read of the draft.
  changeKeptText(CONCIERGE_DRAFT, (written) => {
    text = written;
    return written;
  });
  return text;
};

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, "warn").mockImplementation(() => {});
  Recogniser.all = [];
  sent = [];
  read = [];
  voices = [];
  onEnd.mockReset();
  vi.stubGlobal("SpeechRecognition", Recogniser);
  vi.stubGlobal("speechSynthesis", {
    // Looked up at each call, so a test can fill `voices` after the stub is in place.
    getVoices: () => voices,
    cancel: () => {},
    speak: (part: SpeechSynthesisUtterance) => read.push(part),
  });
  // It takes no voice but the browser's own.
  vi.stubGlobal(
    "SpeechSynthesisUtterance",
    class {
      constructor(readonly text: string) {}
    },
  );
  store = createTerminalStore({ seat: { role: "client", clientId: "CL-7" } });
  const known = { clientId: "CL-7", kind: "general", surface: "client-concierge", unread: 0, title: null } as const;
  store.change(() => ({ threads: [thread("TH-1"), thread("TH-2")].map((each) => ({ ...known, ...each })) }));
  // An earlier reply, there to show that a talk doesn't read out what was said before it began.
  said({ who: "agent", text: "What was said before." });
  changeKeptText(CONCIERGE_DRAFT, "Half a letter");
});
afterEach(() => {
  // Ending may move unsent words into the draft, so the draft is emptied after it.
  talk.end();
  changeKeptText(CONCIERGE_DRAFT, "");
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test("what is said goes out after a pause, once, and its reply is read out before the member has the word again", () => {
  start();
  expect(read).toEqual([]);
  newest().hear("Show me", "villas");
  // 1000 ms is short of the 1200 ms silence, so the next words start the wait again and both parts
  // go out as one message.
  vi.advanceTimersByTime(1000);
  newest().hear("Show me", "villas by the sea");
  expect(talk.shown.get()).toMatchObject({ turn: "member", heard: "Show me villas by the sea" });
  vi.advanceTimersByTime(1200);
  // This recogniser was let go when the message went out. Its late words must not be sent as a
  // second message.
  const [first] = Recogniser.all;
  first?.hear("Show me", "villas by the sea, please");
  vi.advanceTimersByTime(5000);
  expect(sent).toEqual(["Show me villas by the sea"]);
  expect(talk.shown.get()).toEqual({ turn: "nobody", heard: "", isNew: false });

  answer({ text: "**Two** villas fit.\n\nThe first is new." });
  expect(newest().isOn).toBe(false);
  // Without a device voice the reply is spoken in parts, with the bold marks dropped. The second
  // part waits for the first to report its end.
  expect(read.map(({ text }) => text)).toEqual(["Two villas fit. "]);
  read[0]?.onend?.({} as SpeechSynthesisEvent);
  expect(read[1]?.text).toBe("The first is new.");
  expect(talk.shown.get().turn).toBe("house");
  // A voice that never says that it has ended.
  vi.advanceTimersByTime(10_000);
  expect(talk.shown.get().turn).toBe("member");
  expect(newest().isOn).toBe(true);
  expect(draft()).toBe("Half a letter");
});

test("a voice of the device reads a whole reply, of addresses the site alone, until the member has heard enough", () => {
  // Only the third voice is both local and British, so it is the one expected below.
  voices = [
    { lang: "en-GB", localService: false },
    { lang: "en-US", localService: true },
    { lang: "en-GB", localService: true },
  ];
  start();
  send("Hello");
  answer({ text: "Good day. See [our report](https://a.example/r?id=7) or https://www.homes.example/villas/3_4." });
  expect(read).toMatchObject([{ text: "Good day. See our report or homes.example.", voice: voices[2] }]);
  talk.interrupt();
  expect(newest().isOn).toBe(true);
});

test("words stand until the conversation takes them, and go to what was written when the talk ends first", () => {
  // While the history is being read the conversation takes no message, so the words stay in
  // `heard` even after the silence.
  changeThread(store, "TH-1", { history: "reading" });
  start();
  newest().hear("Good morning");
  vi.advanceTimersByTime(5000);
  expect(talk.shown.get().heard).toBe("Good morning");
  // The silence has long run out, so it is this store change that sends the waiting words.
  changeThread(store, "TH-1", { history: "read" });
  expect(sent).toEqual(["Good morning"]);
  answer({ text: "Good morning." });
  talk.interrupt();

  newest().hear("And one more");
  // The recogniser stops in mid-message. Its successor, 250 ms later, begins with what was heard
  // before, so "And one more" and "thing" become one text.
  newest().fail();
  vi.advanceTimersByTime(250);
  newest().hear("thing");
  // Ends the talk from outside. The unsent words join the draft after a blank line, and the host
  // hears `false`, as the browser was able to listen.
  endSpeaking();
  expect(newest().isOn).toBe(false);
  expect(draft()).toBe("Half a letter\n\nAnd one more thing");
  expect(onEnd).toHaveBeenCalledExactlyOnceWith(false);
});

test("only replies are read: not what another conversation opens with, nor what was stopped", () => {
  start();
  said({ who: "agent", text: "An old reply." }, "TH-2");
  send("Hello");
  // A change of conversation drops the wait for a reply, so the briefing that arrives there isn't
  // taken for one.
  selectThread(store, "TH-2");
  said({ who: "agent", text: "House briefing" }, "TH-2");
  selectThread(store, "TH-1");
  send("Hello");
  // `partial` marks a reply that was stopped: it isn't read, and the member has the word again.
  answer({ text: "Stopped in the", partial: true });
  vi.advanceTimersByTime(100);
  expect(read).toEqual([]);
  expect(newest().isOn).toBe(true);
});

test("a recogniser that hears nothing begins anew at its pace, and one that can't listen ends the talk", () => {
  start();
  newest().fail("no-speech");
  // Pins the pause after "no-speech" to 250 ms: no second recogniser at 249, one at 250.
  vi.advanceTimersByTime(249);
  expect(Recogniser.all).toHaveLength(1);
  vi.advanceTimersByTime(1);
  // After a network error nobody has the word until the next recogniser starts, here within 500
  // ms.
  newest().fail("network");
  expect(talk.shown.get().turn).toBe("nobody");
  vi.advanceTimersByTime(500);
  expect(talk.shown.get().turn).toBe("member");
  expect(Recogniser.all).toHaveLength(3);
  // This error allows no restart: the count stays at three for a whole minute, and the host is
  // told once that the browser can't listen.
  newest().fail("audio-capture");
  vi.advanceTimersByTime(60_000);
  expect(Recogniser.all).toHaveLength(3);
  expect(onEnd).toHaveBeenCalledExactlyOnceWith(true);
});
