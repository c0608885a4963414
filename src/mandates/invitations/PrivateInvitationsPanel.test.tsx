import { afterEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { refused, standInHouse } from "../../session/standInHouse";
import { clientInvitations } from "../records/clientLists";
import { PrivateInvitationsPanel } from "./PrivateInvitationsPanel";

const home = (id: string, status: string) => ({ id, status, presentation: { project: `Home ${id}`, beds: 2 } });
/**
 * An exact name is needed because names contain one another: "Compare" is also part of "Leave
 * compare" and "Add to compare".
 */
const button = (name: string) => page.getByRole("button", { name, exact: true });

/** A House with these invitations, which records what it is answered. */
function openHouse(given: ReturnType<typeof home>[], answers: Parameters<typeof standInHouse>[0] = {}) {
  // Keyed by id, so that change replaces an entry in its place and the list keeps its order.
  const invitations = new Map(given.map((each) => [each.id, each]));
  // Builds the home afresh with the new status, so members that a test added itself, such as
  // media, do not survive a change.
  const change = (id: string, status: string) => void invitations.set(id, home(id, status));
  const reads = given.map(({ id }) => [`GET /client/invitation/${id}`, () => invitations.get(id) ?? {}]);
  const list = () => Response.json([...invitations.values()]);
  // The test's own answers are spread last and so win over the list and single readings set up
  // here. A single reading exists only for the ids that were given.
  const sent = standInHouse({ "GET /client/invitations/C": list, ...Object.fromEntries(reads), ...answers });
  // Works out the bodies at each call, so it can be asked in the middle of a test, even from
  // within a route.
  const written = () => sent.filter(({ route }) => route.startsWith("POST")).map(({ body }) => body);
  return { change, written };
}

// The list is a module value that outlives a test, and kept questions live in sessionStorage.
// Without this step a status or a half-typed question from one test could show up in the next. The
// stubs go first, so the refresh no longer meets the finished test's House.
afterEach(async () => {
  vi.unstubAllGlobals();
  sessionStorage.clear();
  await clientInvitations.refresh("C");
});

test("pending invitations are compared; a pass takes one away, and with one left there is nothing to compare", async () => {
  // Two of the four are pending, sent and viewed. The stale and the passed one must not offer to
  // be compared, hence the count of 2 below.
  const given = [home("a", "sent"), home("b", "viewed"), home("c", "stale"), home("d", "passed")];
  const { change, written } = openHouse(given, {
    "POST /client/invitation/a/respond": () => {
      change("a", "passed");
      return { note: "The desk knows." };
    },
  });
  await render(<PrivateInvitationsPanel client={{ id: "C" }} />);
  await expect.element(button("Being refreshed")).toBeDisabled();
  await button("Compare").click();
  const choices = button("Add to compare");
  // Polled because the rows follow the compare switch through a deferred value and may be drawn a
  // moment after the click.
  await expect.poll(() => choices.elements().length).toBe(2);
  await choices.first().click();
  // The locator is looked up anew. Once the first is picked it no longer bears this name, so a
  // single button is left to click.
  await choices.click();
  await expect.element(page.getByText("Your shortlist · 2 compared")).toBeVisible();

  await button("Reject").first().click();
  await button("Confirm pass").click();
  // The passed one is still among the chosen ids but is no longer pending, so the table drops it
  // and one is left, too few to compare.
  await expect.element(page.getByText("Select two or more pending invitations")).toBeVisible();
  await expect.element(page.getByText("The desk knows.")).toBeVisible();
  // With neither reason nor word, the body has no note member at all.
  expect(written()).toEqual([{ action: "passed" }]);
});

test("a question waits for its invitation until the desk has it", async () => {
  const { change, written } = openHouse([home("a", "viewed"), home("b", "viewed")], {
    "POST /client/invitation/a/respond": ({ note }) => {
      // The request being answered is already counted: the first sending sees 1 and is refused,
      // the second sees 2 and goes through.
      if (written().length < 2) return refused(503, "The desk is closed.");
      change("a", "information_requested");
      return { note: `Asked: ${note}` };
    },
  });
  await render(<PrivateInvitationsPanel client={{ id: "C" }} initialId="a" />);
  await button("Request information").click();
  const question = page.getByRole("textbox", { name: "What would you like to know?" });
  await question.fill("Who lives there?");
  await button("← Back to Invitations").click();

  await button("Open Invitation").nth(1).click();
  await button("Request information").click();
  // The second invitation must not show the first one's text, as the word is kept under the
  // invitation's id.
  await expect.element(question).toHaveValue("");
  await button("← Back to Invitations").click();
  await button("Open Invitation").first().click();
  await button("Request information").click();
  await expect.element(question).toHaveValue("Who lives there?");

  await button("Send request").click();
  await expect.element(page.getByText("The desk is closed.")).toBeVisible();
  await expect.element(question).toHaveValue("Who lives there?");
  await button("Send request").click();
  await expect.element(page.getByText("Asked: Who lives there?")).toBeVisible();
  await expect.element(button("Request information")).toBeDisabled();
  await button("Pass").click();
  // The pass box shares its word with the question, so an empty field proves that the accepted
  // answer cleared it.
  await expect.element(page.getByPlaceholder("A word to the desk, if you wish")).toHaveValue("");
});

test("a question whose answer is lost reaches the desk once", async () => {
  const { change, written } = openHouse([home("a", "viewed")], {
    "POST /client/invitation/a/respond": () => {
      // The status changes before the failure is returned: the desk has the question, but the
      // client never learns it from this reply.
      change("a", "information_requested");
      return refused(504, "");
    },
  });
  await render(<PrivateInvitationsPanel client={{ id: "C" }} initialId="a" />);
  await button("Request information").click();
  await page.getByLabelText("What would you like to know?").fill("Is there a paddock?");
  await button("Send request").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent(/^The House did not answer/);
  // The box is still open after the lost reply, so this click answers again. It must succeed
  // without a second post, which the length of 1 below confirms.
  await button("Send request").click();
  await expect.element(page.getByText(/^Your information request is with the desk/)).toBeVisible();
  expect(written()).toHaveLength(1);
});

test("an answer that crosses the desk's own step shows how the invitation stands now", async () => {
  const { change } = openHouse([home("a", "viewed")], {
    "POST /client/invitation/a/respond": () => {
      // The desk withdraws while the client confirms. The refusal must still lead to a new
      // reading, so both its message and the withdrawn standing appear and the buttons go.
      change("a", "revoked");
      return refused(409, "The desk has withdrawn it.");
    },
  });
  await render(<PrivateInvitationsPanel client={{ id: "C" }} initialId="a" />);
  await button("I'm interested").click();
  await button("Confirm — I'm interested").click();
  await expect.element(page.getByText("This invitation was withdrawn by the desk.")).toBeVisible();
  await expect.element(page.getByRole("alert")).toHaveTextContent("The desk has withdrawn it.");
  expect(button("Pass").query()).toBeNull();
});

test("documents that couldn't be looked up aren't said to be none, and can be read again", async () => {
  const shown = { ...home("a", "viewed"), media: ["D-1"] };
  // The route reads this flag at each request, so setting it to false later makes the retry
  // succeed.
  let isDown = true;
  openHouse([shown], {
    "GET /documents/D-1": () =>
      isDown ? refused(503, "Database is locked") : { id: "D-1", name: "Preview.html", ext: "html" },
  });
  await render(<PrivateInvitationsPanel client={{ id: "C" }} initialId="a" />);
  await page.getByRole("tab", { name: "Documents" }).click();
  await expect
    .element(page.getByRole("alert"))
    .toHaveTextContent(/^Not all documents of this property could be read\./);
  // Checked after the alert has appeared; earlier, the absence could merely mean that the
  // documents were still loading.
  await expect.element(page.getByText(/Documents \(0\)|No documents published/)).not.toBeInTheDocument();
  isDown = false;
  await button("Retry").click();
  await expect.element(page.getByRole("tab", { name: "Documents (1)" })).toBeVisible();
  await expect.element(page.getByText("Preview.html")).toBeVisible();
});

test("an invitation that can't be read is no dead end", async () => {
  openHouse([home("a", "viewed")]);
  // No route was set up for this id, so the single reading fails while the list still works.
  await render(<PrivateInvitationsPanel client={{ id: "C" }} initialId="gone" />);
  await expect.element(page.getByRole("alert")).toHaveTextContent(/^The invitation could not be retrieved just now\./);
  await button("← Back to Invitations").click();
  await expect.element(button("Open Invitation")).toBeVisible();
});

test("a floor plan counts as one, not as a photograph", async () => {
  // The cast is needed because the type that home returns has no media member.
  openHouse([{ ...home("a", "viewed"), media: ["D-1"] } as ReturnType<typeof home>], {
    "GET /documents/D-1": { id: "D-1", name: "Floor plan.jpg", ext: "jpg" },
  });
  await render(<PrivateInvitationsPanel client={{ id: "C" }} initialId="a" />);
  await page.getByRole("tab", { name: "Media & Floor Plans" }).click();
  await expect.element(page.getByText(/^No photographs published/).first()).toBeVisible();
  expect(page.getByText(/^No floor plans published/).query()).toBeNull();
});
