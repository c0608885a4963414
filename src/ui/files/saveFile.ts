/** An address for bytes of this page. It works for a minute, in which a new window or a download reads them. */
export function temporaryAddress(content: Blob): string {
  const address = URL.createObjectURL(content);
  setTimeout(() => URL.revokeObjectURL(address), 60_000);
  return address;
}

/** Saves what an address of this page holds under a file name, as a download of the browser. */
export function downloadDataUrl(address: string, fileName: string): void {
  const link = document.createElement("a");
  link.href = address;
  link.download = fileName;
  document.body.append(link);
  link.click();
  link.remove();
}

export const saveFile = (content: Blob, fileName: string) => downloadDataUrl(temporaryAddress(content), fileName);
