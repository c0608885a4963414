/*
 * Offers a button for a new group and the dialog behind it. The dialog is mounted at the first
 * press and from then on only told whether it is open; a created group closes it and is opened
 * through the core.
 */
import { useState } from "react";
import { LazyPart } from "../../ui/lazy/LazyPart";
import { lazyView } from "../../ui/lazy/lazyView";
import { WordButton } from "../../ui/primitives/WordButton";
import type { MessagingCore } from "./messagingCore";

const GroupCreateModal = lazyView(async () => (await import("../groups/GroupCreateModal")).GroupCreateModal);

/** The way to a new group. */
export function GroupWay({ core }: { core: MessagingCore }) {
  /** Once it was opened, it keeps what was entered. */
  const [group, setGroup] = useState<"" | "open" | "closed">("");
  // Not back to the empty state, which would unmount the modal and lose its entries.
  const close = () => setGroup("closed");
  return (
    <>
      <WordButton
        sign="plus"
        title="Create a group conversation"
        data-testid="new-group-chat"
        onClick={() => setGroup("open")}
      >
        Group
      </WordButton>
      {group ? (
        <LazyPart dialog={{ label: "New group", onClose: close }}>
          <GroupCreateModal
            open={group === "open"}
            onClose={close}
            onCreated={(cid) => {
              // The dialog closes at once, without waiting for the conversation to open.
              close();
              void core.openBegun(cid);
            }}
          />
        </LazyPart>
      ) : null}
    </>
  );
}
