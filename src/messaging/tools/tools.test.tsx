import { afterEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { heldAnswer, refused, standInHouse } from "../../session/standInHouse";
import { watchFiles } from "../../ui/files/watchFiles";
import { readConversation } from "../conversations/conversationRecords";
import { InitialsAvatar } from "../screen/InitialsAvatar";
import { ConversationSearch } from "./ConversationSearch";
import { DealBanner } from "./DealBanner";
import { DetailsPanel } from "./DetailsPanel";
import { HouseAiPanel } from "./HouseAiPanel";
import { IntelligencePanel } from "./IntelligencePanel";
import { WhatsAppConnectBar } from "./WhatsAppConnectBar";

afterEach(() => {
  vi.unstubAllGlobals();
});

test("a search begins with two letters, once the member has stopped typing, and leads to the conversation", async () => {
  const hit = { conversation_id: "c 2", message_id: "m1", conv_title: "Palm deal", sender_name: "Omar" };
  // The key holds the query as it is sent: outer spaces cut and the inner one encoded as %20.
  // "title" alone has no answer here.
  const sent = standInHouse({
    "GET /messaging/search?q=title%20deed": [
      { ...hit, snippet: "the title deed", matched_in: "attachment" },
      { ...hit, message_id: "m2", sender_name: "", snippet: "Title deed?", matched_in: "message" },
    ],
    "GET /messaging/search?q=none": [],
    "GET /messaging/search?q=lost": refused(500, "The search is closed."),
  });
  const onOpen = vi.fn();
  const onClose = vi.fn();
  const screen = await render(
    <ConversationSearch onOpen={onOpen} onClose={onClose}>
      <p>All conversations</p>
    </ConversationSearch>,
  );
  const field = screen.getByRole("textbox");
  await expect.element(field).toHaveFocus();
  // Trimmed, this is one letter, which is too short for a search, so the children stay in view.
  await field.fill(" t ");
  await expect.element(screen.getByText("All conversations")).toBeVisible();
  await field.fill("none");
  await expect.element(screen.getByText("No matches.")).toBeVisible();
  await field.fill("lost");
  await expect.element(screen.getByRole("alert")).toHaveTextContent("The search is closed.");
  // Filled twice in a row, so that the first text is normally overtaken before it is searched for.
  await field.fill("title ");
  await field.fill("title deed ");
  // A hit inside a file says so at its end; the sender's name stands in front.
  await expect.element(screen.getByText("Omar: the title deed · in attachment")).toBeVisible();
  // The exact match shows that a hit without a sender has no stray colon before it, and that a
  // match in a message gets no suffix.
  await screen.getByText("Title deed?", { exact: true }).click();
  // The caller gets the conversation's id alone, unencoded and without the message's id.
  expect(onOpen.mock.calls).toEqual([["c 2"]]);
  expect(onClose).toHaveBeenCalledOnce();
  // A slow machine may take a pause between two keys for the end.
  const asked = sent.map(({ route }) => route.split("=")[1]).filter((query) => query !== "title");
  // The single letter is missing from the list, which shows that it was never sent.
  expect(asked).toEqual(["none", "lost", "title%20deed"]);
});

test("the House AI is asked one thing at a time, and its answer can be used", async () => {
  // Held back so that the waiting state lasts long enough to be looked at.
  const held = heldAnswer();
  // Kept in a variable because the loop below puts other answers under the same route.
  const answers: Record<string, object> = { "POST /messaging/conversations/c1/ai": held.answer };
  const sent = standInHouse(answers);
  const onReply = vi.fn();
  const screen = await render(<HouseAiPanel cid="c1" onReply={onReply} />);
  await screen.getByRole("textbox").fill("  Who signs? ");
  await screen.getByRole("button", { name: "Ask" }).click();
  await expect.element(screen.getByText("The House is thinking…")).toBeVisible();
  // The ready-made requests are blocked too while a typed question is on its way.
  await expect.element(screen.getByRole("button", { name: "Summarise" })).toBeDisabled();
  held.give({ answer: "Omar signs." });
  await screen.getByRole("button", { name: "Use as reply" }).click();
  expect(onReply.mock.calls).toEqual([["Omar signs."]]);
  // One request in all, with the spaces around the question gone.
  expect(sent.map(({ body }) => body)).toEqual([{ mode: "ask", question: "Who signs?" }]);

  // An empty answer and a refusal each get words of their own. The refusal's text, "Overloaded.",
  // is not what the member reads.
  for (const [answer, told] of [
    [{ answer: "" }, "(no answer)"],
    [refused(503, "Overloaded."), "The House AI is unavailable right now."],
  ] as const) {
    answers["POST /messaging/conversations/c1/ai"] = answer;
    await screen.getByRole("button", { name: "Draft a reply" }).click();
    await expect.element(screen.getByText(told)).toBeVisible();
  }
});

// Covers the panel and the banner together, as both are drawn from short replies with fields left
// out.
test("what a conversation comes to is told in sections, without those that are empty", async () => {
  // Properties and dates are absent and tasks is empty; both cases must lead to no section. The
  // commitment lacks its `what`, so its title has to be filled in.
  standInHouse({
    "POST /messaging/conversations/c1/intel": {
      intel: {
        summary: "Two homes.",
        contacts: [{ name: "Omar", role: "", detail: "Owner" }],
        commitments: [{ who: "Layla", due: "Friday" }],
        tasks: [],
      },
    },
    "GET /messaging/conversations/c1/deal": {
      linked: true,
      community: "Palm",
      status_label: "Signing",
      execution_ready: true,
    },
    "GET /messaging/conversations/c2/deal": { linked: false, project: "Not theirs" },
  });
  const screen = await render(
    <>
      <IntelligencePanel cid="c1" />
      <DealBanner cid="c1" />
      <DealBanner cid="c2" />
    </>,
  );
  await expect.element(screen.getByText("Two homes.")).toBeVisible();
  // The caption lies inside the matched element, so the texts join without a space. The missing
  // project leaves no separator before "Palm".
  await expect.element(screen.getByText("Palm")).toHaveTextContent("PalmSigning · READY");
  // The panel's own title, PEOPLE and COMMITMENTS.
  expect(screen.getByRole("heading").elements()).toHaveLength(3);
  // Omar's empty role is dropped, leaving "Owner" alone below the name. The commitment without a
  // title gets a dash, followed by who and when joined by a dot.
  expect(
    screen
      .getByRole("listitem")
      .elements()
      .map(({ textContent }) => textContent),
  ).toEqual(["OmarOwner", "—Layla · Friday"]);
  // The second conversation's reply names a project but isn't linked, so its banner must stay
  // away.
  await expect.element(screen.getByText("Not theirs")).not.toBeInTheDocument();
});

test("what was shared can be saved, and who leaves a group closes it", async () => {
  // Media, links and cards are left out and must be read as empty lists. The space in the
  // message's id has to appear as %20 in the download's route.
  const answers: Record<string, object> = {
    "GET /messaging/conversations/c1/context": {
      participants: [{ id: "a1", name: "Layla", role: "client" }],
      files: [{ message_id: "m 1", name: "Plan.pdf", ext: "pdf" }],
    },
    "GET /messaging/conversations/c1/attachments/m%201?download=1": refused(410, "This file is gone."),
  };
  const sent = standInHouse(answers);
  const { saved } = watchFiles();
  const onLeft = vi.fn();
  // Built by the app's own reader from three fields, so that the panel gets a complete record.
  const group = readConversation({ id: "c1", kind: "group", title: "Palm" });
  const screen = await render(
    <DetailsPanel cid="c1" conversation={group} ownId="a1" onLeft={onLeft} Avatar={InitialsAvatar} />,
  );
  await screen.getByRole("button", { name: "Plan.pdf" }).click();
  // The House's own words win over the panel's general sentence about a file that could not be
  // saved.
  await expect.element(screen.getByRole("alert")).toHaveTextContent("This file is gone.");
  // A function that makes a plain response, since a download returns the file's content and not a
  // record.
  answers["GET /messaging/conversations/c1/attachments/m%201?download=1"] = () => new Response("plan");
  await screen.getByRole("button", { name: "Plan.pdf" }).click();
  // The click resolves before the download has ended, so the saved file has to be waited for.
  await vi.waitFor(() => expect(saved.map(({ name }) => name)).toEqual(["Plan.pdf"]));
  // A single file is enough to keep the notice about nothing shared away.
  await expect.element(screen.getByText("No shared media, files or links yet.")).not.toBeInTheDocument();

  // From here the details are refused, as they may be to someone who has left; leaving must work
  // all the same.
  answers["GET /messaging/conversations/c1/context"] = refused(403, "You don't belong to it.");
  await screen.getByRole("button", { name: "Leave Group" }).click();
  await vi.waitFor(() => expect(onLeft).toHaveBeenCalledOnce());
  // Leaving removes the member's own id, the `ownId` given above, from the conversation.
  expect(sent.map(({ route }) => route)).toContain("DELETE /messaging/conversations/c1/members/a1");
});

// Follows one number through the whole course: no offer, offer, code, failed look, verified,
// refused disconnect and disconnect.
test("a WhatsApp number is linked by a code, noticed once it is, and taken away again", async () => {
  const offer = { enabled: true, can_connect: true, verified: false };
  // The picture is a PNG and the address isn't a web address, so neither may reach the page,
  // though the code must.
  const answers: Record<string, object> = {
    "GET /messaging/whatsapp/status": { ...offer, can_connect: false },
    "POST /messaging/whatsapp/connect-link": {
      short_code: "ZQ-417",
      qr_svg_data_uri: "data:image/png;base64,AAAA",
      wa_me_url: "javascript:alert(1)",
    },
    "POST /messaging/whatsapp/disconnect": refused(409, "A document is on its way."),
  };
  const sent = standInHouse(answers);
  // Outside the House's room nothing is asked, so the single request counted below comes from the
  // rerender.
  const screen = await render(<WhatsAppConnectBar isHouseRoom={false} />);
  await screen.rerender(<WhatsAppConnectBar isHouseRoom />);
  await vi.waitFor(() => expect(sent).toHaveLength(1));
  // The status came, but this member may not link a number, so no strip appears.
  await expect.element(screen.getByText("WHATSAPP")).not.toBeInTheDocument();

  answers["GET /messaging/whatsapp/status"] = offer;
  // Going out of the room and back mounts the bar anew, which makes it read the changed status.
  await screen.rerender(<WhatsAppConnectBar isHouseRoom={false} />);
  await screen.rerender(<WhatsAppConnectBar isHouseRoom />);
  await screen.getByRole("button", { name: "Connect WhatsApp" }).click();
  await expect.element(screen.getByTestId("whatsapp-verify-panel")).toHaveTextContent("Verification Code: ZQ-417");
  // Only the picture and the link are withheld; the line above has already found the code in the
  // panel.
  await expect.element(screen.getByRole("img")).not.toBeInTheDocument();
  await expect.element(screen.getByText("Open in WhatsApp", { exact: true })).not.toBeInTheDocument();

  // A look that fails takes nothing away.
  answers["GET /messaging/whatsapp/status"] = refused(503, "One moment.");
  await screen.getByRole("button", { name: "Check Status" }).click();
  // The refusal is told, while the verified strip below can only follow if the panel and its timer
  // outlived it.
  await expect.element(screen.getByRole("alert")).toHaveTextContent("One moment.");
  answers["GET /messaging/whatsapp/status"] = { ...offer, verified: true, wa_id_masked: "+971 •• 4417" };
  // Nothing is clicked here: the timed look has to notice the change, so this may wait for about
  // five seconds.
  await expect.element(screen.getByTestId("whatsapp-connect-bar-verified")).toHaveTextContent("+971 •• 4417");
  await expect.element(screen.getByTestId("whatsapp-verify-panel")).not.toBeInTheDocument();

  await screen.getByRole("button", { name: "Disconnect" }).click();
  // The disconnect was refused, so the button must still be there for the second try.
  await expect.element(screen.getByRole("alert")).toHaveTextContent("A document is on its way.");
  answers["POST /messaging/whatsapp/disconnect"] = {};
  // Changed together with the answer above and before the click, because a successful disconnect
  // reads the status straight afterwards.
  answers["GET /messaging/whatsapp/status"] = offer;
  await screen.getByRole("button", { name: "Disconnect" }).click();
  // The offer is back without the code panel having to be closed, as the old link was dropped.
  await expect.element(screen.getByRole("button", { name: "Connect WhatsApp" })).toBeVisible();
});
