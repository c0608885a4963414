/*
 * Checks which panel a request opens for each seat, from the event's detail or a notification to
 * the finished descriptor. Requests without a role are answered with the client's panels. The
 * tables compare strictly where stray members matter and loosely where a row names only what it is
 * about. The last test tells the page which panels it has, and that stays set for whatever runs
 * after it in this file.
 */
import { describe, expect, it, test } from "vitest";
import { setPageViews } from "./pageViews";
import type { OpenPanelRequest } from "./panelRequest";
import { resolveWorkspacePanel } from "./panelResolver";

const custom = (key: string, title: string, details = {}) => ({ type: "custom", key, title, ...details });

describe("a client's request opens", () => {
  // A title that only repeats the panel's name gives way to the panel's own, and others are
  // trimmed. "vw-88" is no listing's id, so it is dropped, while a `ref` beside it is used.
  // "constructor" and "__proto__" exist on plain objects, so a careless alias lookup would find
  // something; they must end at the notices like other unknown names.
  it.each<[OpenPanelRequest, object]>([
    [{ id: "Deal-Room" }, custom("deals", "Deal Rooms")],
    [{ id: "deals", title: "deals" }, custom("deals", "Deal Rooms")],
    [{ id: "deals", title: " My rooms " }, custom("deals", "My rooms")],
    [{ id: "re-intel" }, custom("re_intelligence", "Real Estate Intelligence & Management")],
    [{ id: "tenancy", subTab: "lab", title: "Rents" }, custom("re_intelligence", "Rents", { subTab: "lab" })],
    [{ id: "investment_lab", title: "Lab" }, custom("re_intelligence", "Lab", { subTab: "lab" })],
    [{ id: "zqlistings", entity_id: "vw-88" }, custom("zqlistings", "Zorv Qent Listings")],
    [
      { id: "zqlistings", entity_id: "VW-88", filters: { ref: "DH-1" }, query: "marina" },
      custom("zqlistings", "Zorv Qent Listings", { entity_id: "DH-1", filters: { ref: "DH-1" }, query: "marina" }),
    ],
    [{ id: "sell", filters: { sign_request_id: "SR-1" } }, custom("signatures", "Signatures", { entity_id: "SR-1" })],
    [
      { id: "sell", entity_id: "DP-4", filters: { sign_request_id: "SR-1", action: "reupload" } },
      custom("portfolio", "Portfolio · Disposals", { entity_id: "DP-4", focus_action: "deed_followup" }),
    ],
    [{ id: "documents" }, { type: "doc-search", title: "Vault Documents", query: "" }],
    [
      { id: "documents", filters: { doc_id: "D-7" } },
      custom("account", "Account · Identity & KYC", {
        entity_id: "D-7",
        focus_section: "kyc",
        highlight_doc_id: "D-7",
      }),
    ],
    [{ id: "discover", entity_id: "inv-3" }, custom("invitations", "Private Invitations", { entity_id: "inv-3" })],
    [
      { id: "messages", filters: { tab: "email", thread_id: "T-1", conversation_id: "C-1" } },
      custom("email", "Email", {
        initialTab: "email",
        entity_id: "T-1",
        filters: { tab: "email", thread_id: "T-1", conversation_id: "C-1" },
      }),
    ],
    [{ id: "constructor" }, custom("notices", "notices")],
    [{ id: "__proto__" }, custom("notices", "notices")],
  ])("%j", (detail, panel) => {
    // Strict equality also fails on members that are present but undefined, so a descriptor has to
    // leave out what it has no value for.
    expect(resolveWorkspacePanel({ detail })).toStrictEqual(panel);
  });
});

describe("a notification opens its panel", () => {
  // The link "/sell/DP-4?x=1" loses its query, then "sell" names the panel and "DP-4" the record.
  // The record is decoded, so "RM%2F7" becomes "RM/7". A panel or record that the notification
  // names itself comes before the link's, and filters that are mere text count as none.
  it.each<[string, object, object]>([
    [
      "that its link names",
      { deep_link: "/sell/DP-4?x=1" },
      custom("portfolio", "Portfolio · Disposals", { entity_id: "DP-4" }),
    ],
    ["on the record of the link", { deep_link: "/deals/RM%2F7" }, custom("deals", "Deal Rooms", { entity_id: "RM/7" })],
    [
      "rather than that of its link",
      { target_panel_id: "rooms", deep_link: "/sell/DP-4", entity_id: "RM-1" },
      custom("deals", "Deal Rooms", { entity_id: "RM-1" }),
    ],
    [
      "whatever form its filters have",
      { surface: "portfolio", target_filters: "all" },
      custom("portfolio", "portfolio"),
    ],
  ])("%s", (_, notif, panel) => {
    expect(resolveWorkspacePanel({ detail: { notif } })).toStrictEqual(panel);
  });

  it("unless nothing in it names one", () => {
    // "RM-1" has no prefix that belongs to a desk, so the record can't supply the panel's name as
    // "AL-5" does for staff below.
    expect(resolveWorkspacePanel({ detail: { notif: { title: "Good morning" }, entity_id: "RM-1" } })).toBeNull();
  });

  it("on an id as it stands where its link isn't written properly", () => {
    // A lone percent sign is no valid escape and can't be decoded. The notification is given
    // beside the detail here, not inside it, which has to work as well.
    expect(resolveWorkspacePanel({ notif: { deep_link: "/deals/100%" } })).toMatchObject({ entity_id: "100%" });
  });
});

// A record's id can outweigh the name: "HS-1" takes an admin from messages to the submissions, and
// "CRF-2" a broker from deals to the referrals, though not from email. The role is read without
// regard to case or outer spaces. For the mlro the word "disposals" in the notification's body
// picks the panel, and for the client's corporate services the event picks the tab.
test.each<[string, OpenPanelRequest, object]>([
  ["investor", { id: "lp", event_type: "LP.request.approved" }, custom("requests", "Capital Requests")],
  ["investor", { id: "lp" }, custom("tickets", "House Desk")],
  [
    "broker",
    { id: "deals", entity_id: "CRF-2" },
    custom("corpreferrals", "Corporate Referrals", { entity_id: "CRF-2" }),
  ],
  ["broker", { id: "email", entity_id: "CRF-2" }, { key: "email" }],
  ["developer", { id: "research" }, custom("reports", "reports")],
  ["agent", { id: "deals", entity_type: "corporate_mandate" }, custom("agentcorporate", "Corporate Services")],
  [
    " STAFF ",
    { entity_id: "AL-5" },
    custom("house_submissions", "THE BOOK · SUBMISSIONS", {
      entity_id: "AL-5",
      filters: { listing_id: "AL-5", queue_mode: "agent" },
    }),
  ],
  [
    "admin",
    { id: "messages", entity_id: "HS-1" },
    custom("house_submissions", "THE BOOK · SUBMISSIONS", { entity_id: "HS-1", filters: { submission_id: "HS-1" } }),
  ],
  ["desk", { id: "submissions" }, custom("house_submissions", "THE BOOK · SUBMISSIONS")],
  ["mlro", { id: "assistant", notif: { title: "3 open", body: "disposals" } }, custom("house_disposals", "3 open")],
  ["capital", { id: "deals" }, custom("deals", "Deal Rooms")],
  [
    "client",
    { id: "corporate_services", entity_type: "corporate_mandate", event_type: "corporate_proposal.sent" },
    { key: "corporate_services", subTab: "proposals" },
  ],
  [
    "client",
    { id: "corporate_services", entity_type: "corporate_mandate", event_type: "corporate_milestone.done" },
    { key: "corporate_services", subTab: "projects" },
  ],
])("for the seat %j, %j opens that seat's panel", (role, detail, panel) => {
  expect(resolveWorkspacePanel({ role, detail })).toMatchObject(panel);
});

test("a panel that the page has opens under its own key, whatever else that may mean", () => {
  const keyOf = (id: string) => resolveWorkspacePanel({ detail: { id } });
  // Nobody has said yet what the page has, so no key counts as its own and both names go through
  // the client's tables.
  expect([keyOf("tax_desk"), keyOf("assets")]).toMatchObject([{ key: "notices" }, { key: "portfolio" }]);
  setPageViews(["tax_desk", "assets"]);
  // "Tax-Desk" is lowered to "tax-desk" and found as "tax_desk" once its hyphen is replaced.
  // "assets" now stays itself instead of leading to the portfolio.
  expect([keyOf("Tax-Desk"), keyOf("assets")]).toMatchObject([{ key: "tax_desk" }, { key: "assets" }]);
});
