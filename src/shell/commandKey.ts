const IS_LATIN = /^[\p{ASCII}\p{Script=Latin}]+$/u;

export type KeyPress = Pick<KeyboardEvent, "key" | "code" | "ctrlKey" | "metaKey" | "altKey">;

/**
 * The letter or sign that is pressed together with Ctrl or ⌘, in lower case. A keyboard without Latin letters has its
 * keys in the usual places. With Alt a press writes: Windows tells AltGr as Ctrl and Alt.
 */
export function commandKey({ key, code, ctrlKey, metaKey, altKey }: KeyPress): string | undefined {
  if (altKey || !(ctrlKey || metaKey)) return undefined;
  return (IS_LATIN.test(key) ? key : code.replace(/^(Key|Digit)/, "")).toLowerCase();
}
