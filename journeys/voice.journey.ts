/*
 * Lets a member speak to the House without a real microphone, recogniser or voice. One stage
 * function supplies a tone as the microphone, the other replaces speech recognition and speech
 * output, and enter installs the chosen one before the member signs in. Tests then trigger speech
 * through window.speak or window.say. With the tone, the words come from desk, because a beep
 * carries none; with the recogniser, they are passed in directly.
 */
import type { Page } from "@playwright/test";
import { choose, desk, enterWithCode, expect, expectTerminal, test } from "./house";

declare global {
  interface Window {
    /** The member speaks for so many milliseconds. */
    speak: (ms: number) => void;
    /** The browser's recogniser understands these words. */
    say: (words: string) => boolean;
    /** What the browser has read aloud. */
    read: string[];
  }
}

/** The browser's own microphone beeps, which would interrupt the House. */
const quietMicrophone = () => {
  navigator.mediaDevices.getUserMedia = async () => {
    const context = new AudioContext();
    const microphone = context.createMediaStreamDestination();
    // The tone runs all the time and only its loudness changes, so the stream continues through
    // silence as a real microphone's would.
    const voice = context.createOscillator();
    const loudness = context.createGain();
    loudness.gain.value = 0;
    voice.connect(loudness).connect(microphone);
    voice.start();
    // Defined only once the page has asked for the microphone, so a test has to wait for that
    // before calling it.
    window.speak = (ms) => {
      loudness.gain.value = 0.3;
      setTimeout(() => {
        loudness.gain.value = 0;
      }, ms);
    };
    return microphone.stream;
  };
};

/** Our Chromium has neither a recogniser that hears nor a voice. */
const standInSpeech = () => {
  let listening: { onresult: (event: object) => void } | undefined;
  window.read = [];
  window.say = (transcript) => {
    // The recogniser's event holds results, each with alternatives, so the words are read at
    // results[0][0].transcript.
    listening?.onresult({ results: [[{ transcript }]] });
    // False tells the caller that nobody was listening and the words were lost.
    return listening !== undefined;
  };
  class Recogniser {
    onresult = () => {};
    start() {
      listening = this;
    }
    abort() {
      listening = undefined;
    }
  }
  let isAllowed = false;
  const speak = (part: SpeechSynthesisUtterance) => {
    // As on phones, where only a press can begin it.
    isAllowed ||= window.event?.type === "click";
    if (!isAllowed) return;
    window.read.push(part.text);
    // The end is reported later, as a real voice would, so code waiting for onend can go on to its
    // next part.
    setTimeout(() => part.onend?.({} as SpeechSynthesisEvent), 100);
  };
  Object.assign(window, { SpeechRecognition: Recogniser });
  // The browser's speechSynthesis is a getter without a setter, so assigning to it would not
  // replace it.
  Object.defineProperty(window, "speechSynthesis", { value: { getVoices: () => [], cancel: () => {}, speak } });
};

/**
 * Init scripts take effect from the next navigation, so the stage has to be added before
 * enterWithCode opens a page.
 */
async function enter(page: Page, stage: () => void) {
  await page.addInitScript(stage);
  await enterWithCode(page, "ZQ-DANIEL-CREEK");
  await expectTerminal(page, "Daniel Okafor");
  return { field: page.getByRole("textbox", { name: "Message" }), log: page.getByRole("log") };
}

test("a member talks with the House, which records their wish, answers, and falls silent when spoken over", async ({
  page,
}) => {
  const { field, log } = await enter(page, quietMicrophone);
  const talk = page.getByTestId("client-talk-to-qent-btn");
  await desk("/dictation/next", { text: "I want to buy a villa on the Palm." });
  await talk.click();
  await expect(talk).toHaveText("Listening");
  await page.evaluate(() => window.speak(800));
  await expect(talk).toContainText("Qent speaking");
  // Spoken while the House is speaking. It should break off and be listening again within the
  // three seconds allowed below.
  await page.evaluate(() => window.speak(400));
  await expect(talk).toHaveText("Listening", { timeout: 3000 });
  await expect(log).toContainText("I want to buy a villa on the Palm.");
  await expect(log).toContainText("I have recorded that for the real estate desk.");
  await expect(log).toContainText(/Sourcing mandate #CM-\d+ has been logged/);

  // Live voice is switched off during the session. The member must be told, and writing must go on
  // working.
  await desk("/live-voice", { on: false });
  await expect(page.getByRole("alert")).toHaveText("Live voice is currently disabled on this desk.");
  await field.fill("Then I write.");
  await page.keyboard.press("Enter");
  await expect(log).toContainText("Then I write.");
});

test("what a member says stands once in the workspace's conversation", async ({ page }) => {
  await desk("/private-office", { on: true });
  await enter(page, quietMicrophone);
  await page.getByRole("button", { name: "PRIVATE OFFICE", exact: true }).click();
  await choose(page, "Private Office");
  await desk("/dictation/next", { text: "We need an ERP for three clinics." });
  const talk = page.getByRole("region", { name: "Conversation" });
  await talk.getByRole("button", { name: /Talk to the Qent/ }).click();
  // The click returns before the microphone has been opened, and window.speak doesn't exist until
  // then.
  await page.waitForFunction(() => typeof window.speak === "function");
  await page.evaluate(() => window.speak(800));
  await expect(talk).toContainText("I have heard you.");
  // Given a list, toHaveText wants exactly as many elements as entries, so the sentence appearing
  // twice would fail.
  await expect(talk.getByText(/^We need an ERP/)).toHaveText(["We need an ERP for three clinics."]);
});

test("hands-free, three requests in a row are answered and read out, and what was typed before still stands", async ({
  page,
}) => {
  const { field, log } = await enter(page, standInSpeech);
  await field.fill("Half a letter");
  await page.getByRole("button", { name: "HANDS-FREE" }).click();
  await page.getByRole("button", { name: "Begin", exact: true }).click();
  for (const [words, answer] of [
    ["Show me villas in Dubai Hills Estate", /Dubai Hills Estate/],
    ["How did prices in Dubai Marina move this year", /Dubai Marina/],
    ["Thank you", /With pleasure/],
  ] as const) {
    // Tries until a recogniser is listening. The poll ends at the first true, so the words are
    // delivered once.
    await expect.poll(() => page.evaluate((said) => window.say(said), words)).toBe(true);
    await expect(field).toHaveValue(words);
    // Taking everything out of the list while reading it keeps one round's answer from satisfying
    // the next.
    await expect.poll(() => page.evaluate(() => window.read.splice(0).join(""))).toMatch(answer);
    // The recognised words occupied the field for a while. The draft has to be back before the
    // next request, or a later round would lose it.
    await expect(field).toHaveValue("Half a letter");
  }
  await expect(log).toContainText("4-bedroom villa, Fairway Gardens");
  await page.getByRole("button", { name: "End live voice session" }).click();
  await expect(page.getByRole("button", { name: "Dictate" })).toBeEnabled();
});
