import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { storeToken } from "../../session/sessionStore";
import { heldAnswer, refused, standInHouse } from "../../session/standInHouse";
import { buildCanonicalResourceLink, readSharedItem } from "./canonicalLink";
import { ShareDialog } from "./ShareDialog";
import { formatShareDate, SharedWithMe } from "./SharedWithMe";
import { UniversalShareModal } from "./UniversalShareModal";

const button = (name: string) => page.getByRole("button", { name, exact: true });

beforeEach(() => storeToken("a.b.c"));
afterEach(() => {
  localStorage.clear();
  vi.unstubAllGlobals();
});

const people = [
  { account_id: "A1", name: "Daniel Reyes", label: "Private Client" },
  { account_id: "A2", name: "Yusuf Haddad", label: "Family" },
];

test("a document is shared with chosen people and a written word, and a refusal keeps both", async () => {
  const answers: Record<string, object> = {
    "GET /documents/share-targets?q=": people,
    "POST /documents/D1/share": refused(409, "Daniel has this document already."),
  };
  const sent = standInHouse(answers);
  await render(<ShareDialog nodeId="D1" name="Title deed" seat="client" onClose={() => {}} />);
  await page.getByRole("button", { name: "Daniel Reyes" }).click();
  await expect.element(button("Share")).toBeDisabled();
  await page.getByLabelText("Message (required)").fill("  Before we sign ");
  expect(page.getByText("All agents").query()).toBeNull();
  await page.getByLabelText("Search people").click();
  await userEvent.keyboard("{Enter}");
  expect(sent.filter(({ route }) => route.startsWith("POST"))).toEqual([]);
  await button("Share").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("Daniel has this document already.");

  answers["POST /documents/D1/share"] = { shares: [{ to_name: "Daniel Reyes" }] };
  await button("Share").click();
  await expect.element(page.getByText("Shared with Daniel Reyes.")).toBeVisible();
  await expect.element(button("Share")).toBeDisabled();
  expect(sent.at(-1)?.body).toEqual({ to: ["A1"], note: "Before we sign" });
});

test("the House's own people may share with all agents at once", async () => {
  const sent = standInHouse({ "GET /documents/share-targets?q=": [], "POST /documents/D1/share": { shares: [] } });
  await render(<ShareDialog nodeId="D1" seat="MLRO" onClose={() => {}} />);
  await page.getByRole("checkbox", { name: "All agents" }).click();
  await page.getByLabelText("Message (required)").fill("New rules");
  await button("Share").click();
  await expect.element(page.getByText("Shared.", { exact: true })).toBeVisible();
  expect(sent.at(-1)?.body).toEqual({ to: [], note: "New rules", all_agents: true });
});

test("a share is withdrawn once, and the list says so", async () => {
  const held = heldAnswer();
  const share = { share_id: "S1", node_id: "D1", name: "deed.pdf", to_name: "Daniel", created: "2026-03-05 14:30:00" };
  let revoked = {};
  const sent = standInHouse({
    "GET /documents/shared-by-me": () => [{ ...share, ...revoked }],
    "POST /documents/shares/S1/revoke": held.answer,
  });
  await render(<SharedWithMe />);
  await expect.element(page.getByText("Nothing has been shared with you yet.")).toBeVisible();
  await page.getByRole("tab", { name: "Shared by me" }).click();
  await expect.element(page.getByText("To Daniel · 05 Mar 2026")).toBeVisible();
  await button("Revoke").click();
  await expect.element(button("Revoking…")).toBeDisabled();
  revoked = { revoked_ts: "2026-03-06" };
  held.give({});
  // What is read out then says so, too.
  await expect.element(page.getByRole("listitem").filter({ hasText: "Revoked" })).toHaveFocus();
  expect(button("Revoke").query()).toBeNull();
  expect(sent.filter(({ route }) => route.startsWith("POST"))).toHaveLength(1);
  expect(formatShareDate("yesterday")).toBe("yesterday");
});

test("a card goes into conversations, a letter by e-mail, and what was chosen outlasts another tab", async () => {
  const sent = standInHouse({
    "GET /messaging/share-targets?q=": {
      conversations: [{ conversation_id: "C1", kind: "group", title: "Family", member_count: 3 }],
      accounts: people,
    },
    "POST /messaging/share-chat": { conversation_ids: ["C1", "C2"] },
    "POST /messaging/share-email": () => Promise.reject(new TypeError("Failed to fetch")),
  });
  await render(<UniversalShareModal item={{ listing_id: "ZQ 1", title: "Villa 12" }} onClose={() => {}} />);
  await page.getByRole("button", { name: "Yusuf Haddad" }).click();
  await page.getByRole("button", { name: /^Family/ }).click();
  const chips = page.getByTitle("Remove").elements();
  expect(chips.map(({ textContent }) => textContent?.trim())).toEqual(["Family", "Yusuf Haddad · Family"]);
  await page.getByRole("tab", { name: "Email" }).click();
  await page.getByPlaceholder("Recipient email(s)").fill("daniel@example.com");
  await button("Send Branded Email").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("The House did not answer.");
  // Nobody can look into somebody's mail, so the member decides.
  await button("Send Branded Email").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("This may have gone out already.");
  expect(sent.filter(({ route }) => route === "POST /messaging/share-email")).toHaveLength(1);
  await page.getByRole("tab", { name: "Chat & Groups" }).click();
  await button("Share in Chat").click();
  await expect.element(page.getByText("Shared into 2 conversation(s).")).toBeVisible();
  expect(sent.at(-1)?.body).toMatchObject({ item_kind: "property", item_id: "ZQ 1", conversation_ids: ["C1"] });
});

test("of two people of one name, each chat names the firm", async () => {
  const chat = (conversation_id: string, title = "Omar Haddad") => ({ conversation_id, kind: "dm", title });
  standInHouse({
    "GET /messaging/share-targets?q=": { conversations: [chat("C1"), chat("C2", "Mei Tanaka"), chat("C3")] },
    "GET /messaging/conversations/C1": { members: [{ id: "me" }, { id: "A1" }] },
    "GET /messaging/conversations/C3": { members: [{ id: "A3" }, { id: "me" }] },
    "GET /documents/share-targets?q=Omar%20Haddad": [
      { account_id: "A3", name: "Omar Haddad", label: "Saffron Gate" },
      { account_id: "A1", name: "Omar Haddad", label: "Family Office" },
    ],
  });
  await render(<UniversalShareModal item={{ id: "D1", kind: "document" }} onClose={() => {}} />);
  await button("Omar Haddad Saffron Gate").click();
  await expect.element(page.getByTitle("Remove")).toHaveTextContent("Omar Haddad · Saffron Gate");
  await expect.element(button("Omar Haddad Family Office")).toBeVisible();
  await expect.element(button("Mei Tanaka CHAT")).toBeVisible();
});

test.each([
  [{ listing_id: "ZQ/1" }, { kind: "property", link: `${location.origin}/?listing_id=ZQ%2F1` }],
  [{ kind: "Listing", id: "7" }, { kind: "property" }],
  [
    { kind: "vault", id: 7, name: "All.ZIP" },
    { kind: "document", isArchive: true, link: `${location.origin}/?vault_doc=7` },
  ],
])("%j is shared as %j", (item, shared) => {
  expect(readSharedItem(item)).toMatchObject(shared);
  expect(buildCanonicalResourceLink({ id: "" })).toBe("");
});
