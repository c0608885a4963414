import { useCallback, useSyncExternalStore } from "react";
import { MessageThread } from "../../../chat/thread/MessageThread";
import type { ThreadMessages } from "../../state/threadMessages";
import { MessageRow } from "../rows/MessageRow";
import { isMember } from "../turn/modelTurns";

interface ThreadViewProps {
  messages: ThreadMessages;
}

/** The member's conversation with the House. */
export function ThreadView({ messages }: ThreadViewProps) {
  const ids = useSyncExternalStore(messages.onList, messages.ids);
  const newest = messages.get(ids.at(-1) ?? "");
  const row = useCallback((localId: string) => <MessageRow messages={messages} localId={localId} />, [messages]);
  return (
    <MessageThread
      ids={ids}
      endsWithOwn={newest !== undefined && isMember(newest)}
      row={row}
      empty={<p>Your conversation with the House begins here.</p>}
    />
  );
}
