import { useCallback, useInsertionEffect, useLayoutEffect, useState } from "react";
import { takeStep } from "../../shell/pageSteps";
import { TAB_STOPS } from "../focus/focusKeys";
import { isFocusLost } from "../focus/isFocusLost";

interface RecordPanesOptions {
  /** From this width in pixels on, list and record stand side by side. Without it there is one pane at every width. */
  besideFrom?: number;
  /** Leads from the record to its list, as the record's own way back does. The browser's takes it, too. */
  onBack?: () => void;
}

interface OpenedRecordOptions<Opened> extends RecordPanesOptions {
  /** The record that a link, a card or the conversation asks for. */
  asked?: Opened | null;
  /** Counts the askings: the same record asked for again opens again, and without one the list is back. */
  seq?: number;
  /** Hears that the member has gone back to the list. */
  onBack?: () => void;
}

/** Which record is opened from a list, for a view whose frame has the panes. */
export function useAskedRecord<Opened extends { id: string }>(asked: Opened | null, seq: number) {
  const [opened, open] = useState(asked);
  const [heard, setHeard] = useState({ id: asked?.id, seq });
  if (heard.seq !== seq || heard.id !== asked?.id) {
    setHeard({ id: asked?.id, seq });
    if (heard.seq !== seq || asked) open(asked);
  }
  const close = useCallback(() => open(null), []);
  return { opened, open: open as (record: Opened) => void, close };
}

/**
 * A list and the record opened from it. `list` and `record` are refs for their two elements, which lie in one frame. The
 * list stays on the page with its filters, and steps aside where there is no room. The focus goes along: to the record,
 * or to what bears `data-takes-focus` in it, and back to the row that was left.
 */
export function useOpenedRecord<Opened extends { id: string }>(options: OpenedRecordOptions<Opened> = {}) {
  const { asked = null, seq = 0, besideFrom, onBack } = options;
  const record = useAskedRecord(asked, seq);
  const back = () => {
    record.close();
    onBack?.();
  };
  return { ...record, back, ...useRecordPanes(record.opened?.id ?? null, { besideFrom, onBack: back }) };
}

/** The same for a view whose owner says what is open. */
export function useRecordPanes(
  openedId: string | null,
  { besideFrom = Number.POSITIVE_INFINITY, onBack }: RecordPanesOptions = {},
) {
  const [panes] = useState(twoPanes);
  useInsertionEffect(() => panes.leadBackBy(onBack));
  // Before a view inside measures, scrolls or takes the focus.
  useInsertionEffect(() => panes.arrangeFor(openedId, besideFrom), [panes, openedId, besideFrom]);
  useLayoutEffect(() => panes.moveTo(openedId), [panes, openedId]);
  return panes.refs;
}

function twoPanes() {
  let list: HTMLElement | null = null;
  let record: HTMLElement | null = null;
  let openedId: string | null = null;
  /** Where the member was last; undefined at first, for a view that begins with a record moves nobody. */
  let movedTo: string | null | undefined;
  let besideFrom = 0;
  let isBeside = false;
  /** What the member used last in the list, and how far they have scrolled it and whatever lies in or around it. */
  let used: Element | null = null;
  const scrolled = new Map<Element, number>();
  let back: (() => void) | undefined;
  let takeStepBack: (() => void) | undefined;
  /** Who was led to a record at once goes back to where they came from, not to a list that they never saw. */
  let wasListSeen = false;

  const noteUse = ({ target }: Event) => {
    used = target as Element;
  };
  const noteScroll = ({ target }: Event) => {
    if (!(target instanceof Element) || !list?.checkVisibility()) return;
    if (target.contains(list) || list.contains(target)) scrolled.set(target, target.scrollTop);
  };

  const arrange = () => {
    const frame = (list ?? record)?.parentElement;
    const width = frame?.clientWidth;
    // A frame that is out of sight has none.
    if (width) isBeside = width >= besideFrom;
    if (record) record.hidden = openedId === null && !isBeside;
    // Where both are in sight, nothing has taken the list's place.
    const isStep = Boolean(width && back) && wasListSeen && openedId !== null && !isBeside;
    if (frame && isStep) takeStepBack ??= takeStep({ place: frame, back: () => back?.() });
    else leaveStep();
    if (!list) return;
    const wasHidden = list.hidden;
    list.hidden = openedId !== null && !isBeside;
    if (width && !list.hidden) wasListSeen = true;
    if (wasHidden && !list.hidden) scrollBack();
  };
  const leaveStep = () => {
    takeStepBack?.();
    takeStepBack = undefined;
  };
  const scrollBack = () => {
    const places = [...scrolled];
    const scroll = () => {
      if (!list?.hidden) for (const [element, top] of places) element.scrollTop = top;
    };
    scroll();
    // Rows that are laid out late can only be reached now.
    requestAnimationFrame(scroll);
  };

  const beginRecord = () => {
    if (!record) return;
    const { top } = record.getBoundingClientRect();
    for (const around of list?.hidden ? scrolled.keys() : []) {
      if (around.contains(record)) around.scrollTop += Math.min(0, top - around.getBoundingClientRect().top);
    }
    const first = record.querySelector<HTMLElement>("[data-takes-focus]") ?? record;
    if (isFocusLost()) first.focus({ preventScroll: true });
  };
  const resumeList = () => {
    // Who writes elsewhere meanwhile goes on writing.
    if (!list || !isFocusLost(list)) return;
    let control: HTMLElement | null = null;
    for (let near = used; !control && near && near !== list && list.contains(near); near = near.parentElement) {
      control = near.matches(TAB_STOPS) ? (near as HTMLElement) : near.querySelector<HTMLElement>(TAB_STOPS);
    }
    (control ?? list).focus({ preventScroll: true });
  };

  // A frame later, for it may change the height of what is observed.
  const sizes = new ResizeObserver(() => requestAnimationFrame(arrange));
  const attach = (pane: HTMLElement) => {
    // It takes the focus where nothing in it does, without a ring around all of it.
    pane.tabIndex = -1;
    pane.style.outline = "none";
    if (pane.parentElement) sizes.observe(pane.parentElement);
    arrange();
  };
  return {
    leadBackBy: (onBack?: () => void) => {
      back = onBack;
    },
    arrangeFor: (id: string | null, from: number) => {
      const isOther = id !== openedId;
      openedId = id;
      besideFrom = from;
      arrange();
      if (isOther && record) record.scrollTop = 0;
    },
    moveTo: (id: string | null) => {
      const before = movedTo;
      movedTo = id;
      if (before === undefined || before === id) return;
      if (id === null) resumeList();
      else beginRecord();
    },
    refs: {
      list: (pane: HTMLElement | null) => {
        if (!pane) return;
        list = pane;
        pane.dataset.list = "";
        attach(pane);
        // An `Activity` around it may have hidden it too.
        if (!pane.hidden) scrollBack();
        pane.addEventListener("focusin", noteUse);
        // Not every browser gives a pressed button the focus.
        pane.addEventListener("click", noteUse, true);
        document.addEventListener("scroll", noteScroll, { capture: true, passive: true });
        return () => {
          list = null;
          wasListSeen = false;
          leaveStep();
          pane.removeEventListener("focusin", noteUse);
          pane.removeEventListener("click", noteUse, true);
          document.removeEventListener("scroll", noteScroll, true);
        };
      },
      record: (pane: HTMLElement | null) => {
        if (!pane) return;
        record = pane;
        attach(pane);
        return () => {
          record = null;
        };
      },
    },
  };
}
