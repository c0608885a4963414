import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { storeMember, storeToken } from "../../session/sessionStore";
import { refused, standInHouse } from "../../session/standInHouse";
import { clearMessageCache } from "../cache/messageCache";
import { PortalMessages } from "./PortalMessages";

/**
 * The three differ in what the seats react to: a chat with a client, one with an investor, and a
 * supervised group that has the same participant as the first.
 */
const CLIENT = { id: "C-1", kind: "dm", participants: [{ id: "AC-2", name: "Layla Haddad", role: "client" }] };
const INVESTOR = { id: "C-2", kind: "dm", participants: [{ id: "AC-3", name: "Mei Tan", role: "investor" }] };
const GROUP = { id: "C-3", kind: "group", title: "Creek", house_supervised: true, participants: CLIENT.participants };
/**
 * The live token is refused, so what the tests see comes from the plain routes listed here.
 */
const answers = {
  "GET /messaging/live-token": refused(503, "Not now."),
  "GET /messaging/profile": { account_id: "AC-1", name: "Omar Aziz" },
  "GET /messaging/conversations": [CLIENT, INVESTOR, GROUP],
  "GET /messaging/conversations/C-1/messages?limit=200": [
    { id: "M-1", sender_id: "AC-2", body: "Good day", created: 1 },
  ],
  "GET /messaging/conversations/C-2/messages?limit=200": [],
  "GET /messaging/conversations/C-3/messages?limit=200": [{ id: "M-2", sender_id: "AC-2", body: "Hello", created: 1 }],
};

beforeEach(async () => {
  storeToken("own");
  storeMember({ role: "broker" });
  // Awaited, so that messages kept by an earlier test can't show up in the next one.
  await clearMessageCache();
});
afterEach(() => vi.unstubAllGlobals());

/**
 * An empty seat is the broker's. The width is that of the box around the screen, not of the
 * window.
 */
const openScreen = (seat: { agent?: boolean } = {}, width = 1000) =>
  render(
    <div style={{ width, height: 600 }}>
      <PortalMessages {...seat} />
    </div>,
  );

test("a broker writes to approved clients, and is told how many wait for the House", async () => {
  // One of the four entries is approved and two are expected to count as pending, so not
  // everything else counts. The null checks that an entry without a record does no harm, and the
  // space in "CL 1" that the id is encoded in the path.
  const sent = standInHouse({
    ...answers,
    "GET /partner/clients": [
      { id: "CL 1", name: "Layla Haddad", status: "approved" },
      { id: "CL-2", status: "pending" },
      { id: "CL-3", status: "declined" },
      null,
    ],
    "POST /messaging/broker-client/CL%201": { id: "C-1" },
  });
  const screen = await openScreen();
  await screen.getByTestId("broker-new-client-chat").click();
  await expect.element(screen.getByText("+2 pending House approval")).toBeVisible();
  await screen.getByTestId("broker-client-pick").click();
  await expect.element(screen.getByText("Good day")).toBeVisible();
  await expect.element(screen.getByTestId("broker-client-picker")).not.toBeInTheDocument();
  // Asked last, when the whole flow has run, so that it covers every request made by then: a
  // broker's seat must not use the agent's route.
  expect(sent.some(({ route }) => route === "GET /agent/clients")).toBe(false);
});

test("the House joins a chat with one client of the seat; refused, the button says so", async () => {
  // Refused without words, so the title expected below is the screen's own sentence with no reason
  // added.
  standInHouse({ ...answers, "POST /messaging/conversations/C-2/with-house": refused(500, "") });
  const screen = await openScreen();
  const open = (name: string) => screen.getByRole("navigation").getByRole("button", { name }).click();
  const invite = screen.getByTestId("broker-invite-house");
  await open("Creek");
  await expect.element(screen.getByText("HOUSE SUPERVISED")).toBeVisible();
  // A group names its senders at their messages, hence the name inside the article.
  await expect.element(screen.getByRole("article")).toHaveTextContent("Layla Haddad");
  await expect.element(invite).not.toBeInTheDocument();
  await open("Mei Tan");
  await invite.click();
  await expect.element(invite).toHaveAttribute("title", "The House could not be added to this chat.");
  // Queries look through the whole page, so the broker's screen has to go before the agent's is
  // drawn.
  await screen.unmount();

  const agent = await openScreen({ agent: true });
  await agent.getByRole("button", { name: "Mei Tan" }).click();
  // Waits until the pane is there. The check after it looks only once and would pass too early on
  // a pane that had not opened yet.
  await expect.element(agent.getByRole("heading", { name: "Mei Tan" })).toBeVisible();
  expect(agent.getByTestId("agent-invite-house").query()).toBeNull();
  await agent.getByRole("button", { name: "Layla Haddad" }).click();
  await expect.element(agent.getByTestId("agent-invite-house")).toBeVisible();
});

// The last record has an empty name for whoever took over, and the words then name the house
// instead of a person.
test.each([
  [{ state: "assistant", assistant_active: true, handoff_available: true }, "Speak to a Zorv Qent member"],
  [{ state: "requested" }, "A ZORV QENT TEAM MEMBER WILL JOIN"],
  [{ state: "human", claimed_by_name: "" }, "ZORV QENT HAS JOINED"],
])("who answers in the House's room: %o", async (record, words) => {
  standInHouse({ ...answers, "GET /messaging/conversations/C-1/handoff": { house_room: true, ...record } });
  const screen = await openScreen();
  await screen.getByRole("button", { name: "Layla Haddad" }).click();
  await expect.element(screen.getByText(words)).toBeVisible();
});

test("a photo that is none, is too large or is refused is told, and so is an unreachable House", async () => {
  standInHouse({
    ...answers,
    "POST /messaging/profile/avatar": refused(415, "That picture can’t be read."),
    "POST /messaging/house": refused(503, "The desk is closed."),
  });
  // A box of 639 pixels is expected to be marked as narrow, which is checked below.
  const screen = await openScreen({}, 639);
  const note = screen.getByTestId("house-note");
  const choose = async (file: File) => {
    const chooser = screen.container.querySelector<HTMLInputElement>("input[type=file]");
    if (!chooser) throw new Error("There is no chooser");
    // A file input takes only a FileList, and a DataTransfer is the way to build one. Setting it
    // by script fires no change event, so one is sent by hand; it bubbles because React listens at
    // its root.
    const files = new DataTransfer();
    files.items.add(file);
    chooser.files = files.files;
    chooser.dispatchEvent(new Event("change", { bubbles: true }));
  };
  await expect.element(screen.getByTestId("profile-photo")).toBeVisible();
  expect(screen.container.querySelector("[data-narrow='1']")).not.toBeNull();
  await choose(new File(["text"], "me.txt", { type: "text/plain" }));
  await expect.element(note).toHaveTextContent("Choose an image file (JPG or PNG) for your photo.");
  // One byte over the limit: 5 × 1024 × 1024 is 5,242,880, and this file has 5,242,881. Its type
  // is a proper one, so only the size can be the reason.
  await choose(new File([new Uint8Array(5 * 1024 * 1024 + 1)], "me.png", { type: "image/png" }));
  await expect.element(note).toHaveTextContent("That image is larger than 5 MB — choose a smaller one.");
  // An image and small, so it gets past both checks and meets the House's own refusal, whose words
  // end the sentence.
  await choose(new File(["gif"], "me.gif", { type: "image/gif" }));
  await expect.element(note).toHaveTextContent("Your photo was not saved — That picture can’t be read.");
  await screen.getByRole("button", { name: "The House" }).click();
  const sentence = "The House could not be reached right now — The desk is closed. Please try again.";
  await expect.element(note).toHaveTextContent(sentence);
});
