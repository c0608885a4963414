import { useEffect, useEffectEvent, useState } from "react";
import { Dialog } from "../../ui/dialogs/Dialog";
import { keepTabInside } from "../../ui/focus/focusKeys";
import { HistoryColumn } from "./HistoryColumn";
import { HistoryList, type HistoryListProps } from "./HistoryList";

interface HistoryRailProps extends Omit<HistoryListProps, "onClose"> {
  /** What the host wants; the rail follows each change of it. */
  isOpen?: boolean;
  /** The same, where `isOpen` isn't given. */
  open?: boolean;
  /** Closes the rail when it becomes true. */
  forceCollapsed?: boolean;
  /** The member opened the column by its tab. */
  onOpen?: () => void;
  onClose?: () => void;
  /** Over the page at its left edge; otherwise a column beside the chat. */
  asDrawer?: boolean;
}

/** The member's stored conversations with the House. */
export function HistoryRail({
  isOpen,
  open,
  forceCollapsed = false,
  onOpen,
  onClose,
  asDrawer = true,
  onPickThread,
  ...list
}: HistoryRailProps) {
  const wanted = isOpen ?? open;
  const [followed, setFollowed] = useState(wanted);
  const [isShown, setShown] = useState(wanted ?? false);
  if (wanted !== followed) {
    setFollowed(wanted);
    if (wanted !== undefined) setShown(wanted);
  }

  const close = () => {
    if (!isShown) return;
    setShown(false);
    onClose?.();
  };
  const collapse = useEffectEvent(close);
  useEffect(() => {
    if (forceCollapsed) collapse();
  }, [forceCollapsed]);

  if (!asDrawer) {
    return (
      <HistoryColumn
        isShown={isShown}
        onOpen={() => {
          setShown(true);
          onOpen?.();
        }}
        onClose={close}
      >
        <HistoryList {...list} onPickThread={onPickThread} onClose={close} />
      </HistoryColumn>
    );
  }
  if (!isShown) return null;
  return (
    <Dialog label="Conversation history" title={null} placement="left" width={320} onClose={close}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys belong to the controls inside */}
      <div onKeyDown={keepTabInside}>
        <HistoryList
          {...list}
          onPickThread={(thread) => {
            onPickThread(thread);
            close();
          }}
          onClose={close}
        />
      </div>
    </Dialog>
  );
}
