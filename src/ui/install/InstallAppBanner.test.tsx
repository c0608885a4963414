import { beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { askToInstall, type InstallPrompt } from "../../shell/installPrompt";
import { installViewportCalibration } from "../../shell/viewport/viewportCalibration";
import { InstallAppBanner } from "./InstallAppBanner";

const phones = {
  safari: "Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) AppleWebKit/605.1.15 Version/18.0 Safari/604.1",
  otherIos: "Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) AppleWebKit/605.1.15 CriOS/130.0 Safari/604.1",
  android: "Mozilla/5.0 (Linux; Android 15; Pixel 9) AppleWebKit/537.36 Chrome/130.0 Mobile Safari/537.36",
};

function offer(outcome: string): InstallPrompt {
  const prompt = new Event("beforeinstallprompt", { cancelable: true });
  return Object.assign(prompt, { prompt: vi.fn(async () => {}), userChoice: Promise.resolve({ outcome }) });
}

beforeEach(() => {
  vi.restoreAllMocks();
  sessionStorage.clear();
  delete window.__zq_deferred_prompt;
});

test.each([
  ["Safari on a phone", phones.safari, "INSTALL PRIVATE TERMINAL", "GOT IT"],
  ["another browser on iOS", phones.otherIos, "OPEN IN SAFARI TO INSTALL", "COPY PORTAL LINK FOR SAFARI"],
  ["Android without an offer", phones.android, "INSTALL ANDROID TERMINAL", "UNDERSTOOD"],
])("guides a member by hand in %s", async (_where, userAgent, title, button) => {
  vi.spyOn(navigator, "userAgent", "get").mockReturnValue(userAgent);
  const screen = await render(<InstallAppBanner portalName="ZORV QENT · CLIENT TERMINAL" />);
  await expect.element(screen.getByText("ZORV QENT", { exact: true })).toBeVisible();
  await screen.getByRole("button", { name: "INSTALL TO PHONE" }).click();
  await expect.element(screen.getByRole("heading", { name: title })).toBeVisible();
  await expect.element(screen.getByRole("button", { name: button })).toBeVisible();
  // The stores are not offered without links to them.
  await expect.element(screen.getByText("OR ADD WEB TERMINAL TO HOME SCREEN")).not.toBeInTheDocument();
});

test("shows the browser's own offer, stays after a no and goes after a yes", async () => {
  const declined = offer("dismissed");
  window.__zq_deferred_prompt = declined;
  const screen = await render(<InstallAppBanner forceDesktop />);
  const install = screen.getByRole("button", { name: /^INSTALL/ });
  await install.click();
  expect(declined.prompt).toHaveBeenCalledOnce();
  await expect.element(install).toBeVisible();

  const accepted = offer("accepted");
  window.dispatchEvent(accepted);
  expect(accepted.defaultPrevented).toBe(true);
  await install.click();
  await expect.element(install).not.toBeInTheDocument();
  expect(window.__zq_deferred_prompt).toBeNull();
});

test("a double press shows the offer once and no guide", async () => {
  const slow = Object.assign(offer("dismissed"), { userChoice: new Promise<never>(() => {}) });
  window.__zq_deferred_prompt = slow;
  const screen = await render(<InstallAppBanner forceDesktop />);
  await screen.getByRole("button", { name: /^INSTALL/ }).dblClick();
  expect(slow.prompt).toHaveBeenCalledOnce();
});

test("an offer that fails leads to the guide", async () => {
  const failing = offer("accepted");
  failing.prompt = async () => {
    throw new Error("already used");
  };
  window.__zq_deferred_prompt = failing;
  const note = vi.spyOn(console, "warn").mockImplementation(() => {});
  const screen = await render(<InstallAppBanner forceDesktop />);
  await screen.getByRole("button", { name: /^INSTALL/ }).click();
  await expect.element(screen.getByRole("heading", { name: "INSTALL DESKTOP TERMINAL" })).toBeVisible();
  expect(note).toHaveBeenCalledWith("[ZazaDude] desktop install error:", expect.any(Error));
});

test("a dismissed banner stays away in this tab until somebody asks for it", async () => {
  const screen = await render(<InstallAppBanner forceDesktop />);
  await screen.getByRole("button", { name: "Dismiss install banner" }).click();
  await screen.unmount();
  const again = await render(<InstallAppBanner forceDesktop />);
  const install = again.getByRole("button", { name: /^INSTALL/ });
  await expect.element(install).not.toBeInTheDocument();
  askToInstall();
  await expect.element(again.getByRole("heading", { name: "INSTALL DESKTOP TERMINAL" })).toBeVisible();
});

test("a field that takes the focus is never under the banner", async () => {
  await page.viewport(360, 700);
  // As on pages whose forms scroll with the window; elsewhere it always returns to its top.
  installViewportCalibration({ lockWindowScroll: false });
  const screen = await render(
    <form style={{ height: 3000, paddingTop: 650 }}>
      <input />
      <InstallAppBanner />
    </form>,
  );
  const bar = screen.getByRole("complementary").element();
  // The banner has measured what it covers.
  await expect.poll(() => getComputedStyle(document.documentElement).scrollPaddingBottom).toMatch(/^[1-9]/);
  await userEvent.keyboard("{Tab}");
  await expect.element(screen.getByRole("textbox")).toHaveFocus();
  const field = screen.getByRole("textbox").element();
  expect(field.getBoundingClientRect().bottom).toBeLessThan(bar.getBoundingClientRect().top);
});

test("the workspace ends above the banner, and gets its height back during a call", async () => {
  await page.viewport(1000, 700);
  const shell = document.body.appendChild(document.createElement("div"));
  shell.className = "client-viewport-shell";
  shell.style.height = "700px";
  const screen = await render(<InstallAppBanner forceDesktop />);
  const bar = screen.getByRole("complementary").element();
  await expect.poll(() => shell.offsetHeight).toBe(Math.floor(bar.getBoundingClientRect().top - 8));
  document.documentElement.dataset.zqCall = "open";
  await expect.poll(() => shell.offsetHeight).toBe(700);
  delete document.documentElement.dataset.zqCall;
  await screen.getByRole("button", { name: "Dismiss install banner" }).click();
  await expect.poll(() => shell.offsetHeight).toBe(700);
  shell.remove();
});
