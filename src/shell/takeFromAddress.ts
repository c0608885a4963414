/** Reads a word of the page's address and takes it out, so that a reload doesn't follow the link again. */
export function takeFromAddress(name: string): string {
  const address = new URL(window.location.href);
  const value = address.searchParams.get(name)?.trim() ?? "";
  if (!address.searchParams.has(name)) return "";
  address.searchParams.delete(name);
  window.history.replaceState(window.history.state, "", address);
  return value;
}
