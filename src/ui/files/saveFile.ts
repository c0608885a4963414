import { checkIsIOS } from "../../shell/deviceTests";
import { isStartedFromHomeScreen } from "../../shell/displayMode";

/** An address for bytes of this page. It works for a minute, in which a new window or a download reads them. */
export function temporaryAddress(content: Blob): string {
  const address = URL.createObjectURL(content);
  setTimeout(() => URL.revokeObjectURL(address), 60_000);
  return address;
}

/** Saves a file under its name: as a download or, in an app on an iPhone's home screen, from the sheet for sharing. */
export async function saveFile(content: Blob, fileName: string): Promise<void> {
  // An app in a Mac's Dock has downloads, and no sheet that saves.
  if (isStartedFromHomeScreen() && checkIsIOS()) {
    try {
      await navigator.share({ files: [new File([content], fileName, { type: content.type })] });
      return;
    } catch (failure) {
      // The member has closed the sheet, or it is still open.
      if (failure instanceof DOMException && ["AbortError", "InvalidStateError"].includes(failure.name)) return;
    }
  }
  const link = document.createElement("a");
  link.href = temporaryAddress(content);
  link.download = fileName;
  document.body.append(link);
  link.click();
  link.remove();
}
