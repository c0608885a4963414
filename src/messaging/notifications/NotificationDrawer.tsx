/*
 * Follows the member's notifications for as long as it is mounted, and shows them in a popover
 * while open. The outer component calls useNotifications and hands the result to Drawer, so list,
 * stream and errors outlast a closing, while the chosen tab and the opened preferences begin anew.
 * What the member does goes to the feed, whose changes come back as new items, channels and
 * errors.
 */
import { useEffect, useLayoutEffect, useRef, useState } from "react";
import type { ReplyRecord } from "../../session/requests/replyFields";
import { showAbovePage } from "../../ui/dialogs/abovePage";
import { useFocusBack } from "../../ui/focus/useFocusBack";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { SteadyRows } from "../../ui/lists/SteadyRows";
import { PanelHead } from "../../ui/panels/PanelHead";
import { Tabs } from "../../ui/panels/Tabs";
import { usePageSteps } from "../../ui/panels/usePageSteps";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { SignButton, WordButton } from "../../ui/primitives/WordButton";
import { useSmallWindow } from "../../ui/window/useSmallWindow";
import styles from "./NotificationDrawer.module.css";
import { NotificationItem } from "./NotificationItem";
import { isInTab, isOn, NOTIFICATION_CATEGORY_TABS, NOTIFICATION_CHANNELS } from "./notificationRecords";
import { type NotificationTarget, resolveNotificationTarget } from "./notificationTarget";
import { type NotificationHost, useNotifications } from "./useNotifications";

export interface NotificationDrawerProps extends NotificationHost {
  /** Whether the page has a place for a record. Without it every target has one. */
  leadsSomewhere?: (target: NotificationTarget, record: ReplyRecord) => boolean;
  open: boolean;
  onClose: () => void;
  /**
   * Told after mounting and whenever the count changes, also while the drawer is closed.
   */
  onUnread: (unread: number) => void;
}

type Notifications = ReturnType<typeof useNotifications>;

/** By which ways the member wants to hear of news. */
function Channels({ channels, feed, permission, enablePush }: Notifications) {
  // A button shows the new state as soon as it is pressed, since the feed lays unsaved choices
  // over the saved ones. The button for desktop alerts stays until permission is "granted", so
  // also after a refusal.
  return (
    <fieldset className={styles.channels} data-testid="notification-prefs-panel">
      <legend>DELIVERY CHANNELS</legend>
      {NOTIFICATION_CHANNELS.map(([id, label]) => (
        <WordButton
          key={id}
          quiet={!isOn(channels, id)}
          aria-pressed={isOn(channels, id)}
          data-testid={`pref-channel-${id}`}
          onClick={() => feed.toggleNotificationChannel(id)}
        >
          {isOn(channels, id) ? `✓ ${label}` : label}
        </WordButton>
      ))}
      {permission === "granted" ? null : (
        <WordButton data-testid="enable-desktop-push-btn" onClick={enablePush}>
          ENABLE DESKTOP ALERTS (BROWSER PUSH)
        </WordButton>
      )}
    </fieldset>
  );
}

type DrawerProps = Pick<NotificationDrawerProps, "leadsSomewhere" | "onOpenPanel" | "onClose"> & {
  notifications: Notifications;
};

/**
 * Mounted only while open. With no leadsSomewhere given, each record that has a target can be
 * opened.
 */
function Drawer({ notifications, leadsSomewhere = () => true, onOpenPanel, onClose }: DrawerProps) {
  const { items, unread, failed, errors, feed } = notifications;
  const [tab, setTab] = useState<(typeof NOTIFICATION_CATEGORY_TABS)[number]["id"]>("all");
  const [showsChannels, setShowsChannels] = useState(false);
  const drawer = useRef<HTMLElement>(null);
  // The flag turns when the first list arrives. A retry button that held the focus disappears at
  // that moment, and this block, focusable through its tabIndex, remains.
  const news = useFocusKept<HTMLDivElement>(items !== undefined);
  // A manual popover stays hidden until it is shown by code. The layout effect does so before the
  // browser paints, and what the call returns is handed to React as the cleanup.
  useLayoutEffect(() => showAbovePage(drawer.current), []);
  usePageSteps(drawer, useSmallWindow() ? 1 : 0, onClose);
  // Undefined until a list has been read, which is not the same as empty: undefined shows the
  // reading or the failure line, an empty list says that the category has none. If a later reading
  // fails, the known records stay and no error strip appears.
  const shown = items?.filter((item) => isInTab(item, tab));

  return (
    <aside
      ref={drawer}
      popover="manual"
      aria-label="Notifications"
      className={styles.drawer}
      data-testid="notification-drawer"
    >
      <PanelHead title="UNIFIED NOTIFICATION CENTRE">
        <SignButton sign="close" label="Close" data-testid="notification-drawer-close" onClick={onClose} />
      </PanelHead>
      <div className={styles.tools}>
        <p>4-Channel Live Event Stream{items ? ` · ${unread} unread` : ""}</p>
        <WordButton quiet data-testid="notification-mark-all-read" onClick={feed.markAllNotificationsRead}>
          MARK ALL READ
        </WordButton>
        <SignButton
          sign="sliders"
          size={14}
          label="Channel Preferences"
          aria-expanded={showsChannels}
          data-testid="notification-prefs-toggle"
          onClick={() => setShowsChannels(!showsChannels)}
        />
      </div>
      {showsChannels ? <Channels {...notifications} /> : null}
      <div ref={news} tabIndex={-1} className={styles.news}>
        <Tabs
          label="Categories"
          selected={tab}
          onSelect={setTab}
          tabs={NOTIFICATION_CATEGORY_TABS.map(({ id, label }) => ({
            id,
            label: label.toUpperCase(),
            "data-testid": `notif-tab-${id}`,
          }))}
        >
          {shown?.length === 0 ? <p className={styles.none}>No notifications in this category.</p> : null}
          {shown || failed ? null : (
            <p role="status" className={styles.none}>
              Reading your notifications…
            </p>
          )}
          {!shown && failed ? (
            <ErrorStrip onRetry={() => void feed.loadUnifiedNotifications()}>
              Your notifications could not be read.
            </ErrorStrip>
          ) : null}
          <SteadyRows key={tab} className={styles.list}>
            {shown?.map((record, at) => {
              // The feed keeps its errors by record id, so this key also finds the item's error. A
              // record without an id goes by its position, which shifts when news is put before
              // it.
              const id = String(record.id ?? at);
              // Without onOpenPanel there is no target, and so no record can be opened.
              const target = onOpenPanel && resolveNotificationTarget(record);
              const open = () => {
                if (!target) return;
                // Does nothing for a record that isn't unread. For others the feed changes a copy,
                // so the panel below still receives the record as it was drawn.
                feed.markNotificationRead(record);
                onOpenPanel(target.panelId, target.filters, record);
                onClose();
              };
              return (
                <NotificationItem
                  key={id}
                  record={record}
                  error={errors[id]}
                  onAct={(action) => feed.runNotificationAction(record, action)}
                  onOpen={target && leadsSomewhere(target, record) ? open : undefined}
                />
              );
            })}
          </SteadyRows>
        </Tabs>
      </div>
    </aside>
  );
}

/** The bell's records, which it follows also while its drawer is closed. */
export function NotificationDrawer({ open, onUnread, leadsSomewhere, onClose, ...host }: NotificationDrawerProps) {
  // Has to stay in this component: inside Drawer the stream and the unread count would end with
  // each closing.
  const notifications = useNotifications(host);
  const { unread } = notifications;
  // onUnread is among the dependencies, so a caller should pass a stable function, as a state
  // setter is. One made anew in each render would be called after each render.
  useEffect(() => onUnread(unread), [onUnread, unread]);
  // Called here because Drawer is already gone when open turns false.
  useFocusBack(open);
  // An absent leadsSomewhere is passed on as undefined, and Drawer's default then applies.
  return open ? <Drawer {...{ notifications, leadsSomewhere, onClose }} onOpenPanel={host.onOpenPanel} /> : null;
}
