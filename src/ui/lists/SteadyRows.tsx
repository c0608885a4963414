import { Children, type ComponentProps, isValidElement, type MouseEvent, useLayoutEffect, useRef } from "react";

/** Whoever aims at a button can't hold back any more when another one takes its place so shortly before, in milliseconds. */
const UNNOTICED = 400;

interface SteadyRowsProps extends ComponentProps<"ul"> {
  as?: "ul" | "div";
}

/**
 * A list that news of the House changes while the member reads it, with answers in its rows that count at once. A press
 * that was meant for a row which has just moved away answers no other one. Keys go with their row. A list that the member
 * changes, as by a tab, has a `key`.
 */
export function SteadyRows({ as: List = "ul", children, ...list }: SteadyRowsProps) {
  const rows = Children.toArray(children)
    .map((row) => (isValidElement(row) ? row.key : ""))
    .join();
  const last = useRef({ rows, movedAt: Number.NEGATIVE_INFINITY });
  useLayoutEffect(() => {
    // What comes below moves nothing.
    const isMoved = !rows.startsWith(last.current.rows);
    last.current = { rows, movedAt: isMoved ? performance.now() : last.current.movedAt };
  }, [rows]);
  const holdBack = (press: MouseEvent) => {
    if (press.detail === 0 || press.timeStamp - last.current.movedAt > UNNOTICED) return;
    press.preventDefault();
    press.stopPropagation();
  };
  return (
    <List {...(list as object)} onClickCapture={holdBack}>
      {children}
    </List>
  );
}
