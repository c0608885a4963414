const MOBILE_WIDTH = 768;

const OTHER_IOS_BROWSERS = /CriOS|FxiOS|EdgiOS|OPiOS|OPT\/|FBAN|FBAV|Instagram|Twitter|Line\//i;

function userAgentMatches(pattern: RegExp): boolean {
  return pattern.test(globalThis.window?.navigator.userAgent ?? "");
}

/** Tablets may pose as a Mac; no real Mac has a touch screen. */
function isTouchMac(): boolean {
  return userAgentMatches(/Macintosh|Mac OS X/i) && window.navigator.maxTouchPoints > 1;
}

/** A phone or tablet, or any window as narrow as one: resizing changes the answer. */
export function checkIsMobile(): boolean {
  if (!globalThis.window) return false;
  return userAgentMatches(/Android|iPhone|iPad|iPod|Mobile|Silk/i) || isTouchMac() || window.innerWidth < MOBILE_WIDTH;
}

export function checkIsDesktop(): boolean {
  return globalThis.window !== undefined && !checkIsMobile();
}

export function checkIsIOS(): boolean {
  // Old Windows phones name an iPhone too, and give themselves away by this object.
  return (userAgentMatches(/iPhone|iPad|iPod/i) || isTouchMac()) && !("MSStream" in window);
}

/** The one browser on iOS that can put a site on the home screen by its share menu. */
export function checkIsIOSSafari(): boolean {
  return checkIsIOS() && !userAgentMatches(OTHER_IOS_BROWSERS);
}

export function checkIsAndroid(): boolean {
  return userAgentMatches(/Android/i);
}

export function checkIsWindows(): boolean {
  return userAgentMatches(/Win/i);
}
