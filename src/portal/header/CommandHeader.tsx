/*
 * Renders the line above every view and decides, from the band and the room that a layout hook
 * reports, which controls stand in it and which go into the menu. The drawer and the security
 * dialog share one piece of state, so opening one replaces the other. Home presses, the command
 * key and house events all work on that state, while navigation itself is left to the owner's
 * callbacks. The header also publishes its height as a CSS property for whatever is laid out
 * beside or below it. The search text lives here because the drawer is unmounted whenever it
 * closes.
 */
import { type ReactNode, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from "react";
import type { HouseMode } from "../../session/houseMode";
import { commandKey } from "../../shell/commandKey";
import { raise } from "../../shell/houseEvents";
import { useHouseEvent } from "../../shell/useHouseEvent";
import { whenIdle } from "../../shell/whenIdle";
import { topDialog } from "../../ui/dialogs/openDialogs";
import { LazyPart } from "../../ui/lazy/LazyPart";
import { lazyView } from "../../ui/lazy/lazyView";
import { DiamondGlyph } from "../../ui/primitives/DiamondGlyph";
import type { SignName } from "../../ui/primitives/SignGlyph";
import { SignButton, WordButton } from "../../ui/primitives/WordButton";
import { classNames } from "../../ui/styles/classNames";
import type { ResumableTask } from "../../workspace/capabilities/resumableTask";
import { CapabilitiesDrawer, type CapabilityCard } from "./CapabilitiesDrawer";
import styles from "./CommandHeader.module.css";
import { type HeaderMember, HeaderMenu, type HeaderMenuItem } from "./HeaderMenu";
import { HouseSelector } from "./HouseSelector";
import { useFittingLayout } from "./headerBands";
import { ResumePill, useTaskReminder } from "./ResumePill";

/** Its line waits for calls and for the member's press alike, so its code comes with the header. */
const HeaderCall = lazyView(async () => (await import("../../meetings/launch/header/HeaderCall")).HeaderCall);

/**
 * Shared by the lazy view and the idle fetch below, so opening the dialog reuses the module that
 * was fetched ahead.
 */
const loadSecurity = () => import("../../session/security/SecurityDevicesModal");
const SecurityDevicesModal = lazyView(async () => (await loadSecurity()).SecurityDevicesModal);

/**
 * Merges the event into the shared map of event names. Its type is undefined because it carries no
 * detail.
 */
declare module "../../shell/houseEvents" {
  interface HouseEvents {
    /** Opens the account-security dialog from anywhere. */
    "zq:open-security-devices": undefined;
  }
}

const HOME = "The Qent — Return to Chat Home";
const QENT = "THE QENT";

interface CommandHeaderProps {
  /** The desk that the member is at. */
  deskLabel?: string;
  /**
   * Shown as a badge only if there is room, it isn't empty and it differs from the desk's name.
   */
  userLabel?: string;
  member?: HeaderMember;
  contextLabel?: string;
  /**
   * Offered as a pill in the full band only. Elsewhere the header treats it as absent.
   */
  resumableTask?: ResumableTask | null;
  onResumeTask?: (task: ResumableTask) => void;
  /**
   * Called for a home press in the header and for a home event that comes from the split view, but
   * not for other home events.
   */
  onGoHome?: () => void;
  onNewChat?: () => void;
  onToggleHistory?: () => void;
  /**
   * Changes nothing but the expanded state that the threads control announces.
   */
  historyOpen?: boolean;
  /** What the desk offers. Without any there is no drawer either. */
  capabilities?: readonly CapabilityCard[];
  onOpenCapability?: (id: string, title: string) => void;
  bell?: ReactNode;
  /** Controls of the terminal's own. */
  rightSlot?: ReactNode;
  /**
   * These stand before the header's own entries, and one with the same id, such as "exit", takes
   * the place of the header's.
   */
  overflowItems?: readonly HeaderMenuItem[];
  houseMode?: HouseMode;
  /** Absent where the House offers one desk only. */
  onSwitchHouseMode?: (mode: HouseMode) => void;
  onExit?: () => void;
  /** The portal below, for the list of the member's desks. */
  portal?: string;
}

/** A control of the header's line. */
interface HeaderEntry {
  /**
   * Used both as React key and as test id, so it must be unique in the line.
   */
  id: string;
  shown: boolean;
  text?: string;
  sign?: SignName;
  /** What it does, where the text doesn't say it. */
  name?: string;
  title?: string;
  /**
   * Left undefined for a control that opens nothing, so that it announces no expanded state.
   */
  expanded?: boolean;
  onPress: () => void;
}

/**
 * An entry with text becomes a word button and one without becomes a sign button. The latter has
 * no visible words, so its name is all that a screen reader gets, and it falls back to an empty
 * label.
 */
function HeaderControl({ id, text, sign, name, title, expanded, onPress }: HeaderEntry) {
  const button = { "aria-expanded": expanded, "data-testid": id, onClick: onPress };
  return text ? (
    <WordButton {...button} quiet sign={sign} aria-label={name} title={title} className={styles.word}>
      {text}
    </WordButton>
  ) : (
    <SignButton {...button} sign={sign ?? "home"} size={15} label={name ?? ""} title={title} />
  );
}

/** The line above every view: home, the conversations, all that the desk offers, and the way out. */
export function CommandHeader({
  deskLabel = QENT,
  userLabel = "",
  member,
  contextLabel = "HOME COMMAND",
  resumableTask,
  onResumeTask,
  onGoHome,
  onNewChat,
  onToggleHistory,
  historyOpen = false,
  capabilities = [],
  onOpenCapability,
  bell,
  rightSlot,
  overflowItems = [],
  houseMode = "real_estate",
  onSwitchHouseMode,
  onExit,
  portal = "client",
}: CommandHeaderProps) {
  const line = useRef<HTMLDivElement>(null);
  // The hook is given the line's element and told which optional parts it has to fit. If it
  // reports no room for the slot, the slot's controls are passed to the menu, so they are rendered
  // in one place at a time.
  const { band, height, shows, isTight } = useFittingLayout(line, {
    hasSlot: Boolean(rightSlot),
    hasHouses: onSwitchHouseMode !== undefined,
  });
  const [open, setOpen] = useState<"drawer" | "security" | null>(null);
  const [search, setSearch] = useState("");
  const menu = useRef<HTMLDivElement>(null);
  /** The member has changed desks in the drawer, which stays open for what the other one offers. */
  const switchedInDrawer = useRef(false);

  const isFull = band === "full";
  const isNarrow = band === "narrow";
  // Being able to switch houses is enough for a drawer, even with no cards, because the drawer
  // holds a house selector too.
  const hasCapabilities = capabilities.length > 0 || onSwitchHouseMode !== undefined;
  // "The House", in any case and with spaces around it, becomes "THE QENT". Any other label is
  // kept as given.
  const deskName = deskLabel.trim().toUpperCase() === "THE HOUSE" ? QENT : deskLabel;
  const isNamed = userLabel.trim().toLowerCase() !== deskName.trim().toLowerCase();

  // Outside the full band the hook gets null, which leaves the pill's place to the context label
  // if that has room.
  const [reminder, dismissReminder] = useTaskReminder(isFull ? resumableTask : null);

  // A toggle by the member ends the exception made for a switch of desks, so the next home event
  // closes the drawer again.
  const toggleDrawer = () => {
    switchedInDrawer.current = false;
    setOpen(open === "drawer" ? null : "drawer");
  };
  // Closes the drawer and the menu but leaves the security dialog alone, which is why it checks
  // the current value instead of setting null.
  const closeAll = () => {
    setOpen((now) => (now === "drawer" ? null : now));
    menu.current?.hidePopover();
  };
  // The raised event also reaches the listener below. That closes everything a second time, to no
  // effect, and doesn't call the owner again, since the detail lacks fromSplitView.
  const goHome = () => {
    closeAll();
    onGoHome?.();
    raise("zq:go-chat-home", { fromCommandHeader: true });
  };

  // An event without a detail leaves the drawer open after a switch of desks made inside it. With
  // a detail it closes in any case.
  useHouseEvent("zq:go-chat-home", (from) => {
    if (from || !switchedInDrawer.current) closeAll();
    if (from?.fromSplitView) onGoHome?.();
  });
  useHouseEvent("zq:open-security-devices", () => setOpen("security"));

  // An effect event sees the latest state and props although its listener is added only once.
  // Without that, the key would go on acting on the values of the first render.
  const onKey = useEffectEvent((event: KeyboardEvent) => {
    if (commandKey(event) !== "k" || !hasCapabilities) return;
    // Comes before the check for other dialogs, so the browser's own use of the shortcut is held
    // back even when the drawer may not open.
    event.preventDefault();
    // Another dialog keeps the member until they are done with it.
    if (open === "drawer" || !topDialog()) toggleDrawer();
  });
  useEffect(() => {
    const hearKey = (event: KeyboardEvent) => onKey(event);
    window.addEventListener("keydown", hearKey);
    return () => window.removeEventListener("keydown", hearKey);
  }, []);

  // What opens beside or below the header measures by this.
  useLayoutEffect(() => {
    // Set in a layout effect, so the new value is there before the browser paints. A height of 82
    // gives calc(82px + the safe area), and the cleanup removes the property when the height
    // changes or the header goes away.
    const { style } = document.documentElement;
    const total = `calc(${height}px + var(--zq-safe-top, env(safe-area-inset-top, 0px)))`;
    style.setProperty("--zq-header-total-height", total);
    return () => void style.removeProperty("--zq-header-total-height");
  }, [height]);
  useEffect(() => {
    // Fetched ahead, for it must open without a connection too.
    whenIdle()
      .then(loadSecurity)
      .catch(() => {});
  }, []);

  // Listed in the order in which they stand in the line. Each carries its own condition, so one
  // that isn't shown leaves the others in order.
  const entries: HeaderEntry[] = [
    {
      id: "command-the-qent-home",
      shown: shows.home,
      text: isFull ? QENT : undefined,
      sign: "home",
      name: HOME,
      title: "The Qent — Home",
      onPress: goHome,
    },
    {
      id: "command-desk-badge",
      shown: shows.desk,
      text: deskName === QENT ? "THE QENT DESK" : deskName,
      title: "Return to Chat Home",
      onPress: goHome,
    },
    {
      id: "command-new-chat",
      shown: onNewChat !== undefined,
      text: isFull || band === "wide" ? "+ NEW CHAT" : "+ NEW",
      name: "Start new chat",
      // The entry is shown only if the callback exists, so the optional call just satisfies the
      // type.
      onPress: () => onNewChat?.(),
    },
    {
      id: "command-threads-toggle",
      shown: onToggleHistory !== undefined && (isFull || band === "wide"),
      text: "THREADS",
      expanded: historyOpen,
      onPress: () => onToggleHistory?.(),
    },
    {
      id: "capabilities-trigger",
      shown: hasCapabilities && !isNarrow,
      text: band === "medium" ? "CAPABILITIES" : "CAPABILITIES ⌘K",
      name: "» MENU",
      title: "Open Desk Capabilities in Split View (⌘K)",
      expanded: open === "drawer",
      onPress: toggleDrawer,
    },
  ];

  // Takes up what the line has dropped: threads in the narrow and medium bands, where its control
  // is gone, and home and exit outside the full band. Security has no control in the line and is
  // listed in every band.
  const ownItems: (HeaderMenuItem & { shown: boolean })[] = [
    {
      id: "threads",
      label: "Conversation Threads",
      shown: onToggleHistory !== undefined && (isNarrow || band === "medium"),
      onClick: () => onToggleHistory?.(),
    },
    { id: "the-qent-home", label: "The Qent — Home", shown: !isFull, onClick: goHome },
    { id: "security-devices", label: "Security & Active Devices", shown: true, onClick: () => setOpen("security") },
    { id: "exit", label: "Exit / Sign Out", shown: !isFull && onExit !== undefined, onClick: () => onExit?.() },
  ];
  // Kept apart from the entries above because it goes before the owner's, and only in the narrow
  // band, where the drawer's trigger is missing from the line.
  const capabilitiesItem = { id: "capabilities", label: "Capabilities (⌘K)", onClick: toggleDrawer };
  // Ids that the owner has claimed. The header's entry of the same id is dropped, so no id from
  // the two sides meets in the menu.
  const given = new Set(overflowItems.map(({ id }) => id));
  const items = [
    ...(isNarrow && hasCapabilities && !given.has("capabilities") ? [capabilitiesItem] : []),
    ...overflowItems,
    ...ownItems.filter(({ id, shown }) => shown && !given.has(id)),
  ];

  // Undefined where houses can't be switched, which removes the selector from both the line and
  // the drawer.
  const houses = onSwitchHouseMode && { mode: houseMode, onSwitch: onSwitchHouseMode };
  return (
    <header data-testid="command-header" data-band={band} data-tight={isTight || undefined} className={styles.header}>
      <div ref={line} className={styles.line}>
        <h1 className={styles.brand}>
          <button type="button" title={HOME} data-testid="command-brand-lockup" onClick={goHome}>
            <DiamondGlyph />
            {shows.name ? <span className={styles.name}>ZORV QENT</span> : null}
          </button>
        </h1>
        {entries.map((entry) => (entry.shown ? <HeaderControl key={entry.id} {...entry} /> : null))}
        {reminder ? (
          <ResumePill task={reminder} onResume={onResumeTask} onDismiss={dismissReminder} />
        ) : shows.context ? (
          <span data-testid="command-context-pill" className={styles.context}>
            {contextLabel}
          </span>
        ) : null}
        <div className={styles.right}>
          {shows.slot ? rightSlot : null}
          {houses ? (
            <HouseSelector
              {...houses}
              className={styles.houses}
              data-testid="desk-house-selector"
              testIds={{ real_estate: "desk-house-re", corporate: "desk-house-corporate" }}
            />
          ) : null}
          <LazyPart>
            <HeaderCall userName={userLabel || deskName} deskName={deskName} hasRoom={shows.call} />
          </LazyPart>
          {bell}
          <HeaderMenu ref={menu} member={member} slot={shows.slot ? null : rightSlot} items={items} />
          {shows.user && userLabel && isNamed ? (
            <span data-testid="command-user-badge" className={classNames(styles.context, styles.user)}>
              {userLabel}
            </span>
          ) : null}
          {isFull && onExit ? <HeaderControl id="command-exit" shown text="EXIT" onPress={onExit} /> : null}
        </div>
      </div>
      {open === "drawer" ? (
        <CapabilitiesDrawer
          deskName={deskName}
          cards={capabilities}
          search={search}
          onSearch={setSearch}
          houses={
            houses && {
              ...houses,
              onSwitch: (mode) => {
                // Marked before the owner hears of the switch, so that a home event raised in
                // answer, at once or later, finds the mark and leaves the drawer open.
                switchedInDrawer.current = true;
                houses.onSwitch(mode);
              },
            }
          }
          onChoose={({ id, title }) => {
            // Closes without touching the search text, so the next opening starts from the same
            // search.
            setOpen(null);
            onOpenCapability?.(id, title);
          }}
          onClose={() => setOpen(null)}
        />
      ) : null}
      {open === "security" ? (
        <LazyPart dialog={{ label: "Security & Active Devices", onClose: () => setOpen(null) }}>
          <SecurityDevicesModal open onClose={() => setOpen(null)} currentPortal={portal} />
        </LazyPart>
      ) : null}
    </header>
  );
}
