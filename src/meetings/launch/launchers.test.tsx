import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { clearStoredSession, storeToken } from "../../session/sessionStore";
import { heldAnswer, refused, standInHouse } from "../../session/standInHouse";
import { Dialog } from "../../ui/dialogs/Dialog";
import { standInSignalling } from "../call/mesh/standInSignalling";
import { CallLayer } from "./CallLayer";
import { CallPlace } from "./CallPlace";
import { FloatingMeetingButton } from "./FloatingMeetingButton";
import { HeaderCall } from "./header/HeaderCall";
import { changeCall, closeCall, isCallSmall, openCall, showFramedRoom } from "./openCall";
import { SharedMeetingsPanel } from "./SharedMeetingsPanel";
import { VideoRoomModal } from "./VideoRoomModal";

beforeEach(() => storeToken("own"));
// closeCall leaves isCallSmall as it is; that does no harm between tests, since showing the next
// call sets the size anew.
afterEach(() => {
  closeCall();
  storeToken("");
  vi.unstubAllGlobals();
});

/**
 * Fails without an HTTP status. readRoomJoinToken takes that as a lost connection and gives up at
 * once, where a refusal with a status would lead it on to the second route.
 */
const unreachable = () => {
  throw new TypeError("no network");
};
const room = "GET /meetings/room/r1";
const rights = "GET /meetings/r1/me";

/**
 * Renders the modal beside CallLayer, which draws what the modal opens. Routes that a test leaves
 * out of the answers can still be seen in `sent`.
 */
async function openRoom(answers: Parameters<typeof standInHouse>[0], token?: string) {
  const sent = standInHouse(answers);
  const onClose = vi.fn();
  const modal = (isOpen: boolean) => (
    <>
      <VideoRoomModal isOpen={isOpen} roomName="r1" token={token} title="Your villa" onClose={onClose} />
      <CallLayer />
    </>
  );
  const screen = await render(modal(true));
  return { screen, sent, onClose, modal };
}

// The first row never gets to the rights route: a record that came but holds no token is an error
// of its own. In the second, 403 from both routes leads to the general message, of which only the
// beginning is compared.
test.each([
  ["a record without a token", { [room]: { title: "?" } }, "Join token missing from room record."],
  ["two refusals", { [room]: refused(403, ""), [rights]: refused(403, "") }, "Meeting credentials unavailable"],
  ["no network", { [room]: unreachable }, "Could not reach the meeting service."],
])("a scheduled room tells of %s, and can be left", async (_what, answers, words) => {
  const { screen, onClose } = await openRoom(answers);
  await expect.element(screen.getByRole("alert")).toHaveTextContent(words);
  await screen.getByRole("button", { name: "LEAVE CALL" }).click();
  expect(onClose).toHaveBeenCalledOnce();
});

test("a scheduled room asks for its token only where it has none, and a late one opens nothing", async () => {
  const given = await openRoom({}, "k+1");
  // The plus sign must arrive as %2B, since a bare + in a query is read as a space. Participant
  // stands in where no member's name was given.
  await expect
    .element(given.screen.getByTitle("Your villa"))
    .toHaveAttribute("src", `${window.location.origin}/meet/r1?t=k%2B1&name=Participant`);
  // Other requests may be made meanwhile; only those that name the room would show that a token
  // was asked for in vain.
  expect(given.sent.filter(({ route }) => route.includes("r1"))).toEqual([]);
  await given.screen.unmount();
  closeCall();

  // Holds the token back, so that the call can be closed while the request is still on its way.
  const { answer, give } = heldAnswer();
  const asked = await openRoom({ [room]: answer });
  await expect.element(asked.screen.getByText("AUTHENTICATING VIDEO ROOM…")).toBeVisible();
  closeCall();
  // The token lies under `room` here, the second place where readRoomJoinToken looks.
  give({ room: { join_token: "k" } });
  await expect.poll(() => asked.onClose.mock.calls.length).toBe(1);
  // Both are checked: the shared state must stay empty, and no frame may have been drawn from the
  // late token.
  expect([openCall.get(), document.querySelector("iframe")]).toEqual([undefined, null]);
});

test("a member joins a scheduled room by their own name, which the link for others leaves out", async () => {
  // Stands in for the real clipboard, which a browser may refuse to a page.
  const write = vi.spyOn(navigator.clipboard, "writeText").mockResolvedValueOnce();
  showFramedRoom({ roomName: "r1", token: "k", title: "Your villa", userName: "Layla Haddad" });
  const screen = await render(<CallLayer />);
  const address = `${window.location.origin}/meet/r1?t=k&name=`;
  await expect.element(screen.getByTitle("Your villa")).toHaveAttribute("src", `${address}Layla+Haddad`);
  await screen.getByRole("button", { name: "COPY INVITE LINK" }).click();
  expect(write).toHaveBeenCalledWith(`${address}Participant`);
});

test("a call ends with its member's session, also where they leave without EXIT", async () => {
  showFramedRoom({ roomName: "r1", token: "k", title: "Your villa", userName: "Layla Haddad" });
  const screen = await render(<CallPlace />);
  await expect.element(screen.getByTitle("Your villa")).toBeVisible();
  // Only the session goes; no button of the call is pressed and closeCall isn't called.
  clearStoredSession();
  await expect.element(screen.getByTitle("Your villa")).not.toBeInTheDocument();
});

test("a call that wants the page back leaves a dialog usable that waits for an answer", async () => {
  showFramedRoom({ roomName: "r1", token: "k", title: "Your villa", userName: "Layla Haddad" });
  const answer = vi.fn();
  const screen = await render(
    <>
      <CallLayer />
      <Dialog above label="Session expired">
        <button type="button" onClick={answer}>
          Sign in
        </button>
      </Dialog>
    </>,
  );
  // The call has to have given way to the dialog first. Without this wait, the next line could set
  // a value that is false already, and the test would prove nothing.
  await expect.poll(isCallSmall.get).toBe(true);
  isCallSmall.set(false);
  await screen.getByRole("button", { name: "Sign in" }).click();
  expect(answer).toHaveBeenCalledOnce();
});

/** A page with a letter, from which the member can ring the House. */
async function showLetter() {
  const signalling = standInSignalling();
  // The grant has no call_status, so readCallStatus gets no known word and the call counts as
  // ringing.
  standInHouse({ "POST /meetings/call": { room_id: "r1", join_token: "k" }, "GET /meetings/room/me?t=k": {} });
  const screen = await render(
    <>
      <HeaderCall userName="Layla" deskName="Private Client" hasRoom />
      <input aria-label="Letter" />
      <CallLayer />
    </>,
  );
  // Without `exact`, a name matches by any part of it and in any case, so END could also find a
  // longer label that contains those letters.
  const button = (name: string) => screen.getByRole("button", { name, exact: true });
  return { signalling, button, start: button("Start Zorv Qent video call"), letter: screen.getByLabelText("Letter") };
}

test("a declined call that somebody joins through the link is told as connected", async () => {
  const { signalling, start } = await showLetter();
  await start.click();
  await expect.poll(() => openCall.get()?.call?.call_status).toBe("ringing");
  // The refusal comes while the call is still ringing and is therefore taken; changeCall ignores
  // one that comes after "connected".
  changeCall("r1", { call_status: "declined" });
  // The member's own line may still be opening.
  const join = () => signalling.tellAll({ type: "peer_joined", peer_id: "guest", user_name: "Omar" });
  // Each try announces the guest again and then reads the status: join() yields undefined, so ??
  // goes on to its right side.
  await expect.poll(() => join() ?? openCall.get()?.call?.call_status).toBe("connected");
  signalling.end();
});

test("after a call the member is at the button that began it again, or in what they wrote beside it", async () => {
  const { signalling, button, start, letter } = await showLetter();
  await start.click();
  await button("LEAVE").click();
  await expect.element(start).toHaveFocus();

  // Enter works only because the focus is back on the start button, so this also proves that the
  // button can be used again from the keyboard.
  await userEvent.keyboard("{Enter}");
  await expect.element(button("LEAVE")).toBeVisible();
  // Escape makes the call small rather than ending it: the button in the corner is END, the one at
  // full size LEAVE.
  await userEvent.keyboard("{Escape}");
  await expect.element(start).toHaveFocus();
  await letter.click();
  await button("END").click();
  await expect.element(letter).toHaveFocus();
  signalling.end();
});

test("whoever ends a call with a finger goes on in words that they have begun; an empty field brings up no keyboard", async () => {
  const { signalling, button, start, letter } = await showLetter();
  // With "" the focus must end on the body, as focusing a field by touch would raise the keyboard;
  // with "Is the terr" it must return to the letter.
  for (const words of ["", "Is the terr"]) {
    await start.click();
    await button("— MINIMIZE").click();
    await letter.fill(words);
    await expect.element(button("END")).toBeVisible();
    const end = button("END").element() as HTMLElement;
    // A click made by script neither moves the focus nor sends pointer events, so both are
    // supplied by hand, in the order in which the call has to meet them: focus, touch, click.
    end.focus();
    end.dispatchEvent(new PointerEvent("pointerdown", { pointerType: "touch", bubbles: true }));
    end.click();
    await expect.element(button("END")).not.toBeInTheDocument();
    await expect.poll(() => document.activeElement).toBe(words ? letter.element() : document.body);
  }
  signalling.end();
});

// An empty list and a null one must differ: [] is a true answer with nothing in it, null is a
// reply that can't be relied on. A meeting with an empty title is shown as "Meeting".
test.each([
  [{ meetings: [{ room_id: "r1", title: "", status: "open" }] }, "Meeting"],
  [{ meetings: [] }, "No meetings recorded."],
  [{ meetings: null }, "The meetings response could not be verified."],
  [refused(503, ""), "Your meetings could not be retrieved (503)."],
])("of %j the meetings panel says %j", async (reply, words) => {
  standInHouse({ "GET /meetings/mine": reply });
  const screen = await render(<SharedMeetingsPanel />);
  await expect.element(screen.getByText(words, { exact: true }).last()).toBeVisible();
});

test("however long a caller's words are, the answer to their call stays in the window", async () => {
  // 14 characters 500 times over make a title of 7000, far more than a window holds.
  standInHouse({ "GET /meetings/incoming": { incoming: [{ room_id: "r1", title: "Come quickly. ".repeat(500) }] } });
  const screen = await render(<HeaderCall userName="Layla" deskName="Private Client" hasRoom />);
  for (const name of ["ACCEPT", "DECLINE"]) {
    await expect.element(screen.getByRole("button", { name, exact: true })).toBeInViewport();
  }
});

test("the floating button is for who is signed in", async () => {
  const button = (await render(<FloatingMeetingButton />)).getByRole("button", { name: "START A MEETING" });
  await expect.element(button).toBeVisible();
  storeToken("");
  const none = await render(<FloatingMeetingButton />);
  // The first button is still mounted, so the second render is judged by its own container and not
  // by the whole page.
  expect(none.container.textContent).toBe("");
});
