import { useEffect, useState, useSyncExternalStore } from "react";
import { hearReturn } from "../../session/loading/houseReading";
import { hear } from "../../shell/houseEvents";
import { useHouseEvent } from "../../shell/useHouseEvent";
import { followCorporateBooks } from "../books/corporateBooks";
import type { BlueprintRecord } from "./blueprintStore";
import {
  followDrafts,
  followDraftUpdate,
  followSubmitted,
  openProjectDesk,
  type ProjectDesk,
  type ProjectHost,
  readPrivateOffice,
} from "./projectDesk";

/**
 * The project that a view works on while the member is at the Private Office. It lives as long as the view; `host` is
 * taken as it is at first.
 */
export function useProjectDesk(isAtPrivateOffice: boolean, host: ProjectHost): ProjectDesk {
  const [desk] = useState(() => openProjectDesk(host));
  useEffect(() => {
    const stopFollowing = followDrafts(desk);
    return stopFollowing;
  }, [desk]);
  useEffect(() => {
    if (!isAtPrivateOffice) return;
    let stop = new AbortController();
    const read = () => {
      stop.abort();
      stop = new AbortController();
      void readPrivateOffice(desk, stop.signal);
    };
    read();
    const stops = [
      hear("zq:session-restored", read),
      // The project may be open in another window, too.
      hearReturn(read),
      followCorporateBooks(),
      followSubmitted(desk),
    ];
    return () => {
      for (const stop of stops) stop();
      stop.abort();
    };
  }, [desk, isAtPrivateOffice]);
  useHouseEvent("zq:corporate-draft-updated", (update) => followDraftUpdate(desk, update));
  return desk;
}

/** For another view of that project, which may open before anything has read the member's drafts. */
export function useSavedDraft(desk: ProjectDesk): void {
  useEffect(() => {
    const { blueprint, savedDraft } = desk.store.get();
    if (blueprint || savedDraft) return;
    const stop = new AbortController();
    void readPrivateOffice(desk, stop.signal);
    return () => stop.abort();
  }, [desk]);
}

/** One narrow piece of it, for the view that shows it: a value that lies in the record, or a plain one. */
export const useProject = <Value>({ store }: ProjectDesk, select: (record: BlueprintRecord) => Value): Value =>
  useSyncExternalStore(store.subscribe, () => select(store.get()));
