import { type ChangeEvent, type ComponentProps, useId, useState } from "react";
import { deviceSigns, exactAmountText, typedFigure } from "../formats/moneyText";
import { writtenFigure } from "../formats/writtenAmounts";
import { TextField } from "./Field";
import styles from "./FigureField.module.css";

/** Where the caret stands once the thousands are grouped: behind as many digits as before. */
function behindDigits(text: string, digits: number): number {
  let seen = 0;
  for (let place = 0; place < text.length; place += 1) {
    if (seen === digits) return place;
    if (/\d/.test(text[place] ?? "")) seen += 1;
  }
  return text.length;
}

/** The digits of a count. More than these would come back as other ones. */
export const digitsIn = (text: string): string => text.replace(/\D/g, "").slice(0, 15);

const { group, decimal } = deviceSigns();
const withoutGroups = (text: string) => text.replaceAll(group, "");

/** Sets apart the thousands of a figure that has no such signs yet; any other text stays as it is typed. */
function grouped(text: string): string {
  const [, whole = "", rest = ""] = /^(\d{1,15})([.,]\d*)?$/.exec(text) ?? [];
  return whole && (!rest || rest.startsWith(decimal)) ? typedFigure(Number(whole)) + rest : text;
}

/**
 * What a change leaves in the field. The signs that the field has set count for nothing once a key takes a digit away or
 * adds one, for "3,20" is what is left of "3,200"; a sign that the member types is theirs.
 */
function afterChange(shown: string, { target, nativeEvent }: ChangeEvent<HTMLInputElement>): string {
  const { inputType = "", data } = nativeEvent as Partial<InputEvent>;
  const isDigitKey = inputType.startsWith("delete") || /^\p{Nd}+$/u.test(data ?? "");
  const isGrouped = grouped(withoutGroups(shown)) === shown;
  return grouped(isDigitKey && isGrouped ? withoutGroups(target.value) : target.value);
}

/** Selects a figure that gets the focus. Safari would put the caret in as the press that gives it ends. */
function selectWhole(input: HTMLInputElement): void {
  input.select();
  input.addEventListener("mouseup", (event) => event.preventDefault(), { once: true });
}

/** The digits that a key or a paste brings; undefined for any other change. */
function broughtBy({ nativeEvent }: ChangeEvent<HTMLInputElement>): string | undefined {
  const { inputType = "", data } = nativeEvent as Partial<InputEvent>;
  return inputType.startsWith("insert") && /\d/.test(data ?? "") ? (data ?? undefined) : undefined;
}

const UNITS = {
  AED: {
    text: exactAmountText,
    fault: `Enter an amount such as ${typedFigure(3_200_000)} or ${typedFigure(3.2)} million.`,
  },
  sqft: { text: (size: number) => `${typedFigure(size)} sqft`, fault: `Enter a size such as ${typedFigure(1250)}.` },
};

interface FigureFieldProps extends Omit<ComponentProps<typeof TextField>, "value" | "onChange" | "type"> {
  /** The figure, also as text: "3200000.5". 0 and "" show nothing. */
  value: string | number | null | undefined;
  /** Gets it as such a text, "" for none and for what can't be read. */
  onChange: (event: { target: { value: string } }) => void;
  /** Fils count; else the figure is a whole one. */
  fils?: boolean;
  /** What a home costs, which is never a few dirhams. */
  price?: boolean;
  /** The form proposes the figure: what is typed takes its place. */
  proposed?: boolean;
  unit?: keyof typeof UNITS;
  /** Of an amount. */
  currency?: string;
}

/**
 * An amount or a size whose thousands are set apart while it is typed. It takes "3.2 million", too; what it has
 * understood stands below, and what it can't read, `isReadable` keeps from being sent.
 */
export function FigureField({
  value,
  onChange,
  fils = false,
  price = false,
  proposed = false,
  unit = "AED",
  currency,
  ...field
}: FigureFieldProps) {
  const noteId = useId();
  const [typed, setTyped] = useState("");
  const [isLeft, setIsLeft] = useState(false);
  const decimals = fils ? 2 : 0;
  const figureIn = (text: string) => {
    const figure = writtenFigure(text, decimals, decimal);
    if (unit !== "AED" || !(Number(figure) < 1000)) return figure;
    // "11" and "10.6" lack their "million", and would be sent as other amounts.
    const exact = writtenFigure(text, 2, decimal);
    const isUnitMissing = price ? exact !== 0 : !fils && !Number.isInteger(exact);
    return isUnitMissing ? undefined : figure;
  };

  const given = writtenFigure(String(value ?? ""), decimals);
  // What is typed stays as it is, until the figure changes elsewhere.
  const shown = figureIn(typed) === given ? typed : given ? typedFigure(given) : "";
  const figure = figureIn(shown);
  const fault = shown.trim() && figure === undefined ? UNITS[unit].fault : "";
  const isPlain = figure === undefined || (Number.isInteger(figure) && shown === typedFigure(figure));

  return (
    <div ref={(place) => place?.querySelector("input")?.setCustomValidity(fault)} className={styles.place}>
      <TextField
        inputMode="decimal"
        autoComplete="off"
        aria-describedby={noteId}
        {...field}
        value={shown}
        onFocus={(event) => {
          if (proposed) selectWhole(event.target);
          field.onFocus?.(event);
        }}
        onBlur={() => {
          // The note below the field would push what is being pressed away from under the press.
          if (!document.querySelector(":active")) setIsLeft(true);
          else addEventListener("mouseup", () => setTimeout(() => setIsLeft(true)), { once: true });
        }}
        onInvalid={() => setIsLeft(true)}
        onChange={(event) => {
          const { target } = event;
          const before = digitsIn(target.value.slice(0, target.selectionStart ?? undefined)).length;
          // Wherever a press has put the caret, nothing joins a price that the form proposes.
          const brought = proposed ? broughtBy(event) : undefined;
          const text = brought === undefined ? afterChange(shown, event) : grouped(brought.trim());
          setTyped(text);
          setIsLeft(false);
          onChange({ target: { value: String(figureIn(text) ?? "") } });
          if (text === target.value) return;
          // React has written the grouped figure by then, and put the caret at its end.
          queueMicrotask(() => {
            if (document.activeElement !== target) return;
            const place = behindDigits(target.value, before);
            target.setSelectionRange(place, place);
          });
        }}
      />
      <p id={noteId} className={styles.note} data-fault={Boolean(fault)} aria-live="polite">
        {fault ? isLeft && fault : !isPlain && UNITS[unit].text(figure, currency)}
      </p>
    </div>
  );
}
