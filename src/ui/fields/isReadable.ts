import type { FormEvent } from "react";

/**
 * Whether every field of a form can be read and keeps to its limits; the member is led to one that doesn't. To the page a
 * half-typed date or figure is an empty one, and would silently become another.
 */
export function isReadable(form: HTMLElement): boolean {
  const unreadable = Array.from(form.querySelectorAll("input")).find(
    ({ validity }) => validity.badInput || validity.customError || validity.rangeUnderflow || validity.rangeOverflow,
  );
  if (unreadable?.validity.customError) {
    // It tells its fault itself, where the browser's bubble would lie.
    unreadable.checkValidity();
    unreadable.focus();
  } else unreadable?.reportValidity();
  return !unreadable;
}

/** The `onSubmit` of a form that checks its entry itself (`noValidate`): nothing is sent that the browser can't read. */
export const whenReadable = (send: () => void) => (event: FormEvent<HTMLElement>) => {
  event.preventDefault();
  if (isReadable(event.currentTarget)) send();
};
