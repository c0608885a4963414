import { afterEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { refused, standInHouse } from "../../session/standInHouse";
import { VoiceNotePlayer } from "./VoiceNotePlayer";

afterEach(() => vi.unstubAllGlobals());

/** A recording from the browser's test microphone, in pieces: it doesn't say how long it is. */
async function recordNote(milliseconds: number): Promise<Blob> {
  const microphone = await navigator.mediaDevices.getUserMedia({ audio: true });
  const recorder = new MediaRecorder(microphone);
  const pieces: Blob[] = [];
  recorder.ondataavailable = ({ data }) => pieces.push(data);
  // The recorder hands over its last piece before it tells of the stop, so `pieces` is complete
  // once this resolves.
  const recorded = new Promise((done) => {
    recorder.onstop = done;
  });
  recorder.start(100);
  await new Promise((done) => setTimeout(done, milliseconds));
  recorder.stop();
  await recorded;
  // Frees the microphone, which stopping the recorder alone doesn't do.
  for (const track of microphone.getTracks()) track.stop();
  return new Blob(pieces);
}

const FILE = "GET /messaging/conversations/c1/attachments/m1";

test("a recording plays from its beginning, knows its length, and keeps the chosen speed", async () => {
  const note = await recordNote(1200);
  standInHouse({ [FILE]: () => new Response(note) });
  const screen = await render(<VoiceNotePlayer cid="c1" mid="m1" transcript={"Two lines,\nword for word."} />);
  await expect.element(screen.getByTestId("voice-speed-pill")).toHaveTextContent("1x");
  const audio = screen.container.querySelector("audio");
  if (!audio) throw new Error("There is nothing to play.");
  // The length is NaN or Infinity until the player has sought the end, and neither is below 10, so
  // this waits for a real one.
  await expect.poll(() => audio.duration).toBeLessThan(10);
  expect(audio.duration).toBeGreaterThan(0.5);
  // Finding the length moves the player to the end; it must be back at the start before anything
  // is played.
  await expect.poll(() => audio.currentTime).toBe(0);

  // The fourth press goes round past 1x to 1.5x, so that the check after playing can't be met by
  // the browser's default speed.
  for (const [label, rate] of [
    ["1.5x", 1.5],
    ["2x", 2],
    ["1x", 1],
    ["1.5x", 1.5],
  ] as const) {
    await screen.getByTestId("voice-speed-pill").click();
    await expect.element(screen.getByTestId("voice-speed-pill")).toHaveTextContent(label);
    expect(audio.playbackRate).toBe(rate);
  }
  // Browsers may refuse to start sound by script, but let muted audio play.
  audio.muted = true;
  await audio.play();
  expect(audio.playbackRate).toBe(1.5);

  await expect.element(screen.getByTestId("voice-transcript-body")).not.toBeInTheDocument();
  await screen.getByTestId("voice-transcript-toggle").click();
  // The matcher takes the line break in the transcript as a space.
  await expect.element(screen.getByTestId("voice-transcript-body")).toHaveTextContent("“Two lines, word for word.”");
});

test("a recording in which the browser finds no place is heard, and heard again", async () => {
  const note = await fetch(new URL("./samples/firefox.webm", import.meta.url));
  standInHouse({ [FILE]: () => note });
  const screen = await render(<VoiceNotePlayer cid="c1" mid="m1" />);
  await screen.getByTestId("voice-speed-pill").click();
  const audio = screen.container.querySelector("audio");
  if (!audio) throw new Error("There is nothing to play.");
  audio.muted = true;
  for (const _ of ["once", "again"]) {
    // Listens before playing starts, so that the end can't be missed.
    const heard = new Promise((done) => audio.addEventListener("ended", done, { once: true }));
    // The promise may be rejected when the player loads the recording anew in the midst of
    // playing; only the "ended" event counts here.
    audio.play().catch(() => {});
    await heard;
    // An end that came without at least half a second being played would fail here.
    expect(audio.played.end(0)).toBeGreaterThan(0.5);
  }
});

test("a voice note that can't be had says so", async () => {
  standInHouse({ [FILE]: refused(404, "This file is gone.") });
  const screen = await render(<VoiceNotePlayer cid="c1" mid="m1" />);
  await expect.element(screen.getByText("This file is gone.")).toBeVisible();
  await expect.element(screen.getByTestId("voice-transcript-toggle")).not.toBeInTheDocument();
});
