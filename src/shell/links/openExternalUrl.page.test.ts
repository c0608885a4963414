import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { installDesktopExternalLinkBridge } from "./desktopLinkBridge";
import { openExternalUrl } from "./openExternalUrl";

const url = "https://news.example/today";
const open = vi.fn();
const postMessage = vi.fn();
const invoke = vi.fn();

beforeEach(() => {
  vi.stubGlobal("open", open);
  vi.stubGlobal("parent", window);
});

afterEach(() => {
  document.body.replaceChildren();
  vi.unstubAllGlobals();
  for (const spy of [open, postMessage, invoke]) spy.mockReset();
});

const enterFrame = () => vi.stubGlobal("parent", { postMessage });
const enterShell = () => vi.stubGlobal("__ZORV_DESKTOP__", { invoke });

/** Clicks a link with the given attributes and tells whether the browser would follow it. */
function click(attributes: string, onClick?: (event: MouseEvent) => void, mouse?: MouseEventInit): boolean {
  document.body.innerHTML = `<a ${attributes}><b>News</b></a>`;
  let follows = true;
  const settle = (event: Event) => {
    follows = !event.defaultPrevented;
    event.preventDefault();
  };
  const link = document.querySelector("a");
  if (onClick) link?.addEventListener("click", onClick);
  window.addEventListener("click", settle, { once: true });
  document.querySelector("b")?.dispatchEvent(new MouseEvent("click", { bubbles: true, cancelable: true, ...mouse }));
  window.removeEventListener("click", settle);
  return follows;
}

const handle = (event: MouseEvent) => {
  openExternalUrl(url, event, { stopPropagation: false });
};

test("in a browser tab a link to a new window is left to the browser, any other opens one", () => {
  expect(click(`href="${url}" target="_blank"`, handle)).toBe(true);
  expect(open).not.toHaveBeenCalled();
  expect(click(`href="${url}"`, handle)).toBe(false);
  expect(open).toHaveBeenCalledExactlyOnceWith(url, "_blank", "noopener,noreferrer");
});

test("a framed page asks its parent, once for one click", () => {
  enterFrame();
  const twice = (event: MouseEvent) => {
    handle(event);
    expect(openExternalUrl("https://other.example", event, { stopPropagation: false })).toBe(true);
  };
  expect(click(`href="${url}" target="_blank"`, twice)).toBe(false);
  expect(postMessage).toHaveBeenCalledExactlyOnceWith({ type: "ZORV_OPEN_EXTERNAL_URL", url }, "*");
  expect(open).not.toHaveBeenCalled();
});

test("a refused address is reported and leaves the click alone", () => {
  enterFrame();
  enterShell();
  const event = new MouseEvent("click", { cancelable: true });
  expect(openExternalUrl("http://localhost:8000/", event)).toBe(false);
  expect(event.defaultPrevented).toBe(false);
  expect([postMessage, invoke, open].flatMap((spy) => spy.mock.calls)).toEqual([]);
});

test.each([
  ["opens it", async () => true, 0],
  ["answers nothing", async () => undefined, 0],
  ["answers no", async () => false, 1],
  ["fails", async () => Promise.reject(new Error("no browser")), 1],
])("when the desktop shell %s, %j new windows open", async (_how, answer, windows) => {
  enterShell();
  invoke.mockImplementation(answer);
  expect(openExternalUrl(url)).toBe(true);
  expect(invoke).toHaveBeenCalledExactlyOnceWith("open_external_url", { url });
  await vi.waitFor(() => expect(open).toHaveBeenCalledTimes(windows));
});

test.each([
  ["a link to a new window in a frame", enterFrame, `href="${url}" target="_blank"`, {}, 1],
  ["a link that stays in a frame", enterFrame, `href="${url}"`, {}, 0],
  ["a download in a frame", enterFrame, `href="${url}" target="_blank" download`, {}, 0],
  ["a middle click in a frame", enterFrame, `href="${url}" target="_blank"`, { button: 1 }, 0],
  ["a page of ours in a frame", enterFrame, `href="/terms" target="_blank"`, {}, 0],
  ["any outside link in the desktop shell", enterShell, `href="${url}"`, {}, 1],
  ["a link to a new window in a browser tab", () => {}, `href="${url}" target="_blank"`, {}, 0],
])("the bridge and %s", (_link, enter, attributes, mouse, taken) => {
  const remove = installDesktopExternalLinkBridge();
  expect(installDesktopExternalLinkBridge()).toBe(remove);
  enter();
  expect(click(attributes, undefined, mouse)).toBe(taken === 0);
  expect(postMessage.mock.calls.length + invoke.mock.calls.length).toBe(taken);

  remove();
  expect(click(attributes, undefined, mouse)).toBe(true);
});
