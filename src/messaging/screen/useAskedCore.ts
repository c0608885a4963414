import { useEffect, useState } from "react";
import { memberConversations, OWN } from "../conversations/conversationList";
import { useMessagingCore } from "./MessagesScreen";
import type { MessagingCore } from "./messagingCore";

/** A conversation that is asked for; another `seq` asks again. `reply` puts the caret into its composer. */
export interface AskedConversation {
  id: string;
  seq: number;
  reply?: boolean;
}

/** The conversation that the page's address names. */
const readConversationIdFromUrl = () => new URLSearchParams(window.location.search).get("cid")?.trim() ?? "";

/** A screen's core, which opens whatever conversation is asked for, also by the page's address. */
export function useAskedCore({ id = "", seq = 0 }: Partial<AskedConversation> = {}): MessagingCore | undefined {
  const [first] = useState(() => id || readConversationIdFromUrl());
  const core = useMessagingCore(first);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the same conversation asked for again opens again
  useEffect(() => {
    if (!core || !id) return;
    core.open(id);
    void memberConversations.refresh(OWN);
  }, [core, id, seq]);

  useEffect(() => {
    let last = readConversationIdFromUrl();
    const onMove = () => {
      const named = readConversationIdFromUrl();
      // A step back within this view leaves the address as it is.
      if (named && named !== last) core?.open(named);
      last = named;
    };
    window.addEventListener("popstate", onMove);
    return () => window.removeEventListener("popstate", onMove);
  }, [core]);
  return core;
}
