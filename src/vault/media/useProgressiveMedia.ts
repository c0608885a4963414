/*
 * Joins React state to the shared picture cache: the first render starts from what the cache
 * holds, then an effect asks the loader for the rest and puts the answers into `entries` as they
 * come. A picture sits under its source key, and the active item's large one under a second key
 * beside it. getEntry reads that record first and the cache after it, so there is something to
 * draw at whatever point the loads are.
 */
import { useEffect, useState } from "react";
import { failureText } from "../../session/requests/replyFailure";
import { asRecord } from "../../session/requests/replyFields";
import { getSessionCacheKey } from "../../session/sessionStore";
import { type MediaSource, type MediaVariant, mediaSourceKey } from "./mediaSources";
import {
  clearProgressiveMediaCache,
  fetchProgressiveMediaBlob,
  type MediaApi,
  type ProgressiveMediaEntry,
  peekProgressiveMedia,
} from "./progressiveMedia";

export interface ProgressiveMediaListOptions {
  api?: MediaApi | null;
  apiBase?: string;
  token?: string;
  variant?: MediaVariant;
  /** The item that the member looks at; it is loaded first. */
  activeIndex?: number;
  /** Loads the active item's large picture too. */
  preloadStage?: boolean;
  enabled?: boolean;
}

type Entries = Record<string, ProgressiveMediaEntry>;

export const LOADING_MEDIA: ProgressiveMediaEntry = { url: "", status: "loading", err: "" };

/** What a picture that could not be loaded says in its place. */
export function failedMedia(failure: unknown): ProgressiveMediaEntry {
  const isHidden = asRecord(failure).status === 403;
  const err = isHidden ? "NOT VISIBLE TO THIS SEAT" : failureText(failure, "Load failed");
  return { url: "", status: "failed", err };
}

const stageKey = (key: string) => `${key}::stage`;

/** The entries as the cache has them now; what it lacks stays as it was. */
function entriesInLine(items: readonly MediaSource[], entries: Entries, variant: MediaVariant): Entries {
  const sessionKey = getSessionCacheKey();
  const inLine = { ...entries };
  for (const item of items) {
    const { key } = mediaSourceKey(item);
    if (!key) continue;
    // Keys carry no size, so after a change of variant the old size stays in view until the new
    // one arrives. LOADING_MEDIA is for items that had neither.
    inLine[key] = peekProgressiveMedia(item, { variant, sessionKey }) ?? entries[key] ?? LOADING_MEDIA;
  }
  return inLine;
}

/** Loads a list of pictures and tells how far each one is. */
export function useProgressiveMedia(
  list: readonly MediaSource[] | MediaSource,
  {
    api,
    apiBase = "",
    token = "",
    variant = "thumb",
    activeIndex = -1,
    preloadStage = false,
    enabled = true,
  }: ProgressiveMediaListOptions = {},
) {
  const items: readonly MediaSource[] = isList(list) ? list : list ? [list] : [];
  const [entries, setEntries] = useState<Entries>(() => entriesInLine(items, {}, variant));
  const keys = items.map((item) => mediaSourceKey(item).key).join("|");

  // biome-ignore lint/correctness/useExhaustiveDependencies: `keys` stands for the list, which callers make anew each time
  useEffect(() => {
    if (!enabled || !items.length) return;
    let isCurrent = true;
    const show = (key: string, entry: ProgressiveMediaEntry) => {
      // An answer after the cleanup belongs to an earlier list or size, and a cancelled one has no
      // picture; both leave the entries as they are.
      if (isCurrent && entry.status !== "cancelled") setEntries((shown) => ({ ...shown, [key]: entry }));
    };
    const options = { api, apiBase, token };

    setEntries((shown) => entriesInLine(items, shown, variant));
    items.forEach((item, index) => {
      const { key } = mediaSourceKey(item);
      if (!key || peekProgressiveMedia(item, { variant })) return;
      // With ten uncached items, an idle loader and activeIndex 7, items 0 to 3 start at once, 4
      // to 6 wait, 7 goes in front of them and 8 and 9 to the end. "normal" is said outright
      // because the loader would otherwise treat a whole list in the "stage" size as urgent.
      const priority = index === activeIndex ? "high" : "normal";
      fetchProgressiveMediaBlob(item, { ...options, variant, priority }).then(
        (entry) => show(key, entry),
        (failure) => show(key, failedMedia(failure)),
      );
    });

    const active = items[activeIndex];
    const { key } = mediaSourceKey(active);
    if (preloadStage && key) {
      fetchProgressiveMediaBlob(active, { ...options, variant: "stage", priority: "high" }).then(
        (entry) => show(stageKey(key), entry),
        // The small picture stays on the stage.
        () => {},
      );
    }
    // The loads themselves go on and fill the shared cache; this run merely stops writing to the
    // state.
    return () => {
      isCurrent = false;
    };
  }, [enabled, keys, variant, activeIndex, preloadStage, api, apiBase, token]);

  const getEntry = (item: MediaSource, wanted: MediaVariant = variant): ProgressiveMediaEntry => {
    const { key } = mediaSourceKey(item);
    if (!key) return { url: "", status: "failed", err: "" };
    const cached = (size: MediaVariant) => peekProgressiveMedia(item, { variant: size });
    if (wanted !== "stage") return entries[key] ?? cached(wanted) ?? LOADING_MEDIA;
    // A failed large picture leaves no entry under its stage key, so the small one is found here
    // instead.
    return entries[stageKey(key)] ?? cached("stage") ?? entries[key] ?? cached("thumb") ?? LOADING_MEDIA;
  };

  const active = items[activeIndex];
  return {
    entries,
    getEntry,
    activeStageEntry: active ? getEntry(active, preloadStage ? "stage" : variant) : null,
    isLoading: items.some((item) => getEntry(item).status === "loading"),
    clearCache: clearProgressiveMediaCache,
  };
}

/**
 * Array.isArray alone doesn't narrow a readonly array out of the union, hence the type guard.
 */
const isList = (list: readonly MediaSource[] | MediaSource): list is readonly MediaSource[] => Array.isArray(list);
