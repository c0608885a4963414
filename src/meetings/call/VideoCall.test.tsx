import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { storeToken } from "../../session/sessionStore";
import { heldAnswer, standInHouse } from "../../session/standInHouse";
import { raise } from "../../shell/houseEvents";
import { isPageHeld } from "../../shell/leaveReasons";
import { standInSignalling } from "./mesh/standInSignalling";
import { VideoCall } from "./VideoCall";

let signalling: ReturnType<typeof standInSignalling>;
beforeEach(() => {
  storeToken("own");
  signalling = standInSignalling();
});
afterEach(() => {
  signalling.end();
  storeToken("");
  vi.unstubAllGlobals();
});

test("neither a second press on LEAVE nor the page around a call cuts short what is still being saved", async () => {
  const { answer, give } = heldAnswer();
  const sent = standInHouse({
    "GET /meetings/room/me?t=t": { can_save: true },
    "POST /meetings/room/save-record": answer,
  });
  const onLeave = vi.fn();
  const screen = await render(<VideoCall roomId="room" token="t" userName="Layla" onLeave={onLeave} />);
  await expect.element(screen.getByText("MEETING · IN")).toBeVisible();
  await expect.element(screen.getByText("HOST", { exact: true })).toBeVisible();
  signalling.tellAll({ type: "transcript", kind: "line", from: "peer-9", user_name: "Nadia", text: "Good day" });
  // It is there once the page may no longer go without a question.
  await vi.waitFor(() => expect(isPageHeld()).toBe(true));

  const whenLeft = vi.fn();
  await screen.getByRole("button", { name: "LEAVE" }).click();
  raise("zorv:leave-call", whenLeft);
  await expect.element(screen.getByText("Saving the meeting record…")).toBeVisible();
  expect([onLeave, whenLeft].some(({ mock }) => mock.calls.length > 0)).toBe(false);
  give({ scope: "own" });
  await vi.waitFor(() => expect(whenLeft).toHaveBeenCalledOnce());
  expect(onLeave).toHaveBeenCalledOnce();
  expect(sent.filter(({ route }) => route.endsWith("/save-record"))).toHaveLength(1);
});

test("in a small window CHAT leads into the chat, and no key presses LEAVE below it", async () => {
  standInHouse({ "GET /meetings/room/me?t=t": {} });
  await page.viewport(683, 325);
  const screen = await render(<VideoCall roomId="room" token="t" userName="Layla" />);
  await expect.element(screen.getByText("MEETING · IN")).toBeVisible();
  const chat = screen.getByRole("button", { name: "CHAT" }).element() as HTMLElement;
  chat.focus();
  await userEvent.keyboard("{Enter}");
  await vi.waitFor(() => expect(document.activeElement).toBe(screen.getByRole("complementary").element()));
  for (let times = 0; times < 10; times++) {
    await userEvent.keyboard("{Tab}");
    expect(document.activeElement?.closest("[role=toolbar]")).toBeNull();
  }
  await screen.getByRole("button", { name: "Close the copilot" }).click();
  await vi.waitFor(() => expect(document.activeElement).toBe(chat));
});

test("a guest who floods the open chat doesn't keep the member from pressing anything", async () => {
  standInHouse({ "GET /meetings/room/me?t=t": {} });
  await page.viewport(1366, 768);
  const screen = await render(<VideoCall roomId="room" token="t" userName="Layla" />);
  await expect.element(screen.getByText("MEETING · IN")).toBeVisible();
  await screen.getByRole("button", { name: "CHAT" }).click();
  const list = () => screen.getByRole("list").element();
  const say = (text: string) => signalling.tellAll({ type: "chat", from: "peer-9", user_name: "Omar", text });
  say("Good day");
  await expect.element(screen.getByText("Good day")).toBeVisible();
  const drawnWith = vi.fn();
  new MutationObserver(drawnWith).observe(list(), { childList: true, subtree: true, characterData: true });
  // Each message is a task of its own, and all of them wait already.
  const { port1, port2 } = new MessageChannel();
  port1.onmessage = ({ data }) => say(data);
  for (let at = 1; at <= 600; at++) port2.postMessage(`https://offers.example/${at}`);
  await expect.element(screen.getByText("https://offers.example/600")).toBeVisible();
  expect(drawnWith.mock.calls.length).toBeLessThan(60);
});

test("each control that opens something says so", async () => {
  standInHouse({ "GET /meetings/room/me?t=t": {} });
  await page.viewport(1366, 768);
  const screen = await render(<VideoCall roomId="room" token="t" userName="Layla" />);
  await expect.element(screen.getByText("MEETING · IN")).toBeVisible();
  for (const name of ["EFFECTS", "DEVICES", "CHAT", "COPILOT"]) {
    const opener = screen.getByRole("button", { name, exact: true });
    await expect.element(opener).toHaveAttribute("aria-expanded", "false");
    await opener.click();
    await expect.element(opener).toHaveAttribute("aria-expanded", "true");
  }
});
