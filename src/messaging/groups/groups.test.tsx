import { afterEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { storeToken } from "../../session/sessionStore";
import { heldAnswer, refused, standInHouse } from "../../session/standInHouse";
import { takeRequests } from "../../shell/houseEvents";
import { watchFiles } from "../../ui/files/watchFiles";
import { memberConversations, OWN } from "../conversations/conversationList";
import { readConversation } from "../conversations/conversationRecords";
import { GroupCreateModal } from "./GroupCreateModal";
import { GroupManageSection } from "./GroupManageSection";
import { MessageCard } from "./MessageCard";
import { cardRows, readSharedCard } from "./sharedCard";

afterEach(() => vi.unstubAllGlobals());

const card = (ctype: string, snapshot: object) => readSharedCard({ ctype, ref_id: "R-1", snapshot });

// In the first card Building falls away because it equals the community, Beds because 0 counts as
// none, and Asking because "9" is text, not a number. 1536 bytes are 1.5 KB, shown as 2 KB. The
// type "__proto__" is no own key of the row table, so it yields no rows instead of something
// inherited from Object.prototype.
test.each([
  [card("property", { building: "Marina", community: "Marina", beds: 0, ask_price: "9" }), { Community: "Marina" }],
  [
    card("property", { building: "Cayan", community: "Marina", size_sqft: 1200, ask_price: 2500000, status: "live" }),
    { Building: "Cayan", Community: "Marina", Size: "1200 sqft", Asking: "AED 2,500,000", Status: "LIVE" },
  ],
  [card("document", { ext: "ZIP", size: 1536 }), { Type: "ZIP ARCHIVE", Size: "2 KB" }],
  [card("__proto__", { ext: "pdf" }), {}],
])("the rows of a card, %#", (given, rows) => {
  expect(Object.fromEntries(cardRows(given))).toEqual(rows);
});

test("a card whose id leads elsewhere leads nowhere, and its name reads as it is", async () => {
  // ".." would climb out of the document's path, so readSharedCard turns it into an empty id.
  // U+202E is the right-to-left override, which would make "fdp.exe" read as "exe.pdf"; the title
  // must show the letters in their real order.
  const given = { ctype: "document", ref_id: "..", snapshot: { label: "deed\u202efdp.exe", ext: ["pdf"] } };
  const screen = await render(<MessageCard card={readSharedCard(given)} />);
  await expect.element(screen.getByRole("heading")).toHaveTextContent("deedfdp.exe");
  expect(screen.getByRole("button").query()).toBeNull();
});

test("a home opens where the page shows homes; elsewhere the address leads to it", async () => {
  const screen = await render(<MessageCard card={card("property", { label: "Villa 7" })} />);
  const asked: string[] = [];
  // While this taker is registered the click's event is cancelled, so openSharedListing returns
  // before it touches the address.
  const stop = takeRequests("zq:open-listing", ({ listingId }) => void asked.push(listingId));
  const before = window.location.href;
  await screen.getByTestId("message-card-view-listing").click();
  expect([asked, window.location.href]).toEqual([["R-1"], before]);
  stop();
  await screen.getByTestId("message-card-view-listing").click();
  expect(new URL(window.location.href).searchParams.get("listing_id")).toBe("R-1");
  window.history.replaceState(null, "", before);
});

test("a paper is saved under its name and ending, and a refusal is told", async () => {
  const answers: Record<string, object> = { "GET /documents/R-1/download": refused(403, "Not yours.") };
  standInHouse(answers);
  const { saved } = watchFiles();
  const screen = await render(<MessageCard card={card("document", { label: "Title deed", ext: "PDF" })} />);
  await screen.getByTestId("message-card-download-doc").click();
  await expect.element(screen.getByTestId("message-card-status")).toHaveTextContent("Not yours.");
  answers["GET /documents/R-1/download"] = () => new Response("deed");
  await screen.getByTestId("message-card-download-doc").click();
  // The label doesn't end in ".pdf", so the ending is added just as the snapshot spells it: "Title
  // deed" and "PDF" make "Title deed.PDF".
  await vi.waitFor(() => expect(saved.map(({ name }) => name)).toEqual(["Title deed.PDF"]));
});

const account = (account_id: string, name: string, role: string) => ({ account_id, name, role, label: role });

test("a group takes one client at most where the House says so, and keeps what was entered when it is refused", async () => {
  storeToken("own");
  const answers: Record<string, object> = {
    "GET /messaging/group-candidates?q=&scope=external": {
      accounts: [account("A-1", "Lina", "client"), account("A-2", "Omar", "client"), account("A-3", "Sara", "agent")],
      max_clients_per_group: 1,
    },
    "POST /messaging/conversations": refused(403, "Groups are closed today."),
  };
  const sent = standInHouse(answers);
  const onCreated = vi.fn();
  const screen = await render(<GroupCreateModal open onClose={() => {}} onCreated={onCreated} />);
  await screen.getByTestId("group-candidate-A-1").click();
  // A-1 already fills the limit of 1, so choosing a second client is refused with a message,
  // whereas the agent A-3 can still be added.
  await screen.getByTestId("group-candidate-A-2").click();
  await expect.element(screen.getByTestId("group-create-error")).toHaveTextContent(/at most one client/);
  await screen.getByTestId("group-candidate-A-3").click();
  await screen.getByTestId("group-create-title").fill(" Palm deal ");
  await screen.getByTestId("group-create-submit").click();
  await expect.element(screen.getByTestId("group-create-error")).toHaveTextContent("Groups are closed today.");

  // Nothing is chosen or typed again before the second submit, so the body checked below shows
  // that the refusal left the form as it was.
  answers["POST /messaging/conversations"] = { id: "C-9" };
  await screen.getByTestId("group-create-submit").click();
  await vi.waitFor(() => expect(onCreated).toHaveBeenCalledExactlyOnceWith("C-9"));
  expect(sent.at(-1)?.body).toEqual({
    kind: "group",
    new_group: true,
    org_scope: false,
    title: "Palm deal",
    members: ["A-1", "A-3"],
  });
});

test("a group whose answer was lost isn't made twice, and one of that name from before doesn't stand for it", async () => {
  storeToken("own");
  const list = [{ id: "C-1", title: "Palm deal" }];
  // Until this turns true the POST creates nothing; afterwards it adds C-2 but still answers
  // without an id, as if the reply had been lost.
  let isMade = false;
  const sent = standInHouse({
    "GET /messaging/group-candidates?q=&scope=external": { accounts: [account("A-1", "Lina", "client")] },
    "GET /messaging/conversations": () => [...list],
    "POST /messaging/conversations": () => {
      if (isMade) list.push({ id: "C-2", title: "Palm deal" });
      return {};
    },
  });
  // Reading the list first makes C-1 known as a group from before, which keeps it from being taken
  // for the new one.
  await memberConversations.read(OWN);
  const onCreated = vi.fn();
  const screen = await render(<GroupCreateModal open onClose={() => {}} onCreated={onCreated} />);
  await screen.getByTestId("group-candidate-A-1").click();
  await screen.getByTestId("group-create-title").fill("Palm deal");
  const submit = screen.getByTestId("group-create-submit");
  const made = () => sent.filter(({ route }) => route.startsWith("POST")).length;
  // In the first round nothing is made, and C-1 alone must not pass for the new group. In the
  // second C-2 is made, but its answer is empty, so the form reports a failure again.
  for (const times of [1, 2]) {
    await submit.click();
    await vi.waitFor(() => expect(made()).toBe(times));
    await expect.element(screen.getByTestId("group-create-error")).toHaveTextContent("The House did not answer.");
    await expect.element(submit).toBeEnabled();
    isMade = true;
  }
  // Now the list holds C-2, which wasn't there before, so it is taken as the result and the count
  // of POSTs stays at 2.
  await submit.click();
  await vi.waitFor(() => expect(onCreated).toHaveBeenCalledExactlyOnceWith("C-2"));
  expect(made()).toBe(2);
});

test("nobody from outside can be chosen for a group of the member's organisation", async () => {
  storeToken("own");
  const team = heldAnswer();
  standInHouse({
    "GET /messaging/group-candidates?q=&scope=external": {
      accounts: [account("A-1", "Lina", "client")],
      org_scope_available: true,
      can_create_org_group: true,
      org_name: "Palm",
    },
    "GET /messaging/group-candidates?q=&scope=org": team.answer,
  });
  const screen = await render(<GroupCreateModal open onClose={() => {}} onCreated={() => {}} />);
  await expect.element(screen.getByTestId("group-candidate-A-1")).toBeVisible();
  await screen.getByRole("button", { name: "Palm Team" }).click();
  await expect.element(screen.getByText("Loading participants…")).toBeVisible();
  expect(screen.getByTestId("group-candidate-A-1").query()).toBeNull();
  team.give({ accounts: [account("A-4", "Noor", "client")] });
  await expect.element(screen.getByTestId("group-candidate-A-4")).toBeVisible();
});

test("only who administers a group changes it; anybody may leave", async () => {
  const sent = standInHouse();
  const group = readConversation({ id: "C-1", kind: "group", title: "Palm" });
  const context = {
    participants: [
      { id: "A-1", name: "Lina", member_role: "admin" },
      { id: "A-2", name: "Omar" },
    ],
  };
  const onLeft = vi.fn();
  // The same section is rendered for either member: A-1 has the admin role, while A-2 has no role
  // given and so gets no field to rename the group.
  const view = (ownId: string) => (
    <GroupManageSection
      conversation={group}
      context={context}
      ownId={ownId}
      onReload={async () => {}}
      onLeft={onLeft}
    />
  );
  const screen = await render(view("A-1"));
  await screen.getByRole("button", { name: "Add Participant" }).click();
  await expect.element(screen.getByText("Type a name to find somebody else.")).toBeVisible();
  await screen.getByLabelText("Filter people").fill("Zoe");
  await expect.element(screen.getByText("No matching participants.")).toBeVisible();
  await screen.getByRole("button", { name: "Make Admin" }).click();
  await vi.waitFor(() => expect(sent.at(-1)).toMatchObject({ body: { role: "admin" } }));
  expect(sent.at(-1)?.route).toBe("PATCH /messaging/conversations/C-1/members/A-2");

  await screen.rerender(view("A-2"));
  await expect.element(screen.getByTestId("group-rename-input")).not.toBeInTheDocument();
  // Leaving is the removal of one's own membership, so the DELETE names A-2, the viewer.
  await screen.getByTestId("group-leave-btn").click();
  await vi.waitFor(() => expect(onLeft).toHaveBeenCalledOnce());
  expect(sent.at(-1)?.route).toBe("DELETE /messaging/conversations/C-1/members/A-2");
});
