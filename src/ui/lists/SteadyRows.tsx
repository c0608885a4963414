import { Children, type ComponentProps, isValidElement, type MouseEvent, useLayoutEffect, useRef } from "react";

/**
 * Whoever aims at a button can't hold back any more when another one takes its place so shortly before, in milliseconds. Who
 * clears a list at a brisk pace takes longer from row to row.
 */
export const UNNOTICED = 250;

/** Hears when the member can see what the page has just been given: on a slow device that takes a while. */
export const whenDrawn = (drawn: (at: number) => void) =>
  void requestAnimationFrame(() => setTimeout(() => drawn(performance.now())));

interface SteadyRowsProps extends ComponentProps<"ul"> {
  as?: "ul" | "div";
  /** What the answers in its rows agree to, where that changes while a row stays. */
  offers?: string;
}

/**
 * A list whose rows have buttons that count at once, and which news of the House or the member's own press move: what was
 * meant for a row that has just gone, or made way, isn't done to its neighbour. Keys go with their row. A list that a tab
 * changes has a `key`.
 */
export function SteadyRows({ as: List = "ul", offers = "", children, ...list }: SteadyRowsProps) {
  // Each key with its end: "12" doesn't begin with "1".
  const keys = Children.toArray(children).map((row) => `${isValidElement(row) ? row.key : ""},`);
  const rows = [offers, ...keys].join("");
  const last = useRef(rows);
  const movedAt = useRef(Number.NEGATIVE_INFINITY);
  useLayoutEffect(() => {
    // What comes below moves nothing.
    const isMoved = !rows.startsWith(last.current);
    last.current = rows;
    if (!isMoved) return;
    movedAt.current = Number.POSITIVE_INFINITY;
    whenDrawn((at) => {
      movedAt.current = at;
    });
  }, [rows]);
  const holdBack = (press: MouseEvent) => {
    if (press.detail === 0 || press.timeStamp - movedAt.current > UNNOTICED) return;
    press.preventDefault();
    press.stopPropagation();
  };
  return (
    <List {...(list as object)} onClickCapture={holdBack}>
      {children}
    </List>
  );
}
