import type { ComponentProps } from "react";
import { TextField } from "./Field";

/** Where the caret stands once the thousands are grouped: behind as many digits as before. */
function behindDigits(text: string, digits: number): number {
  let seen = 0;
  for (let place = 0; place < text.length; place += 1) {
    if (seen === digits) return place;
    if (/\d/.test(text[place] ?? "")) seen += 1;
  }
  return text.length;
}

/** More digits than a number holds would come back as other ones. */
const MOST_DIGITS = 15;

/** The digits of what is typed or put in. */
export const digitsIn = (text: string): string => text.replace(/\D/g, "").slice(0, MOST_DIGITS);

/** Grouped as the member's device does it, in the digits that can be typed on. */
const ofDevice = new Intl.NumberFormat(undefined, { maximumFractionDigits: 0, numberingSystem: "latn" });
const shownFigure = (digits: string) => (digits ? ofDevice.format(Number(digits)) : "");

interface FigureFieldProps extends Omit<ComponentProps<typeof TextField>, "value" | "onChange" | "type"> {
  /** A whole amount; 0 and what holds no digit show nothing. */
  value: string | number | null | undefined;
  /** Gets the digits alone, "" when nothing is left. */
  onFigure: (digits: string) => void;
}

/** A whole amount whose thousands are set apart while it is typed. */
export function FigureField({ value, onFigure, ...field }: FigureFieldProps) {
  return (
    <TextField
      inputMode="numeric"
      autoComplete="off"
      {...field}
      value={shownFigure(digitsIn(String(value || "")).replace(/^0+/, ""))}
      onChange={({ target }) => {
        const typed = digitsIn(target.value);
        const before = digitsIn(target.value.slice(0, target.selectionStart ?? undefined)).length;
        onFigure(typed);
        // React has written the grouped figure by then, and put the caret at its end.
        queueMicrotask(() => {
          if (document.activeElement !== target) return;
          const place = behindDigits(target.value, before);
          target.setSelectionRange(place, place);
        });
      }}
    />
  );
}
