import { checkIsMobile } from "../../shell/deviceTests";
import styles from "./dictationHint.module.css";
import type { DictationField } from "./dictationTarget";
import { scrubDictationVendorNames } from "./scrubDictationVendorNames";

const HINT_ID = "zq-dictation-tooltip";
const STATUS_ID = "zq-speech-status-pill";
const HINT_MS = 5000;
const FADE_MS = 400;
const EDGE = 16;

const MOBILE_HINT =
  "Microphone access is unavailable — please enable microphone permissions in your mobile browser settings or join a live Video Meeting.";
const DESKTOP_HINT =
  "Microphone access was denied or unavailable. Enable microphone permissions in System Settings, or — since Voice dictation uses system input — press macOS Dictation (Fn Fn) / Windows Dictation (Win + H).";

export const NO_SPEECH = "No speech detected — click the microphone and speak clearly.";
export const NOT_TRANSCRIBED =
  "Voice transcription could not complete — please check your connection or use system dictation.";

let dictatedField: HTMLElement | null | undefined;

/**
 * Notices stand above the field that the member dictates into, not on it or its buttons, which end the dictation. Who
 * has written nowhere yet dictates into the one in sight.
 */
export function keepHintsOff(field: DictationField | null): void {
  dictatedField = field ?? [...document.querySelectorAll("textarea")].findLast((each) => each.checkVisibility());
}

/** The element around a field that has its buttons. */
function withButtons(field: HTMLElement): HTMLElement {
  let around = field;
  while (around.parentElement && !around.querySelector("button")) around = around.parentElement;
  return around;
}

/** Holds a notice just above the field, which may grow with its text. */
function standClear(notice: HTMLElement, field: HTMLElement): void {
  const observer = new ResizeObserver(() => {
    if (!notice.isConnected) return observer.disconnect();
    const { top } = field.getBoundingClientRect();
    const { bottom } = withButtons(field).getBoundingClientRect();
    const isInTheWay = bottom > window.innerHeight - notice.offsetHeight - 2 * EDGE;
    notice.style.bottom = isInTheWay ? `${window.innerHeight - top + EDGE}px` : "";
  });
  observer.observe(field);
}

/** Draws a notice at the foot of the page, in place of the last one; also over an open dialog. */
function showNotice(id: string, text: string): HTMLElement {
  document.getElementById(id)?.remove();
  const notice = document.createElement("div");
  notice.id = id;
  notice.className = styles.notice ?? "";
  notice.setAttribute("role", "status");
  notice.popover = "manual";
  document.body.append(notice);
  notice.showPopover();
  notice.textContent = text;
  if (dictatedField?.isConnected) standClear(notice, dictatedField);
  return notice;
}

/** Tells why nothing was dictated, or, without a sentence, how else to dictate on this device. */
export function showDictationHint(sentence?: string): void {
  const hint = showNotice(HINT_ID, scrubDictationVendorNames(sentence, checkIsMobile() ? MOBILE_HINT : DESKTOP_HINT));
  setTimeout(() => {
    hint.classList.add(styles.fading ?? "");
    setTimeout(() => hint.remove(), FADE_MS);
  }, HINT_MS);
}

/** Shows that a dictation listens or waits for its words, until its life ends. */
export function showDictationStatus(isListening: boolean, life: AbortSignal): void {
  const status = showNotice(
    STATUS_ID,
    isListening ? "● LISTENING — SPEAK NOW (CLICK MIC TO FINISH)" : "◌ TRANSCRIBING VOICE TO TEXT…",
  );
  status.classList.add(styles.status ?? "");
  status.dataset.testid = "speech-listening-indicator";
  life.addEventListener("abort", () => status.remove());
}
