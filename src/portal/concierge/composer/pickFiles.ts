import { FILING_ACCEPT } from "../../../vault/filing/fileKinds";
import { attachFiles, attachFolderFiles, type FolderVisibility } from "../../../workspace/composer/draftFiles";
import { CONCIERGE_DRAFT } from "./conciergeDraft";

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
export const pickFiles = () => choose((files) => attachFiles(CONCIERGE_DRAFT, files), { accept: FILING_ACCEPT });

/** The same for a folder, which goes into the vault at once; `onPicked` hears of one that isn't empty. */
export function pickFolder(onPicked: () => void, seenBy: FolderVisibility): void {
  const take = (files: File[]) => {
    if (files.length === 0) return;
    onPicked();
    attachFolderFiles(CONCIERGE_DRAFT, files, seenBy);
  };
  choose(take, { webkitdirectory: "" });
}
