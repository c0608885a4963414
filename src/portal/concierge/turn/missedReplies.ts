import { useEffect, useEffectEvent } from "react";
import { getSessionCacheKey } from "../../../session/sessionStore";
import { hear } from "../../../shell/houseEvents";

/** Stores a reply; answers whether the House has it now. */
type StoreReply = () => Promise<boolean>;

/** Replies that the House couldn't take, with their seat: the connection, the session or the terms were gone. */
const missed = new Map<StoreReply, string>();

export function keepMissedReply(store: StoreReply): void {
  missed.set(store, getSessionCacheKey());
}

/** Tries to store them again, and answers whether none is left. */
export async function storeMissedReplies(): Promise<boolean> {
  for (const [store, seat] of missed) {
    if (seat !== getSessionCacheKey() || (await store())) missed.delete(store);
  }
  return missed.size === 0;
}

/** Tries again once the connection or the session is back. */
export function useMissedReplies(onAllStored: () => void): void {
  const tryAgain = useEffectEvent(async () => {
    if (await storeMissedReplies()) onAllStored();
  });
  useEffect(() => {
    const onReturn = () => void tryAgain();
    const stopHearing = hear("zq:session-restored", onReturn);
    window.addEventListener("online", onReturn);
    return () => {
      stopHearing();
      window.removeEventListener("online", onReturn);
    };
  }, []);
}
