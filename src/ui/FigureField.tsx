import type { ComponentProps } from "react";
import { TextField } from "./Field";
import { groupedFigure } from "./moneyText";

/** Where the caret stands once the thousands are grouped: behind as many digits as before. */
function behindDigits(text: string, digits: number): number {
  let seen = 0;
  for (let place = 0; place < text.length; place += 1) {
    if (seen === digits) return place;
    if (/\d/.test(text[place] ?? "")) seen += 1;
  }
  return text.length;
}

const digitsOf = (text: string) => text.replace(/\D/g, "");
const shownFigure = (digits: string) => (digits ? groupedFigure(Number(digits)) : "");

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
      value={shownFigure(digitsOf(String(value || "")).replace(/^0+/, ""))}
      onChange={({ target }) => {
        const typed = digitsOf(target.value);
        const before = digitsOf(target.value.slice(0, target.selectionStart ?? undefined)).length;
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
