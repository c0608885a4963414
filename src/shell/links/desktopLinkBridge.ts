import { isDesktopShell } from "../desktopShell";
import { isFramedPage } from "../displayMode";
import { safeExternalUrl } from "./externalAddress";
import { findLink, isWebAddress, openExternalUrl } from "./openExternalUrl";

declare global {
  interface Document {
    __zorvExternalLinkBridgeCleanup?: () => void;
  }
}

/** Links that would open a window of their own, which neither a frame nor the desktop shell lets them do. */
function openPlainLink(click: MouseEvent): void {
  if (click.__zorvExternalHandled || click.button !== 0) return;
  const link = findLink(click.target);
  const address = link?.getAttribute("href");
  if (!link || !address || link.hasAttribute("download")) return;
  const inShell = isDesktopShell();
  if (!inShell && !isFramedPage()) return;
  if (link.getAttribute("target") !== "_blank" && !(inShell && isWebAddress(address))) return;
  const url = safeExternalUrl(address);
  if (url !== null) openExternalUrl(url, click, { stopPropagation: false });
}

/** Routes plain outside links through `openExternalUrl` in the desktop shell and in a frame. Returns its remover. */
export function installDesktopExternalLinkBridge(page: Document | undefined = globalThis.document): () => void {
  if (!page) return () => {};
  if (page.__zorvExternalLinkBridgeCleanup) return page.__zorvExternalLinkBridgeCleanup;
  page.addEventListener("click", openPlainLink, { capture: true });
  const remove = () => {
    page.removeEventListener("click", openPlainLink, { capture: true });
    delete page.__zorvExternalLinkBridgeCleanup;
  };
  page.__zorvExternalLinkBridgeCleanup = remove;
  return remove;
}
