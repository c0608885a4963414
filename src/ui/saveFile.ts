/** An address for bytes of this page. It works for a minute, in which a new window or a download reads them. */
export function temporaryAddress(content: Blob): string {
  const address = URL.createObjectURL(content);
  setTimeout(() => URL.revokeObjectURL(address), 60_000);
  return address;
}

/** Saves bytes under a file name, as a download of the browser. */
export function saveFile(content: Blob, fileName: string): void {
  const link = document.createElement("a");
  link.href = temporaryAddress(content);
  link.download = fileName;
  link.click();
}
