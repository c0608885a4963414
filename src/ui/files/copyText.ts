/** Writes a value as text to the clipboard; fails when the browser refuses. */
export async function copyText(value: unknown): Promise<void> {
  await navigator.clipboard.writeText(String(value ?? ""));
}
