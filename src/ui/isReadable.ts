import type { FormEvent } from "react";

/**
 * Whether the browser can read every field of a form; it points the member to one that it can't. To the page a half-typed
 * date or figure is an empty one, and would silently become another.
 */
function isReadable(form: HTMLFormElement): boolean {
  const unreadable = Array.from(form.querySelectorAll("input")).find(({ validity }) => validity.badInput);
  unreadable?.reportValidity();
  return !unreadable;
}

/** The `onSubmit` of a form that checks its entry itself (`noValidate`): nothing is sent that the browser can't read. */
export const whenReadable = (send: () => void) => (event: FormEvent<HTMLFormElement>) => {
  event.preventDefault();
  if (isReadable(event.currentTarget)) send();
};
