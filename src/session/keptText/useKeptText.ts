import { useCallback, useSyncExternalStore } from "react";
import { tabStorage } from "../../shell/browserStorage";
import { holdPage } from "../../shell/leaveReasons";
import { registerSessionCacheCleaner } from "../sessionCaches";
import { getSessionCacheKey } from "../sessionStore";

/** By seat and key. Nothing written for one seat or recipient ever shows for another, or takes its place. */
const texts = new Map<string, string>();
/** What lets the page go, for each text that the browser doesn't store. */
const unstored = new Map<string, () => void>();
const listeners = new Set<() => void>();
registerSessionCacheCleaner(() => {
  texts.clear();
  for (const letPageGo of unstored.values()) letPageGo();
  unstored.clear();
});

const placeOf = (key: string) => `${getSessionCacheKey()} ${key}`;

/** A kept text as it stands. */
export function readKeptText(key: string): string {
  const place = placeOf(key);
  const text = texts.get(place);
  if (text !== undefined) return text;
  const stored = tabStorage.read(place) ?? "";
  texts.set(place, stored);
  return stored;
}

function keep(key: string, text: string, isMissed = true): void {
  const place = placeOf(key);
  texts.set(place, text);
  if (text && !tabStorage.write(place, text) && isMissed) {
    if (!unstored.has(place)) unstored.set(place, holdPage("A text goes with the page, for nothing stores it"));
    return;
  }
  if (!text) tabStorage.remove(place);
  unstored.get(place)?.();
  unstored.delete(place);
}

/** Where it is kept that what was sent from a text's form got no answer. */
export const sendingOf = (key: string) => `zq_unanswered ${key}`;

export type TextUpdate = string | ((text: string) => string);

/**
 * Changes a kept text at once, and only once; an updater gets the text as it stands by then. Where the browser doesn't store
 * it, leaving the page asks first, unless the member wouldn't miss it.
 */
export function changeKeptText(key: string, update: TextUpdate, isMissed = true): void {
  const text = typeof update === "string" ? update : update(readKeptText(key));
  keep(key, text, isMissed);
  // The same words, written anew, are another sending.
  if (!text) keep(sendingOf(key), "");
  for (const changed of listeners) changed();
}

/** How the keys begin under which a member's letters to others are kept. The terminal itself begins none of these. */
export const LETTERS = {
  message: "zq_message_draft ",
  roomMessage: "room message ",
  mail: "zq_matter_mail:",
  mailReply: "zq_mail_reply:",
} as const;

/** Whether a letter waits to be sent, also where its view was left. One that nothing stores holds the page itself. */
export const isLetterBegun = (): boolean =>
  tabStorage
    .keys()
    .some(
      (place) =>
        Object.values(LETTERS).some((letters) => place.startsWith(placeOf(letters))) && tabStorage.read(place)?.trim(),
    );

/** Hears that a kept text has changed, whichever. */
export function hearKeptTexts(changed: () => void): () => void {
  listeners.add(changed);
  return () => void listeners.delete(changed);
}

/**
 * What the member has written so far, for each key: a conversation, a recipient, a note. It outlasts its view, a reload
 * of the tab and a new sign-in of the same seat. Once it has been sent, `clear` empties it, unless they have written on
 * since the press.
 */
export function useKeptText(key: string): [text: string, setText: (update: TextUpdate) => void, clear: () => void] {
  const text = useSyncExternalStore(hearKeptTexts, () => readKeptText(key));
  const setText = useCallback((update: TextUpdate) => changeKeptText(key, update), [key]);
  const clear = () => setText((now) => (now === text ? "" : now));
  return [text, setText, clear];
}
