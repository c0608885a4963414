import { useEffect, useState } from "react";
import { HouseRefusal } from "../../session/requests/askHouse";
import { tabStorage } from "../../shell/browserStorage";
import { openOwnConversation } from "../conversations/messagingRequests";

export const NOT_FOUND_MEMORY_MS = 5 * 60_000;

/** Whether a stored moment, as text, lies within the last five minutes. */
export function isWithinNotFoundMemory(value: string | null, now: number): boolean {
  const time = Number(value);
  return time >= 1e12 && now - time >= 0 && now - time < NOT_FOUND_MEMORY_MS;
}

/** Somebody whom the House may have assigned to the member, such as their agent. */
export interface OwnContact {
  label: string;
  title: string;
  path: string;
  /** Remembers for a while, in this tab, that there is nobody. */
  key: string;
  unreachable: string;
}

/** The way to a member's own contact: whether there may be one, and what stood in the way last. */
export function useOwnContact({ path, key, unreachable }: OwnContact, open: (cid: string) => Promise<void>) {
  const [isMissing, setMissing] = useState(() => isWithinNotFoundMemory(tabStorage.read(key), Date.now()));
  const [failure, setFailure] = useState("");
  useEffect(() => {
    if (!isMissing) return;
    const since = Number(tabStorage.read(key)) || Date.now();
    const timer = setTimeout(() => setMissing(false), Math.max(0, since + NOT_FOUND_MEMORY_MS - Date.now()));
    return () => clearTimeout(timer);
  }, [isMissing, key]);

  const ask = async () => {
    setFailure("");
    try {
      const cid = await openOwnConversation(path);
      tabStorage.remove(key);
      await open(cid);
    } catch (refusal) {
      if (refusal instanceof HouseRefusal && refusal.status === 404) {
        tabStorage.write(key, String(Date.now()));
        setMissing(true);
      } else setFailure(unreachable);
    }
  };
  return { isMissing, failure, ask };
}
