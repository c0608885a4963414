/*
 * Draws the bell button with its unread count and holds whether the drawer is open. The drawer's
 * code loads apart and is mounted once the page is idle, or at once when the bell is pressed
 * sooner. From then on it stays mounted while closed too, since it is what follows the records and
 * reports the count through onUnread.
 */
import { useState } from "react";
import { Dialog } from "../../ui/dialogs/Dialog";
import { lazyView } from "../../ui/lazy/lazyView";
import { ModuleErrorBoundary } from "../../ui/lazy/ModuleErrorBoundary";
import { SignGlyph } from "../../ui/primitives/SignGlyph";
import { WordButton } from "../../ui/primitives/WordButton";
import { useOnceIdle } from "../../ui/timing/useOnceIdle";
import { useNarrowWindow } from "../../ui/window/useNarrowWindow";
import styles from "./NotificationCentre.module.css";
import type { NotificationDrawerProps } from "./NotificationDrawer";

const NotificationDrawer = lazyView(async () => (await import("./NotificationDrawer")).NotificationDrawer);

/** The bell. Its records, and the drawer with them, come once nothing else does. */
export function NotificationCentre(host: Omit<NotificationDrawerProps, "open" | "onClose" | "onUnread">) {
  const isNarrow = useNarrowWindow(1360);
  // Pressing the bell doesn't have to wait for this: open alone mounts the drawer as well.
  const isIdle = useOnceIdle();
  const [open, setOpen] = useState(false);
  // 0 until the drawer first reports, so before its records are in there is neither a badge nor a
  // spoken count.
  const [unread, setUnread] = useState(0);
  // Serves the drawer and also the dialog that stands in for it when its code fails to load.
  const close = () => setOpen(false);

  return (
    <>
      <WordButton
        quiet
        className={styles.bell}
        aria-label="Notifications"
        aria-description={unread > 0 ? `${unread} unread` : undefined}
        aria-expanded={open}
        title="Notifications & Alerts"
        data-testid="notification-bell"
        data-unread={unread > 0 || undefined}
        onClick={() => setOpen(!open)}
      >
        <SignGlyph sign="bell" size={15} />
        {isNarrow ? null : "ALERTS"}
        {unread > 0 ? (
          <span className={styles.badge} data-testid="notification-unread-badge">
            {unread}
          </span>
        ) : null}
      </WordButton>
      {isIdle || open ? (
        <ModuleErrorBoundary
          part
          frame={(strip) => (
            // Nobody has asked for it yet: what is missing is told once they do.
            <>
              {open ? (
                <Dialog label="Notifications" onClose={close}>
                  {strip}
                </Dialog>
              ) : null}
            </>
          )}
        >
          <NotificationDrawer {...host} open={open} onClose={close} onUnread={setUnread} />
        </ModuleErrorBoundary>
      ) : null}
    </>
  );
}
