import { Activity, memo, useCallback, useEffect, useMemo, useState } from "react";
import { holdPage } from "../../../shell/leaveReasons";
import { HeldWords } from "../../../ui/dialogs/heldWords";
import { LazyPart } from "../../../ui/lazy/LazyPart";
import { type CustomPanelInputs, connectedKey, type PanelCustomViews } from "../panelCommand";
import type { PanelSnapshot } from "../splitViewState";
import styles from "./CustomPanel.module.css";

interface ConnectedViewProps {
  place: string;
  inputs: CustomPanelInputs;
  views: PanelCustomViews;
  onWords: (place: string, holds: boolean) => void;
}

/** Hundreds of listings may lie in it, which neither a turn in the conversation nor the panel's own frame concerns. */
const ConnectedView = memo(function ConnectedView({ place, inputs, views, onWords }: ConnectedViewProps) {
  const tell = useCallback((holds: boolean) => onWords(place, holds), [place, onWords]);
  return (
    <HeldWords value={tell}>
      <div className={styles.body}>
        <LazyPart>{views[place]?.(inputs)}</LazyPart>
      </div>
    </HeldWords>
  );
});

interface CustomPanelProps {
  /** A closed panel's view rests, but keeps what it shows. */
  open: boolean;
  /** What the view on screen gets; null while the panel shows something else. */
  inputs: CustomPanelInputs | null;
  past: readonly PanelSnapshot[];
  views: PanelCustomViews;
}

/**
 * The host's views. One that holds typed words, or that BACK leads to, stays behind the others until the member is back,
 * as they left it.
 */
export function CustomPanel({ open, inputs, past, views }: CustomPanelProps) {
  const shown = inputs ? connectedKey(views, inputs.key) : "";
  const [waiting, setWaiting] = useState<ReadonlyMap<string, CustomPanelInputs>>(new Map());
  const [writing, setWriting] = useState<ReadonlySet<string>>(new Set());

  const onWords = useCallback((place: string, holds: boolean) => {
    setWriting((before) => {
      if (before.has(place) === holds) return before;
      const next = new Set(before);
      if (holds) next.add(place);
      else next.delete(place);
      return next;
    });
  }, []);

  const isWriting = writing.size > 0;
  useEffect(() => (isWriting ? holdPage("words in a panel") : undefined), [isWriting]);

  // What a view got last is what it keeps while it waits.
  if (inputs && shown && waiting.get(shown) !== inputs) setWaiting(new Map(waiting).set(shown, inputs));
  const kept = useMemo(() => {
    const steps = past.flatMap(({ mode, customKey }) => (mode === "custom" && customKey ? [customKey.key] : []));
    const wanted = new Set([shown, ...writing, ...steps.map((key) => connectedKey(views, key))]);
    return [...waiting].filter(([place]) => wanted.has(place));
  }, [waiting, writing, shown, past, views]);

  return kept.map(([place, given]) => (
    <Activity key={place} mode={open && place === shown ? "visible" : "hidden"}>
      <ConnectedView place={place} inputs={given} views={views} onWords={onWords} />
    </Activity>
  ));
}
