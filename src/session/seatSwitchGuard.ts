import { raise } from "../shell/houseEvents";
import buttonStyles from "../ui/primitives/PortalButton.module.css";
import labelStyles from "../ui/primitives/SpacedLabel.module.css";
import { classNames } from "../ui/styles/classNames";
import { type SeatChangeKind, seatChangeKind, tokenRole } from "./seatIdentity";
import styles from "./seatSwitchGuard.module.css";
import { getStoredToken, keepOwnSession, keptSession, SESSION_TOKEN_KEY } from "./sessionStore";

export const SEAT_SWITCH_GUARD_ID = "zq-seat-switch-guard";

/** A sign-in may remove the token and store it anew; the other tab gets this long to finish. */
export const SEAT_SWITCH_RECHECK_MS = 400;

const BLOCKED_INPUT = ["keydown", "keypress", "submit", "paste", "drop"];

let blocked = false;

/** Whether the page has been told that its seat is gone. Only a reload undoes it. */
export function isSeatBlocked(): boolean {
  return blocked;
}

function noticeTexts(kind: SeatChangeKind, role: string): { caption: string; sentence: string } {
  if (kind === "signed_out") {
    return {
      caption: "SIGNED OUT IN ANOTHER TAB",
      sentence: "This browser was signed out in another tab. Reload before continuing.",
    };
  }
  return {
    caption: "ANOTHER SEAT SIGNED IN",
    sentence:
      `This browser is now signed in as ${role || "another seat"} in another tab. ` +
      "This tab was opened as the previous seat — reload before continuing.",
  };
}

/** The notice is drawn by hand: it must work whatever state the views are in. */
function drawNotice(view: Document, kind: SeatChangeKind, role: string, reload: () => void): HTMLDialogElement {
  const draw = <Tag extends "p" | "button">(tag: Tag, text: string, ...classes: (string | undefined)[]) => {
    const element = view.createElement(tag);
    element.className = classNames(...classes);
    element.textContent = text;
    return element;
  };
  const texts = noticeTexts(kind, role);
  const caption = draw("p", texts.caption, labelStyles.label, labelStyles.reading, styles.caption);
  const sentence = draw("p", texts.sentence, styles.sentence);
  sentence.id = `${SEAT_SWITCH_GUARD_ID}-sentence`;
  const button = draw("button", "RELOAD", buttonStyles.button, buttonStyles.primary);
  button.addEventListener("click", reload);

  const card = view.createElement("div");
  card.className = classNames(styles.card);
  card.append(caption, sentence, button);

  const notice = view.createElement("dialog");
  notice.id = SEAT_SWITCH_GUARD_ID;
  notice.className = classNames(styles.notice);
  notice.setAttribute("role", "alertdialog");
  notice.setAttribute("aria-modal", "true");
  notice.setAttribute("aria-label", texts.caption);
  notice.setAttribute("aria-describedby", sentence.id);
  notice.setAttribute("closedby", "none");
  notice.append(card);
  return notice;
}

/** Keeps the notice open, and above every dialog that the page opens later. */
function keepOnTop(view: Document, notice: HTMLDialogElement): void {
  notice.addEventListener("close", () => {
    if (!notice.open) notice.showModal();
  });
  const onOpened = new MutationObserver((changes) => {
    const covered = changes.some(({ target }) => target !== notice && (target as Element).matches("dialog[open]"));
    if (!covered) return;
    notice.close();
    notice.showModal();
  });
  onOpened.observe(view, { subtree: true, attributeFilter: ["open"] });
}

/** Locks the page behind a notice whose only way out is to reload. */
export function showSeatSwitchGuard(
  view: Document | undefined,
  kind: SeatChangeKind,
  role: string,
  reload: () => void,
  inputTarget: EventTarget,
): void {
  blocked = true;
  if (!view?.body || view.getElementById(SEAT_SWITCH_GUARD_ID)) return;

  for (const element of view.body.children) {
    element.setAttribute("inert", "");
    element.setAttribute("aria-hidden", "true");
  }
  const notice = drawNotice(view, kind, role, reload);
  view.body.append(notice);
  notice.showModal();
  keepOnTop(view, notice);

  const block = (event: Event) => {
    if (event.composedPath().includes(notice)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    // Whoever types beside the notice has lost its button.
    notice.querySelector("button")?.focus();
  };
  for (const input of BLOCKED_INPUT) inputTarget.addEventListener(input, block, { capture: true });
}

interface SeatSwitchGuardOptions {
  window?: Window;
  document?: Document;
  reload?: () => void;
  setTimer?: (run: () => void, delay: number) => unknown;
}

/**
 * Locks this page when another tab signs out or signs in as another seat, or this one has done so before it came back
 * here. Returns what ends the watch.
 */
export function installSeatSwitchGuard({
  window: page = globalThis.window,
  document: view = page?.document,
  reload = () => page.location.reload(),
  setTimer = (run, delay) => page.setTimeout(run, delay),
}: SeatSwitchGuardOptions = {}): () => void {
  if (!page) return () => {};

  const lockIfChanged = (oldToken: string | null, newToken: string | null) => {
    const kind = seatChangeKind(keptSession() ?? oldToken, newToken);
    if (!kind) return;
    keepOwnSession(oldToken ?? "");
    showSeatSwitchGuard(view, kind, tokenRole(newToken), reload, page);
    raise("zorv:member-left");
  };
  const onStorage = ({ key, oldValue, newValue }: StorageEvent) => {
    if (key !== SESSION_TOKEN_KEY) return;
    if (seatChangeKind(oldValue, newValue) === "signed_out") {
      setTimer(() => lockIfChanged(oldValue, getStoredToken()), SEAT_SWITCH_RECHECK_MS);
    } else lockIfChanged(oldValue, newValue);
  };
  // A page that the browser keeps for the way back needn't hear what is stored meanwhile.
  let leftAs = "";
  const onHide = () => {
    leftAs = getStoredToken();
  };
  const onShow = ({ persisted }: PageTransitionEvent) => {
    if (persisted) lockIfChanged(leftAs, getStoredToken());
  };
  page.addEventListener("storage", onStorage);
  page.addEventListener("pagehide", onHide);
  page.addEventListener("pageshow", onShow);
  return () => {
    page.removeEventListener("storage", onStorage);
    page.removeEventListener("pagehide", onHide);
    page.removeEventListener("pageshow", onShow);
  };
}
