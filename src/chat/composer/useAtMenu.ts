import { type AriaAttributes, type KeyboardEvent, useEffect, useRef, useState } from "react";
import { isComposing } from "../../ui/fields/inputMethod";
import { findAtQueryAtCaret, withoutAtQuery } from "./atTrigger";
import { AT_FILTERS, type AtFilter, type ContextSearchItem } from "./contextSearch";

/** The "@" list of a composer. */
export interface AtMenuState {
  open: boolean;
  /** What is typed after "@". */
  query: string;
  /** Where the "@" word begins and ends in the text; -1 when closed. */
  triggerStart: number;
  triggerEnd: number;
  items: readonly ContextSearchItem[];
  loading: boolean;
  /** The highlighted result. */
  activeIndex: number;
  /** That the last search failed, in a sentence. */
  error: string;
  /** Stays until the member changes it. */
  filter: AtFilter;
}

/** The one open list: no two composers have the caret at once. */
export const AT_LIST_ID = "zq-at-list";
export const atOptionId = (index: number) => `${AT_LIST_ID}-${index}`;

/** Ties the composer's input to its list, so that assistive technology reads out the highlighted result. */
export function atInputAttributes({ open, items, activeIndex }: AtMenuState): AriaAttributes {
  return {
    "aria-autocomplete": "list",
    "aria-controls": open ? AT_LIST_ID : undefined,
    "aria-activedescendant": open && items.length ? atOptionId(activeIndex) : undefined,
  };
}

type TextInput = HTMLTextAreaElement | HTMLInputElement;
type TextSetter = (text: string) => void;

export interface AtMenu {
  atMenu: AtMenuState & { setFilter: (filter?: string) => void };
  atFilter: AtFilter;
  setAtFilter: (filter?: string) => void;
  /** Call on every change of the text. */
  handleTextChangeForAt: (text: string, caret?: number | null) => void;
  /** Call before the composer's own key handling; a key that it answers with true belongs to the list. */
  handleKeyDownForAt: (
    event: KeyboardEvent,
    text: string,
    setText?: TextSetter | null,
    input?: TextInput | null,
  ) => boolean;
  /** Makes a result a mention and takes its "@" word out of the text. */
  selectAtItem: (
    item: ContextSearchItem | null | undefined,
    text: string,
    setText?: TextSetter | null,
    input?: TextInput | null,
  ) => void;
  closeAtMenu: () => void;
}

interface AtMenuTasks {
  search: (query: string, filter: AtFilter, signal: AbortSignal) => Promise<ContextSearchItem[]>;
  attach: (item: ContextSearchItem) => void;
}

const SEARCH_FAILED = "Search is unavailable right now.";

const CLOSED = {
  open: false,
  query: "",
  triggerStart: -1,
  triggerEnd: -1,
  items: [],
  loading: false,
  activeIndex: 0,
  error: "",
};

/** Opens the "@" list while the caret stands in an "@" word, searches as the member types, and takes its keys. */
export function useAtMenu({ search, attach }: AtMenuTasks): AtMenu {
  const [shown, setShown] = useState<AtMenuState>({ ...CLOSED, filter: "all" });
  // Keys and replies may come before the next render.
  const menu = useRef(shown);
  const searching = useRef<AbortController>(undefined);
  useEffect(() => () => searching.current?.abort(), []);

  const change = (changes: Partial<AtMenuState>) => {
    menu.current = { ...menu.current, ...changes };
    setShown(menu.current);
  };

  const searchAfter = (wait: number) => {
    searching.current?.abort();
    const task = new AbortController();
    searching.current = task;
    const { query, filter } = menu.current;
    const run = async () => {
      const found = await search(query, filter, task.signal).catch(() => undefined);
      if (task.signal.aborted) return;
      change({ items: found ?? [], error: found ? "" : SEARCH_FAILED, loading: false, activeIndex: 0 });
    };
    if (!wait) return void run();
    const timer = setTimeout(run, wait);
    task.signal.addEventListener("abort", () => clearTimeout(timer));
  };

  const closeAtMenu = () => {
    searching.current?.abort();
    if (menu.current.open) change(CLOSED);
  };

  const setFilter = (wanted?: string) => {
    const filter = AT_FILTERS.find((rule) => rule.filter === wanted?.toLowerCase())?.filter ?? "all";
    const { open } = menu.current;
    change(open ? { filter, loading: true, activeIndex: 0 } : { filter });
    if (open) searchAfter(0);
  };

  const selectAtItem: AtMenu["selectAtItem"] = (item, text, setText, input) => {
    if (!item) return;
    attach(item);
    if (setText) {
      const rest = withoutAtQuery(text, menu.current);
      setText(rest.text);
      // The field has its new text only after the next render.
      setTimeout(() => {
        input?.focus();
        input?.setSelectionRange(rest.caret, rest.caret);
      });
    }
    closeAtMenu();
  };

  return {
    atMenu: { ...shown, setFilter },
    atFilter: shown.filter,
    setAtFilter: setFilter,
    handleTextChangeForAt: (text, caret) => {
      const trigger = findAtQueryAtCaret(text, caret);
      if (!trigger) {
        closeAtMenu();
        return;
      }
      change({ ...trigger, open: true, loading: true, activeIndex: 0 });
      searchAfter(trigger.query ? 140 : 50);
    },
    handleKeyDownForAt: (event, text, setText, input) => {
      const { open, items, activeIndex } = menu.current;
      if (!open || isComposing(event)) return false;
      if (event.key === "Escape") {
        event.preventDefault();
        event.stopPropagation();
        closeAtMenu();
        return true;
      }
      if (!items.length) return false;
      if (event.key === "ArrowDown" || event.key === "ArrowUp") {
        event.preventDefault();
        const step = event.key === "ArrowDown" ? 1 : items.length - 1;
        change({ activeIndex: (activeIndex + step) % items.length });
        return true;
      }
      // Shift and Tab lead back to the list's filters.
      if (event.key !== "Enter" && (event.key !== "Tab" || event.shiftKey)) return false;
      event.preventDefault();
      event.stopPropagation();
      selectAtItem(items[activeIndex] ?? items[0], text, setText, input);
      return true;
    },
    selectAtItem,
    closeAtMenu,
  };
}
