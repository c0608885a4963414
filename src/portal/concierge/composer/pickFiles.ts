import { FILING_ACCEPT } from "../../../vault/filing/fileKinds";
import { attachFiles, attachFolderFiles } from "./draftFiles";

/** Some browsers forget a chooser that nobody holds, and with it what the member picks. */
let open: HTMLInputElement | null = null;

function choose(onChosen: (files: File[]) => void, attributes: Record<string, string>): void {
  const chooser = document.createElement("input");
  for (const [name, value] of Object.entries({ type: "file", multiple: "", ...attributes })) {
    chooser.setAttribute(name, value);
  }
  chooser.onchange = () => onChosen(Array.from(chooser.files ?? []));
  open = chooser;
  open.click();
}

/** Lets the member pick files for the message that they are writing. */
export const pickFiles = () => choose(attachFiles, { accept: FILING_ACCEPT });

export const pickFolder = () => choose(attachFolderFiles, { webkitdirectory: "" });
