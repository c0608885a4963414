/** A function of its own, for tests to replace: a browser's own `reload` can't be. */
export function reloadPage(): void {
  window.location.reload();
}
