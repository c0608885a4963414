/*
 * Types into the message field of a rendered BuildTab and follows where the words go: into a new
 * project, to the model, or nowhere, so that they stay in the field. write() builds the scene in a
 * fixed order, with the House stood in first, then the attachments, the open project with an
 * unsaved change, the view and at last the Enter key. The tests then read the requests that were
 * sent, the project's store and the conversation.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { readReferences, returnReferences } from "../../chat/composer/useContextChips";
import { clearAllClientSessionCaches } from "../../session/sessionCaches";
import { refused, standInHouse } from "../../session/standInHouse";
import { createEmptyCorporateBrief } from "../brief/sanitizeCorporateBrief";
import { draftAsRead } from "../drafts/draftSaves";
import { openProjectDesk, showProject } from "../drafts/projectDesk";
import { BuildTab } from "../workspace/BuildTab";
import { openWorkspace } from "../workspace/workspaceProject";

beforeEach(() => clearAllClientSessionCaches());
afterEach(() => vi.unstubAllGlobals());

/**
 * Begins a project and also describes it, so it is sent on once the open one is saved. "Start a
 * new project" says no more than that, and is never sent.
 */
const DESCRIBED = "New project: an ERP for three clinics in Dubai, live by March, budget AED 2 million";
const blueprint = createEmptyCorporateBrief({ title: "Fleet ERP", objective: "Track the fleet", completeness: 20 });

/**
 * The key under which the message field keeps its references; it has to be the one that BuildTab
 * uses.
 */
const DRAFT = "corporate-workspace";
const attachments = [{ kind: "vault", id: "D1", title: "List of vans", badge: "VAULT" }];

/**
 * Writes this beside a document, with "Fleet ERP" open, to whose draft the member has added a field that the House
 * doesn't have.
 */
async function write(words: string, { canSave = true, reply = {} } = {}) {
  // The open draft CP-1 is saved by PATCH, a project without a draft by POST. Without canSave both
  // are refused, so the open project can't be put away.
  const sent = standInHouse({
    "POST /ai/stream": reply,
    "PATCH /corporate/project-draft/CP-1": canSave ? {} : refused(503, "Later, please."),
    "POST /corporate/project-draft": canSave ? { id: "CP-2", status: "draft" } : refused(503, "Later, please."),
  });
  returnReferences(DRAFT, { attachments, mentions: [] });
  const own = openWorkspace("What have you in mind?");
  const desk = openProjectDesk(own.host);
  showProject(desk, draftAsRead(own.host.form, "CP-1", { blueprint, messages: [] }));
  // Has to come after the draft is shown as read: this is the difference that must be saved before
  // another project may begin.
  desk.store.change({ blueprint: { ...blueprint, users: "40 drivers" } });
  const screen = await render(<BuildTab desk={desk} own={own} roleLabel="a private client" />);
  const field = screen.getByRole("textbox", { name: "Message" });
  await field.fill(words);
  await userEvent.keyboard("{Enter}");
  // These are functions because requests and titles go on changing while a test waits.
  const asked = () => sent.filter(({ route }) => route === "POST /ai/stream").map(({ body }) => body.context);
  const title = () => desk.store.get().blueprint?.title;
  const saved = () => JSON.stringify(sent.filter(({ route }) => route === "POST /corporate/project-draft"));
  return { screen, field, own, asked, title, saved };
}

// The number says how often the model is asked. The last row speaks of a reset and of a project,
// and still must not begin one.
test.each([
  ["begins anew", "Start a new project", "Untitled Mandate", 0],
  ["begins anew and is sent", DESCRIBED, "Untitled Mandate", 1],
  ["is a message like any other", "Reset this project's budget to AED 2 million", "Fleet ERP", 1],
])("what the member writes %s: %s", async (_how, words, title, times) => {
  const written = await write(words);
  await expect.element(written.field).toHaveValue("");
  expect(written.title()).toBe(title);
  // What nobody was asked about stays for the first message that asks.
  expect(written.asked()).toMatchObject(times ? [{ attachments }] : []);
  expect(readReferences(DRAFT)?.attachments ?? []).toEqual(times ? [] : attachments);
  const texts = written.own.talk
    .get()
    .messages.all()
    .map(({ text }) => text);
  expect(texts.includes(words)).toBe(times === 1);
  // Before there is anything in its blueprint, too.
  if (times) await expect.poll(written.saved).toContain(words);
});

test("the words for a new project stay in their field when the open one can't be saved", async () => {
  // The refused save makes startNewCorporateProject answer false. Then takeCorporateWords sends
  // nothing, "Fleet ERP" stays open, and the words and attachments are still there for another
  // try.
  const written = await write(DESCRIBED, { canSave: false });
  await expect.poll(() => written.own.status.get()).toContain("so it stays open. Later, please.");
  await expect.element(written.field).toHaveValue(DESCRIBED);
  expect([written.title(), written.asked()]).toEqual(["Fleet ERP", []]);
  expect(readReferences(DRAFT)).toMatchObject({ attachments });
});

test.each([
  ["The plan:", "§BRIEF§", "◆ Updating Project Blueprint…"],
  ["", "§ASK§", "◆ Preparing discovery questions…"],
])("while a reply that says “%s” goes on with %s, the member reads what is being written", async (said, mark, told) => {
  // Replaced as soon as the stream is made, since `start` runs within the constructor; the test
  // can then end the reply when it likes.
  let complete = () => {};
  const body = new ReadableStream({
    start(stream) {
      // The JSON breaks off in the middle of a title and the stream stays open, which holds the
      // reply in the state where its hidden part is still being written.
      const text = `${said}\n${mark}{"title":"Fleet`;
      stream.enqueue(new TextEncoder().encode(`data: ${JSON.stringify({ delta: { text } })}\n\n`));
      complete = () => stream.close();
    },
  });
  const { screen } = await write("Forty vans", { reply: new Response(body) });
  await expect.element(screen.getByText(told)).toBeVisible();
  // A reply without visible words shows the activity it was sent with instead.
  await expect.element(screen.getByText(said || "SCOPING YOUR BRIEF").first()).toBeVisible();
  complete();
  // The end of the stream clears the hidden part, even though its JSON was never completed.
  await expect.element(screen.getByText(told)).not.toBeInTheDocument();
});
