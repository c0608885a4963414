/**
 * Whether the browser can read every field of a form; it points the member to one that it can't. To the page a half-typed
 * date or figure is an empty one, and would silently become another.
 */
export function isReadable(form: HTMLFormElement): boolean {
  const unreadable = Array.from(form.querySelectorAll("input")).find(({ validity }) => validity.badInput);
  unreadable?.reportValidity();
  return !unreadable;
}
