import { clampInset, type SafeInsets } from "./parentSafeArea";

const PROBE_MARK = "data-zq-viewport-probe";

/** Input elements that take no typed text, and so raise no keyboard. */
const UNTYPED_INPUTS = ["button", "checkbox", "color", "file", "hidden", "image", "radio", "range", "reset", "submit"];

/**
 * The element that is laid out over the whole viewport with the device's insets as its padding: styles know them,
 * scripts can only read them off an element.
 */
export function ensureViewportProbe(): HTMLElement | undefined {
  const parent = globalThis.document?.documentElement ?? globalThis.document?.body;
  if (!parent) return undefined;
  const known = document.querySelector<HTMLElement>(`[${PROBE_MARK}="1"]`);
  if (known) return known;
  const probe = document.createElement("div");
  probe.setAttribute(PROBE_MARK, "1");
  probe.setAttribute("aria-hidden", "true");
  probe.style.cssText = `
    position: fixed; inset: 0; z-index: -1; box-sizing: border-box; overflow: hidden;
    visibility: hidden; pointer-events: none;
    padding: env(safe-area-inset-top, 0px) env(safe-area-inset-right, 0px)
      env(safe-area-inset-bottom, 0px) env(safe-area-inset-left, 0px);
  `;
  parent.append(probe);
  return probe;
}

/** The layout height and the device's insets, as the page is laid out now. */
export function measureLayout(): { height: number; insets: SafeInsets } {
  const probe = ensureViewportProbe();
  const padding = probe && getComputedStyle(probe);
  const inset = (side: string | undefined) => clampInset(Number.parseFloat(side ?? ""));
  return {
    height: Math.round(probe?.getBoundingClientRect().height ?? 0) || Math.round(window.innerHeight),
    insets: {
      top: inset(padding?.paddingTop),
      right: inset(padding?.paddingRight),
      bottom: inset(padding?.paddingBottom),
      left: inset(padding?.paddingLeft),
    },
  };
}

/** Whether the focused element takes typed text, and so may have raised a keyboard. */
export function isEditableElementFocused(): boolean {
  const focused = document.activeElement;
  if (focused instanceof HTMLInputElement) return !UNTYPED_INPUTS.includes(focused.type);
  if (focused instanceof HTMLTextAreaElement || focused instanceof HTMLSelectElement) return true;
  return (
    focused instanceof HTMLElement &&
    focused !== document.body &&
    focused !== document.documentElement &&
    focused.isContentEditable
  );
}
