import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { getStoredToken, SESSION_TOKEN_KEY, storeToken } from "../../session/sessionStore";
import { refused, standInHouse } from "../../session/standInHouse";
import { standInSignalling } from "../call/mesh/standInSignalling";
import { getMeetingClientKey } from "../call/session/meetingClientKey";
import { MeetPage } from "./MeetPage";

const before = window.location.href;
let signalling: ReturnType<typeof standInSignalling>;
beforeEach(() => {
  // Each test begins signed out, as a guest.
  storeToken("");
  signalling = standInSignalling();
});
afterEach(() => {
  signalling.end();
  // Removes what a test has stored, such as the session written as if by another tab.
  localStorage.clear();
  vi.unstubAllGlobals();
  history.replaceState(null, "", before);
});

const JOIN = "GET /meetings/join/r1?t=k";
const open = (path: string) => {
  history.replaceState(null, "", path);
  return render(<MeetPage />);
};

test("a link without its token asks the House for nothing", async () => {
  const sent = standInHouse();
  const screen = await open("/meet/r1");
  await expect.element(screen.getByRole("alert")).toHaveTextContent("This meeting link is incomplete.");
  expect(sent).toEqual([]);
});

// The House's own words are shown for the 403, while its "No." for the 404 gives way to a fuller
// sentence.
test.each([
  [refused(403, "This meeting is locked."), "This meeting is locked."],
  [refused(404, "No."), "This meeting was not found, has ended, or the link expired."],
])("of a refusal %j a guest reads %j", async (refusal, words) => {
  standInHouse({ [JOIN]: refusal });
  const screen = await open("/meet/r1?t=k");
  await expect.element(screen.getByRole("alert")).toHaveTextContent(words);
});

test("a guest joins with a name and the notice accepted, under the key that the call has, and may come back", async () => {
  const sent = standInHouse({ [JOIN]: { title: "Two villas", host_name: "Layla" } });
  const screen = await open("/meet/r1?t=k&name=Layla");
  const name = screen.getByLabelText("YOUR NAME");
  const join = screen.getByRole("button", { name: "JOIN THE MEETING" });
  // The spaces are there on purpose: the consent further down has to carry "Omar" without them.
  await name.fill(" Omar ");
  // A name alone isn't enough as long as the notice isn't ticked.
  await expect.element(join).toBeDisabled();
  const lack = screen.getByText("To join, please tick the notice.");
  await expect.element(lack).toBeVisible();
  await screen.getByLabelText(/Encrypted WebRTC/).click();
  await expect.element(lack).not.toBeInTheDocument();
  // Puts the focus back into the field, so that Enter joins from there without the button.
  await name.click();
  await userEvent.keyboard("{Enter}");
  await expect.element(screen.getByText(/MEETING · IN/)).toBeVisible();
  // Whoever is invited next goes by a name of their own.
  await expect
    .element(screen.getByRole("button", { name: "COPY INVITE" }))
    .toHaveAttribute("title", `${window.location.origin}/meet/r1?t=k`);
  expect(sent.find(({ route }) => route.endsWith("/consent"))?.body).toMatchObject({
    t: "k",
    name: "Omar",
    client_key: getMeetingClientKey("r1"),
    consent_type: "media_and_ai_notice",
  });
  // Somebody signs in in another tab: the call stays the guest's.
  localStorage.setItem(SESSION_TOKEN_KEY, "h.e.s");
  // The entry was written straight into the storage, past storeToken, so the page's own token is
  // still empty.
  expect(getStoredToken()).toBe("");
  await screen.getByRole("button", { name: "LEAVE" }).click();
  await expect.element(screen.getByRole("heading", { name: "You left the meeting" })).toBeVisible();
  await expect.element(screen.getByRole("button", { name: "REJOIN THE MEETING" })).toBeEnabled();
});

test("a room whose id an address must escape is asked for by one name, before the call and in it", async () => {
  // The address has "r%3A1", which stands for "r:1". Escaping it a second time would ask for
  // "r%253A1", not escaping it for "r:1", and either would be another route.
  const room = "/meetings/join/r%3A1";
  const sent = standInHouse({ [`GET ${room}?t=k`]: { title: "Two villas" } });
  const screen = await open("/meet/r%3A1?t=k&name=Omar");
  // The name from the address is already filled in, so ticking the notice is all that is left to
  // do.
  await screen.getByLabelText(/Encrypted WebRTC/).click();
  await screen.getByRole("button", { name: "JOIN THE MEETING" }).click();
  await expect.element(screen.getByText(/MEETING · IN/)).toBeVisible();
  const routes = sent.map(({ route }) => route).filter((route) => route.includes("/join/"));
  // As sets, the routes are compared without regard to their order or to how often each was asked
  // for.
  expect(new Set(routes)).toEqual(new Set([`GET ${room}?t=k`, `POST ${room}/consent`]));
});
