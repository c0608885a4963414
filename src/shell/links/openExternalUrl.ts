import { getDesktopCommands } from "../desktopShell";
import { isFramedPage } from "../displayMode";
import { safeExternalUrl } from "./externalAddress";

/** The type of the frame message that asks the parent page to open an outside address, its `url`. */
export const ZORV_OPEN_EXTERNAL_URL = "ZORV_OPEN_EXTERNAL_URL";

declare global {
  interface Event {
    /** Set once a click has been acted on, however many handlers still see it. */
    __zorvExternalHandled?: boolean;
  }
}

/** A click as the browser or a view gives it; a view's click wraps the browser's own. */
export interface LinkClick {
  target: EventTarget | null;
  currentTarget: EventTarget | null;
  nativeEvent?: Event;
  __zorvExternalHandled?: boolean;
  preventDefault(): void;
  stopPropagation(): void;
}

interface OpeningOptions {
  stopPropagation?: boolean;
  allowHttp?: boolean;
}

/** The nearest link with an address around whatever was clicked. */
export function findLink(target: EventTarget | null): Element | null {
  return target instanceof Element ? target.closest("a[href]") : null;
}

export function isWebAddress(address: string): boolean {
  return /^https?:\/\//i.test(address);
}

/** Asks the desktop shell to open an accepted address in the member's browser, and answers whether it did. */
async function openInDesktopShell(url: string): Promise<boolean> {
  const commands = getDesktopCommands();
  if (!commands) return false;
  try {
    return (await commands.invoke("open_external_url", { url })) !== false;
  } catch {
    return false;
  }
}

function openNewWindow(url: string): void {
  try {
    window.open(url, "_blank", "noopener,noreferrer");
  } catch {
    // The browser refused; there is no other way left to open it.
  }
}

function askParentToOpen(url: string): boolean {
  try {
    window.parent.postMessage({ type: ZORV_OPEN_EXTERNAL_URL, url }, "*");
    return true;
  } catch {
    return false;
  }
}

/** Opens an accepted address in a new window; a frame may not be allowed to, so its parent is told as well. */
export function fallbackOpenExternalUrl(url: string): void {
  openNewWindow(url);
  if (isFramedPage()) askParentToOpen(url);
}

/** Whether the browser itself opens the clicked link in a new window. */
function browserFollows(click: LinkClick): boolean {
  const { currentTarget } = click;
  const link = currentTarget instanceof Element && currentTarget.matches("a") ? currentTarget : findLink(click.target);
  return link?.getAttribute("target") === "_blank" && isWebAddress(link.getAttribute("href") ?? "");
}

/**
 * Opens an outside address in the way that works where the page runs. Answers false when the address is refused: the
 * click's default action must then be prevented, or the browser follows the link all the same.
 */
export function openExternalUrl(
  address: unknown,
  click?: LinkClick,
  { stopPropagation = true, allowHttp = true }: OpeningOptions = {},
): boolean {
  if (stopPropagation) click?.stopPropagation();
  if (click?.__zorvExternalHandled || click?.nativeEvent?.__zorvExternalHandled) return true;
  const url = safeExternalUrl(address, { allowHttp });
  if (url === null || typeof window === "undefined") return false;
  if (click) click.__zorvExternalHandled = true;
  if (click?.nativeEvent) click.nativeEvent.__zorvExternalHandled = true;

  if (getDesktopCommands()) {
    click?.preventDefault();
    openInDesktopShell(url).then((opened) => {
      if (!opened) fallbackOpenExternalUrl(url);
    });
    return true;
  }
  if (isFramedPage()) {
    click?.preventDefault();
    if (!askParentToOpen(url)) fallbackOpenExternalUrl(url);
    return true;
  }
  if (click && browserFollows(click)) return true;
  click?.preventDefault();
  openNewWindow(url);
  return true;
}
