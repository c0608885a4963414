import { type ReactNode, useEffect, useEffectEvent, useRef, useState, useSyncExternalStore } from "react";
import type { ReplyRecord } from "../../../session/requests/replyFields";
import { raise } from "../../../shell/houseEvents";
import { useHouseEvent } from "../../../shell/useHouseEvent";
import { NoticeStrip } from "../../../ui/primitives/ErrorStrip";
import { WordButton } from "../../../ui/primitives/WordButton";
import { useNarrowWindow } from "../../../ui/window/useNarrowWindow";
import { listedCommunity } from "../../panels/listedCommunity";
import { isListingsPanelKey } from "../../panels/listingPanelKeys";
import { dispatchPanelFilter } from "../../panels/panelFilterEvents";
import { searchWith } from "../../panels/searchGoingOn";
import type { SendPanelLine } from "../panelCommand";
import type { PanelMoves } from "../SplitView";
import type { SplitViewState } from "../splitViewState";
import { openedRow } from "../table/tableRows";
import { PanelChatDrawer } from "./PanelChatDrawer";
import styles from "./PanelChatLine.module.css";
import { type PanelLineCommand, readPanelLine } from "./panelChatCommands";
import { buildPanelChatContext, firstLineState, type PanelChatContext, panelItem } from "./panelChatContext";
import { useFolded } from "./useFolded";

/** What the panel puts around the field that the conversation is written in. */
export interface PanelLineField {
  placeholder: string;
  /** Stand at the row's beginning, and before the way to send. */
  lead: ReactNode;
  tools: ReactNode;
  sendLabel: string;
  /** Takes a line, which `send` hands to the conversation; only a `bare` one, with nothing attached, can be the panel's. */
  onSay: (text: string, send: SendPanelLine, bare: boolean) => boolean;
}

/** The host's conversation, as far as the panel shows it while it covers the screen. */
export interface PanelChatBridge {
  busy: boolean;
  /** The conversation's own field, so that what was begun beside the panel goes on in it. */
  field: (line: PanelLineField) => ReactNode;
  /** The thread itself, with everything that can be answered in it. */
  thread: ReactNode;
  /** How many messages it has. */
  count: ReactNode;
}

/** What goes to the host's conversation with a line. */
export interface PanelLineOptions {
  panelContext: PanelChatContext;
  /** The panel has answered the line itself: both only join the thread. */
  localReceipt?: string;
}

const TOAST_MS = 4500;

interface PanelChatLineProps {
  state: SplitViewState;
  moves: PanelMoves;
  /** Those of the table on screen. */
  rows?: readonly ReplyRecord[];
  fullScreen: boolean;
  bridge: PanelChatBridge;
  onSend: SendPanelLine;
  /** Hears whether the line has folded into the panel's corner. */
  onFold: (isFolded: boolean) => void;
}

/** Speaks to the House about what the panel shows, while the panel covers the conversation. */
export function PanelChatLine({ state, moves, rows, fullScreen, bridge, onSend, onFold }: PanelChatLineProps) {
  const [line, setLine] = useState({ shown: state.appliedSeq, mode: state.mode, ...firstLineState });
  const [open, setOpen] = useState(false);
  const [isAnswering, setAnswering] = useState(bridge.busy);
  const [toast, setToast] = useState("");
  const phone = useNarrowWindow();
  const footer = useRef<HTMLElement>(null);
  const isFolded = useFolded(footer) && !open;
  useEffect(() => {
    onFold(isFolded);
    return () => onFold(false);
  }, [isFolded, onFold]);

  // What was picked belongs to what was on screen.
  if (line.shown !== state.appliedSeq || line.mode !== state.mode) {
    setLine({ ...line, shown: state.appliedSeq, mode: state.mode, picked: null });
    setToast("");
  }
  // What was spoken is answered in the conversation, too.
  if (isAnswering !== bridge.busy) {
    setAnswering(bridge.busy);
    if (bridge.busy) setOpen(true);
  }
  const about = buildPanelChatContext(state, line, rows);
  const name = about.detailTitle || about.panelTitle;

  useEffect(() => {
    if (!toast) return;
    const timer = setTimeout(() => setToast(""), TOAST_MS);
    return () => clearTimeout(timer);
  }, [toast]);
  const onEscape = useEffectEvent((event: KeyboardEvent) => {
    const isElsewhere = event.target instanceof Element && event.target.closest("dialog") !== null;
    if (event.key !== "Escape" || event.defaultPrevented || !open || isElsewhere) return;
    event.preventDefault();
    setOpen(false);
  });
  useEffect(() => {
    // Before the window hears of it, and with it the document that may be open behind the drawer.
    document.addEventListener("keydown", onEscape);
    return () => document.removeEventListener("keydown", onEscape);
  }, []);
  useHouseEvent("zq:go-chat-home", () => setOpen(false));

  const follow = (command: PanelLineCommand, said: string) => {
    switch (command.kind) {
      case "detail": {
        const { action, tab } = command;
        if (tab) setLine((now) => ({ ...now, detailTab: tab }));
        raise("zq:listings-detail-command", { action, section: action, ref: about.detailId, query: said });
        break;
      }
      case "clear":
        setLine((now) => ({ ...now, filterText: "" }));
        dispatchPanelFilter({ clear: true, replace: true, filters: {} });
        break;
      case "set": {
        const { field, value } = command;
        setLine((now) => ({ ...now, modified: { ...now.modified, [field]: value } }));
        moves.set(({ tableSel }) => ({
          tableSel: tableSel && { ...tableSel, draft: { ...tableSel.draft, [field]: value } },
        }));
        break;
      }
      case "open":
        setLine((now) => ({ ...now, picked: command.row }));
        if (state.mode === "table") moves.set({ tableSel: openedRow(command.row) });
        break;
      case "filter": {
        const { term, replace } = command;
        setLine((now) => ({ ...now, filterText: term }));
        const filters = replace ? command.filters : searchWith(state.filters, command.filters);
        // The list would be narrowed out of sight.
        if (state.activeProperty) raise("zq:listings-detail-command", { action: "back" });
        dispatchPanelFilter({ filters, replace: true, query: said });
      }
    }
  };

  /** Answers whether the line was taken; one that wasn't stays where it was written. */
  const say = (said: string, send = onSend, bare = true): boolean => {
    const answered = bare ? readPanelLine(said, { context: about, state, rows }) : null;
    if (answered) follow(answered.command, said);
    const isTaken = send(said, { panelContext: about, localReceipt: answered?.receipt }) !== false;
    // The receipt says it all, and the list that it speaks of stays in sight.
    if (answered) setToast(answered.receipt);
    else if (isTaken) setOpen(true);
    return isTaken || answered !== null;
  };

  const community = useSyncExternalStore(listedCommunity.subscribe, listedCommunity.get);
  const prompts: [label: string, line: string][] = about.detailTitle
    ? [
        ["Book Viewing", "Book a viewing for this property"],
        ["Make Offer", "Make an offer on this property"],
        ["Request Floor Plan", "Show floor plans"],
        ["Compare", "Compare this property"],
      ]
    : [
        ["Summarise", `Summarise ${about.panelTitle}`],
        ...(community && isListingsPanelKey(about.panelType)
          ? [[`Filter ${community}`, `Filter by ${community}`] as [string, string]]
          : []),
      ];
  const quickPrompts = prompts.map(([label, prompt]) => (
    <WordButton key={label} disabled={bridge.busy} onClick={() => void say(prompt)}>
      {label}
    </WordButton>
  ));

  return (
    <footer ref={footer} className={styles.line} data-folded={isFolded} data-writing-foot>
      {isFolded ? (
        <WordButton
          quiet
          className={styles.corner}
          aria-expanded={false}
          aria-label="Expand concierge drawer"
          onClick={() => setOpen(true)}
        >
          ▴ {bridge.count}
        </WordButton>
      ) : null}
      {open ? (
        <PanelChatDrawer about={about} bridge={bridge} quickPrompts={quickPrompts} onClose={() => setOpen(false)} />
      ) : (
        <NoticeStrip>{toast}</NoticeStrip>
      )}
      <div className={styles.field}>
        {bridge.field({
          placeholder: phone
            ? "Ask The Qent or paste link…"
            : panelItem(state, line)
              ? `Ask or instruct The Qent on ${name}… (@ to reference)`
              : `Ask The Qent or issue a command in ${name}… (@ to reference)`,
          lead: (
            <>
              <WordButton
                quiet
                aria-expanded={open}
                aria-label={open ? "Collapse concierge drawer" : "Expand concierge drawer"}
                onClick={() => setOpen(!open)}
              >
                {open ? "▾" : "▴"} {bridge.count}
              </WordButton>
              {phone ? null : <span className={styles.label}>{fullScreen ? "CONCIERGE BAR" : "CONCIERGE"}</span>}
            </>
          ),
          tools:
            !phone && fullScreen ? (
              <>
                {quickPrompts.slice(0, 2)}
                <WordButton quiet onClick={() => moves.set({ fullScreen: false })}>
                  SPLIT VIEW
                </WordButton>
              </>
            ) : null,
          sendLabel: phone ? "SEND" : "SEND →",
          onSay: say,
        })}
      </div>
    </footer>
  );
}
