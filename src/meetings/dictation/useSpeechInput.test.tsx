import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { changeKeptText, useKeptText } from "../../session/keptText/useKeptText";
import { storeToken } from "../../session/sessionStore";
import { heldAnswer, standInHouse } from "../../session/standInHouse";
import { endSpeaking } from "../capture/speaking";
import { dictationWs } from "./socket/dictationClient";
import { type StandInSocket, standInSockets } from "./socket/standInSocket";
import { useSpeechInput } from "./useSpeechInput";
import { VoiceDictationIconButton } from "./VoiceDictationIconButton";

const KEY = "dictated";
const onSend = vi.fn();

/** A composer with a microphone. */
function Composer({ disabled = false }) {
  const [text, setText] = useKeptText(KEY);
  const speech = useSpeechInput(setText, { disabled });
  const send = () => {
    // `false` holds the message back, a string is sent in place of the rendered text, and
    // `undefined` leaves the composer's own text to be sent.
    const dictated = speech.flushMicForSend();
    if (dictated === false) return;
    onSend(dictated ?? text);
    setText("");
  };
  return (
    <>
      <textarea aria-label="Message" value={text} onChange={({ target }) => setText(target.value)} />
      <VoiceDictationIconButton
        listening={speech.listening}
        transcribing={speech.transcribing}
        onToggle={speech.toggleMic}
        onWarmup={speech.warmupMic}
      />
      <button type="button" onClick={send}>
        Send
      </button>
      <p>{speech.micError}</p>
    </>
  );
}

let sockets: StandInSocket[];
const tracks: MediaStreamTrack[] = [];
const sound = new AudioContext();

/** A microphone that hears a steady voice, or nothing. */
function openMicrophone(isMuted = false): MediaStream {
  const microphone = sound.createMediaStreamDestination();
  const voice = sound.createOscillator();
  // An oscillator that isn't connected leaves the stream live but silent, which is how a muted
  // microphone looks to the page.
  if (!isMuted) voice.connect(microphone);
  voice.start();
  tracks.push(...microphone.stream.getTracks());
  return microphone.stream;
}

beforeEach(() => {
  storeToken("token");
  sockets = standInSockets();
  vi.spyOn(navigator.mediaDevices, "getUserMedia").mockImplementation(async () => openMicrophone());
});
afterEach(() => {
  // The client and the kept text live outside the component, so unmounting alone would carry them
  // into the next test.
  dictationWs.disconnect();
  changeKeptText(KEY, "");
  onSend.mockReset();
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  document.getElementById("zq-dictation-tooltip")?.remove();
});

/** A composer that reads "Hello again", with the caret after the first word and the microphone open. */
async function speakIntoText() {
  const screen = await render(<Composer />);
  const field = screen.getByRole("textbox");
  await field.fill("Hello again");
  // Puts the caret at 5, between "Hello" and " again", so that dictated words must be fitted in on
  // both sides.
  await userEvent.keyboard("{Home}{ArrowRight>5/}");
  await screen.getByRole("button", { name: "Dictate" }).click();
  await expect.element(screen.getByRole("button", { name: "Finish dictating" })).toBeVisible();
  const socket = sockets.at(-1) as StandInSocket;
  /** What the House says of the utterance that was begun last. */
  const say = (type: string, text?: string) => {
    // Looked up at each call, because a move to another place begins a new utterance with a new
    // id. A start frame must have been sent by then, or reading its id throws.
    const started = socket.sent.findLast((frame) => typeof frame !== "number" && frame.type === "start");
    socket.say({ type, text, utterance_id: (started as { utterance_id: string }).utterance_id });
  };
  return {
    screen,
    socket,
    say,
    field: field.element() as HTMLTextAreaElement,
    finish: () => screen.getByRole("button", { name: "Finish dictating" }).click(),
    isIdle: () => expect.element(screen.getByRole("button", { name: "Dictate" })).toBeVisible(),
  };
}

const transcript = (...words: string[]) =>
  new Response(words.map((text) => `data: ${JSON.stringify({ delta: { text } })}\n`).join(""));
const answerWords = (...words: string[]) => standInHouse({ "POST /ai/stream": () => transcript(...words) });
const hint = () => document.getElementById("zq-dictation-tooltip")?.textContent;
const speakFor = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

test("words come into the middle of a text while they are spoken, and the last ones after the stop", async () => {
  const { field, socket, say, finish, isIdle } = await speakIntoText();
  socket.accept();
  say("listening");
  say("interim", "big wor");
  await vi.waitFor(() => expect(field.value).toBe("Hello big wor again"));
  // The caret is set in a timeout after the text is written, so it has to be waited for: 13, right
  // behind "big wor".
  await vi.waitFor(() => expect(field.selectionStart).toBe("Hello big wor".length));
  expect(document.activeElement).toBe(field);
  say("final", "big world");
  await vi.waitFor(() => expect(field.value).toBe("Hello big world again"));
  say("interim", ", he");

  await finish();
  expect(document.body.textContent).toContain("◌ TRANSCRIBING VOICE TO TEXT…");
  // After the stop, typing no longer moves the dictation. The "!" is taken into the text behind
  // the dictated part, and the late words go on replacing ", he" in their old place.
  await userEvent.keyboard("{End}!");
  say("interim", ", hell");
  await vi.waitFor(() => expect(field.value).toBe("Hello big world, hell again!"));
  // Shows that the member's caret kept its place at the end. When ", he" grew to ", hell" the text
  // went from 26 to 28 characters and the caret moved along with it, so "?" lands behind "!".
  await userEvent.keyboard("?");
  say("final", ", hello");
  say("utterance_done");
  await isIdle();
  expect(field.value).toBe("Hello big world, hello again!?");
  expect(tracks.at(-1)?.readyState).toBe("ended");
  expect(document.getElementById("zq-speech-status-pill")).toBeNull();
});

test("on a slow line the last words may take long, as long as each is soon followed by the next", async () => {
  const { screen, field, socket, say, finish, isIdle } = await speakIntoText();
  socket.accept();
  say("interim", "big");
  // Faked before the stop, so that the wait for the last words runs on this clock. Only the
  // timeouts are faked; animation frames go on as usual.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  await finish();
  // Each new text starts the wait afresh, so 14,800 ms pass in all without an end. The repeated
  // words at the close don't restart it, and 100 ms later it is over. This holds only for a wait
  // above 3,700 ms and of at most 3,800.
  for (const words of ["big wide", "big wide world", "big wide world, hello"]) {
    await vi.advanceTimersByTimeAsync(3700);
    say("interim", words);
  }
  await vi.advanceTimersByTimeAsync(3700);
  // The same once more is nothing new.
  say("interim", "big wide world, hello");
  expect(screen.getByRole("button", { name: "Dictate" }).query()).toBeNull();
  await vi.advanceTimersByTimeAsync(100);
  vi.useRealTimers();
  await isIdle();
  expect(field.value).toBe("Hello big wide world, hello again");
});

test("without the socket the recording is put into words, in its place, whatever was typed meanwhile", async () => {
  const sent = answerWords("my ", "world");
  const { field, socket, finish, isIdle } = await speakIntoText();
  // No words have come yet, so the copy kept in the page is still whole and can be sent once the
  // member has finished.
  socket.breakOff();
  await speakFor(300);
  await userEvent.keyboard("{End}!");
  // While the member speaks, typing takes the place along: the "!" moved it to the end, and the
  // comma brings it back to 6, behind "Hello,". Moving the caret alone would not do that.
  await userEvent.keyboard("{Home}{ArrowRight>5/},");
  await finish();
  await isIdle();
  expect(field.value).toBe("Hello, my world again!");
  expect(sent.map(({ route }) => route)).toEqual(["POST /ai/stream"]);
});

test.each([
  ["NotAllowedError", /^Microphone permission was denied\./],
  ["NotFoundError", /^Microphone access is unavailable\. Check/],
])("a microphone that fails with %s is told in words", async (name, sentence) => {
  vi.mocked(navigator.mediaDevices.getUserMedia).mockRejectedValue(new DOMException("", name));
  const screen = await render(<Composer />);
  await screen.getByRole("button", { name: "Dictate" }).click();
  await vi.waitFor(() => expect(hint()).toMatch(sentence));
  await expect.element(screen.getByRole("paragraph")).toHaveTextContent(sentence);
});

test("a muted microphone is told of, and so is speech that holds no words", async () => {
  // Mutes the first microphone only; the second dictation gets the steady voice again.
  vi.mocked(navigator.mediaDevices.getUserMedia).mockResolvedValueOnce(openMicrophone(true));
  const sent = answerWords("");
  const muted = await speakIntoText();
  await speakFor(300);
  await muted.finish();
  await vi.waitFor(() => expect(hint()).toMatch(/^No microphone audio detected/));
  await muted.isIdle();
  // Frames that are all below the silence limit are never sent to the House. The 300 ms matter,
  // since an empty copy would not count as silent.
  expect(sent).toEqual([]);
  await muted.screen.unmount();

  const humming = await speakIntoText();
  await speakFor(300);
  await humming.finish();
  await vi.waitFor(() => expect(hint()).toMatch(/^No speech detected/));
  expect(humming.field.value).toBe("Hello again");
});

test("a microphone that is pulled out ends the dictation, and what was said is kept", async () => {
  answerWords("world");
  const { field, isIdle } = await speakIntoText();
  await speakFor(300);
  // Dispatched by hand, because a track that a script stops doesn't fire "ended" itself.
  tracks.at(-1)?.dispatchEvent(new Event("ended"));
  await isIdle();
  expect(field.value).toBe("Hello world again");
});

test("a lost line keeps the words that have come", async () => {
  const { field, socket, say, isIdle } = await speakIntoText();
  socket.accept();
  say("interim", "world");
  socket.breakOff();
  await isIdle();
  expect(field.value).toBe("Hello world again");
  expect(hint()).toBe("Voice connection interrupted — transcript preserved.");
  expect(tracks.at(-1)?.readyState).toBe("ended");
});

test("whoever writes on while dictating is followed to the new place", async () => {
  const { field, socket, say } = await speakIntoText();
  socket.accept();
  say("interim", "big wor");
  // Keeps the id of the first utterance, so that an answer to it can still arrive after the second
  // has begun.
  const late = socket.sent.findLast((frame) => typeof frame !== "number" && frame.type === "start") as object;
  // The first character typed begins a new utterance; those after it don't, as no words have come
  // for that one yet. The late "big world" must leave "big wor" as it stands.
  await userEvent.keyboard("{End}, and");
  socket.say({ ...late, type: "final", text: "big world" });
  say("interim", "good");
  say("interim", "good morning");
  await vi.waitFor(() => expect(field.value).toBe("Hello big wor again, and good morning"));

  // The composer empties the text after a send of its own.
  changeKeptText(KEY, "");
  // These words find their place gone and are dropped, but they make the third utterance begin.
  // Only what comes after that, "you", is written into the empty text.
  say("interim", "good morning to");
  await vi.waitFor(() => expect(socket.kinds().filter((kind) => kind === "start")).toHaveLength(3));
  say("interim", "you");
  await vi.waitFor(() => expect(field.value).toBe("you"));
});

test("a message is sent with its last words, but not before the first have come", async () => {
  const words = heldAnswer();
  standInHouse({ "POST /ai/stream": words.answer });
  const { screen, field, socket, say, isIdle } = await speakIntoText();
  const send = () => screen.getByRole("button", { name: "Send" }).click();
  // The socket was never accepted, so the words can come only from the recording, whose answer is
  // held back until both attempts to send have been made.
  await speakFor(300);
  await send();
  await send();
  expect(onSend).not.toHaveBeenCalled();
  words.give(transcript("world"));
  await isIdle();
  await send();
  expect(onSend).toHaveBeenLastCalledWith("Hello world again");

  await screen.getByRole("button", { name: "Dictate" }).click();
  await expect.element(screen.getByRole("button", { name: "Finish dictating" })).toBeVisible();
  socket.accept();
  say("final", "Good");
  say("interim", "mor");
  // Settled "Good" and passing "mor" go out together. The "morning" that follows belongs to a
  // message already sent and must not turn up in the emptied field.
  await send();
  expect(onSend).toHaveBeenLastCalledWith("Good mor");
  say("final", "morning");
  await isIdle();
  expect(field.value).toBe("");
});

test("a composer that is switched off or goes away lets go of the microphone", async () => {
  const { screen, isIdle } = await speakIntoText();
  await screen.rerender(<Composer disabled />);
  await isIdle();
  expect(tracks.at(-1)?.readyState).toBe("ended");
  await screen.rerender(<Composer />);
  await screen.getByRole("button", { name: "Dictate" }).click();
  await expect.element(screen.getByRole("button", { name: "Finish dictating" })).toBeVisible();
  await screen.unmount();
  expect(tracks.at(-1)?.readyState).toBe("ended");
  expect(document.getElementById("zq-speech-status-pill")).toBeNull();
});

test("a call that begins closes the microphone, and the words that were said still come", async () => {
  const { field, socket, say, isIdle } = await speakIntoText();
  socket.accept();
  say("interim", "big");
  endSpeaking();
  // Checked without waiting: the capture is stopped before the first `await` in the stop, while
  // the socket stays in use for the last words.
  expect(tracks.at(-1)?.readyState).toBe("ended");
  say("final", "big world");
  say("utterance_done");
  await isIdle();
  expect(field.value).toBe("Hello big world again");
});

class StandInRecogniser {
  static newest: StandInRecogniser;
  start = vi.fn();
  stop = vi.fn();
  abort = vi.fn();
  onresult: (event: object) => void = () => {};
  onend = () => {};

  constructor() {
    // The recogniser is made inside `begin`, out of a test's reach, so each one leaves itself
    // here.
    StandInRecogniser.newest = this;
  }

  hear(...results: string[]) {
    // Each result is a list of alternatives, of which there is just one here.
    this.onresult({ results: results.map((transcript) => [{ transcript }]) });
  }
}

test("a browser that can't stream records, and one that can't record recognises", async () => {
  vi.stubGlobal("WebSocket", undefined);
  answerWords("world");
  const screen = await render(<Composer />);
  const field = screen.getByRole("textbox");
  await field.fill("Hello");
  const press = (name: string) => screen.getByRole("button", { name }).click();
  await press("Dictate");
  await speakFor(300);
  await press("Finish dictating");
  await expect.element(field).toHaveValue("Hello world");

  // With the recorder gone as well as the socket, only the recogniser is left to choose.
  vi.stubGlobal("MediaRecorder", undefined);
  vi.stubGlobal("SpeechRecognition", StandInRecogniser);
  await press("Dictate");
  await expect.element(screen.getByRole("button", { name: "Finish dictating" })).toBeVisible();
  StandInRecogniser.newest.hear("good", " morn");
  await expect.element(field).toHaveValue("Hello world good morn");
  await press("Finish dictating");
  // Each event carries the whole list of results, so " morning" replaces " morn" instead of
  // following it. Results still count after the stop, until `onend`.
  StandInRecogniser.newest.hear("good", " morning");
  StandInRecogniser.newest.onend();
  await expect.element(field).toHaveValue("Hello world good morning");

  // Both names must go, since `recogniserClass` falls back from one to the other. The plain error
  // that follows is no `CaptureFailure`, so the hint is shown without a sentence of its own.
  vi.stubGlobal("SpeechRecognition", undefined);
  vi.stubGlobal("webkitSpeechRecognition", undefined);
  await press("Dictate");
  await vi.waitFor(() => expect(hint()).toMatch(/^Microphone access was denied or unavailable/));
});
