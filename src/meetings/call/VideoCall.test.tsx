import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { storeToken } from "../../session/sessionStore";
import { heldAnswer, standInHouse } from "../../session/standInHouse";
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

test("a second press on LEAVE doesn't cut short what the first one still saves", async () => {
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

  const leave = screen.getByRole("button", { name: "LEAVE" });
  await leave.click();
  await leave.click();
  await expect.element(screen.getByText("Saving the meeting record…")).toBeVisible();
  expect(onLeave).not.toHaveBeenCalled();
  give({ scope: "own" });
  await vi.waitFor(() => expect(onLeave).toHaveBeenCalledOnce());
  expect(sent.filter(({ route }) => route.endsWith("/save-record"))).toHaveLength(1);
});
