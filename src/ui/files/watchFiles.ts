import { vi } from "vitest";

/** For tests: stands in for new windows and downloads, and records the files that the page hands to them. */
export function watchFiles({ blockWindows = false } = {}) {
  const opened: string[] = [];
  const saved: { address: string; name: string }[] = [];
  vi.spyOn(window, "open").mockImplementation((address) => {
    if (blockWindows) return null;
    opened.push(String(address));
    return window;
  });
  vi.spyOn(HTMLAnchorElement.prototype, "click").mockImplementation(function (this: HTMLAnchorElement) {
    saved.push({ address: this.href, name: this.download });
  });
  return { opened, saved };
}
