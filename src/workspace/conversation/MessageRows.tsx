import { type ComponentProps, useCallback, useSyncExternalStore } from "react";
import { MessageThread } from "../../chat/thread/MessageThread";
import { MessageRow } from "./MessageRow";
import { isMember } from "./threadMessages";

type MessageRowsProps = Omit<ComponentProps<typeof MessageRow>, "localId"> &
  Pick<ComponentProps<typeof MessageThread>, "foot">;

/** A member's conversation with the House, as long as it is. */
export function MessageRows({ messages, parts, clientName, houseName, foot }: MessageRowsProps) {
  const ids = useSyncExternalStore(messages.onList, messages.ids);
  // Below it may stand the receipt of its files, the draft of a sale, and the reply.
  const newestOwn = ids.slice(-4).findLast((id) => {
    const message = messages.get(id);
    return message && isMember(message);
  });
  const newest = ids.at(-1) ?? "";
  const isArriving = useSyncExternalStore(
    useCallback((changed) => messages.onMessage(newest, changed), [messages, newest]),
    () => messages.get(newest)?.streaming === true,
  );
  const row = useCallback(
    (localId: string) => <MessageRow {...{ parts, messages, localId, clientName, houseName }} />,
    [parts, messages, clientName, houseName],
  );
  return (
    <MessageThread ids={ids} newestOwn={newestOwn} arriving={isArriving ? newest : undefined} row={row} foot={foot} />
  );
}
