import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { storeToken } from "../../session/sessionStore";
import { heldAnswer, refused, standInHouse } from "../../session/standInHouse";
import { hear, raise } from "../../shell/houseEvents";
import { PropertyDossierShell } from "./PropertyDossierShell";

/**
 * The figures are chosen to be traced: 8,000,000 over 4,000 sq.ft is AED 2,000 a foot. The two
 * notes have different forms, a bare string and a record with author and time.
 */
const property = {
  ref: "ZQ-1",
  title: "Frond K",
  building: "Frond K",
  unit_no: 14,
  price: 8_000_000,
  size_sqft: 4000,
  service_charge_psf: 18.5,
  beds: 0,
  documents: [{ id: "d1", name: "Deed.pdf", doc_type: "title_deed" }],
  notes: ["Quiet", { body: "Sunny", author: "Rana", ts: "2026-01-02" }],
};

/**
 * Exact matters for string names: a loose "M²" would also find "372 m² (4,000 sq.ft)", and "200"
 * would find longer figures.
 */
const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
const tab = (name: string | RegExp) => page.getByRole("tab", { name });

beforeEach(() => storeToken("a.b.c"));
// Puts back globals such as the failing fetch of the offline test, which would otherwise reach the
// tests after it.
afterEach(() => vi.unstubAllGlobals());

const own = { ...property, own: true };
/**
 * Has no reference to save by, so editing depends on the host bringing its own onSaveSpec.
 */
const unnamed = { title: "No reference" };

// Each row is the case, the seat, the props laid over the defaults, and whether an edit button is
// expected. A property in the third place replaces the shared one, because it is spread last.
test.each([
  ["a client doesn't", "client", {}, false],
  ["a client does when the host lets them", "client", { canEdit: true }, true],
  ["the House does", "mlro", {}, true],
  ["a broker doesn't", "brokerage", {}, false],
  ["a broker does with their own", "brokerage", { property: own }, true],
  ["an investor doesn't even with their own", "investor", { property: own }, false],
  ["nobody does without a reference to save it by", "house", { property: unnamed }, false],
  ["unless the host saves it", "house", { property: unnamed, onSaveSpec: vi.fn() }, true],
])("who changes a property: %s", async (_case, audience, given, mayEdit) => {
  standInHouse();
  await render(<PropertyDossierShell property={property} audience={audience} {...given} />);
  // elements() gives an empty list when nothing matches instead of failing, so the same line
  // proves both answers.
  expect(button("✎ EDIT").elements().length > 0).toBe(mayEdit);
});

/**
 * One marker in all confidential texts lets a single search find a leak from whichever field it
 * came.
 */
const secret = (what: string) => `Secret ${what}`;
/**
 * Holds the same kinds of fact at the top level and inside provenance, since either could reach
 * the page. The valuation is a number and can't carry the marker, so it is looked for by its
 * digits.
 */
const confidential = {
  ...property,
  own: true,
  is_mine: true,
  from_chat: true,
  channel: "agent",
  source: { org_name: secret("org"), seat: secret("seat"), channel: "broker" },
  org_name: secret("org"),
  source_seat: secret("seat"),
  source_url: secret("page"),
  raw_source_description: secret("text"),
  seller_name: secret("seller"),
  client_id: secret("client"),
  client_name: secret("client name"),
  agent_id: secret("agent"),
  agent_name: secret("agent name"),
  house_valuation: 7_654_321,
  provenance: {
    owner_seller: { label: secret("owner"), client_key: secret("key"), resolved: true },
    original_source: { label: secret("source"), org_name: secret("org") },
    assigned_agent: { name: secret("name"), account_id: secret("account") },
    ingestion_channel: { label: secret("channel") },
  },
};

// The last row is a seat nobody knows: it must be told as little as a client, not as much as the
// House.
test.each([
  ["house", true],
  ["client", false],
  ["agent", false],
  ["broker", false],
  ["developer", false],
  ["investor", false],
  ["unheard of", false],
])("owner, source and agent reach the House alone: %s", async (audience, mayKnow) => {
  standInHouse();
  const heard: unknown[] = [];
  const stop = hear("zq:active-listing-context", (context) => void heard.push(context));
  const given = { property: confidential, audience, onOpenClient: vi.fn(), onOpenAgent: vi.fn() };
  const { container } = await render(<PropertyDossierShell {...given} />);
  // The source text is folded away at first. For the other seats there is no such button, and a
  // click would wait for it in vain.
  if (mayKnow) await button("▶ SHOW ORIGINAL SOURCE PROVENANCE").click();
  // The markup is searched rather than the text, so names in attributes count too. It is gathered
  // tab by tab, because a section may leave the page when another is opened.
  let shown = container.innerHTML;
  for (const name of ["Media & Floor Plans", "Documents (1)", "Qent Intelligence", "Notes & Actions"]) {
    await tab(name).click();
    shown += container.innerHTML;
  }
  stop();
  // Five facts the House must really see. Comparing the list, not a single flag, shows which one
  // is missing when this fails.
  const known = ["owner", "source", "name", "channel", "text"].map((what) => shown.includes(secret(what)));
  expect(known).toEqual(known.map(() => mayKnow));
  // For the other seats this covers the confidential texts not among the five, and the heading of
  // the source text.
  expect(/Secret|SOURCE PROVENANCE/.test(shown)).toBe(mayKnow);
  // What the page is told is held to a stricter rule than what is shown: the House's valuation may
  // be in it, but the marked names may not, even for the House.
  expect(JSON.stringify(heard).includes("7654321")).toBe(mayKnow);
  expect(JSON.stringify(heard)).not.toContain("Secret");
});

test("by the square metre sizes show and are typed in metres, and are kept in feet", async () => {
  const sent = standInHouse();
  const view = await render(<PropertyDossierShell property={property} audience="house" />);
  await expect.element(page.getByText("AED 2,000 / sqft")).toBeVisible();
  await button("M²").click();
  // 2,000 a foot times about 10.7639 square feet to the metre is 21,527.8, shown as 21,528.
  await expect.element(page.getByText("AED 21,528 / m²")).toBeVisible();
  await button("372 m² (4,000 sq.ft)").click();
  await expect.element(page.getByLabelText("Built-Up Area (m²)")).toHaveValue(371.61);
  // Saved without typing. Turning the rounded 371.61 back would give about 3,999.98, yet the first
  // body below must be the 4,000 that was there.
  await button("SAVE").click();
  await button("SQ.FT").click();
  await button("4,000 sq.ft (372 m²)").click();
  // The unit changes while the field is open. Its label changes with it, and as the label is its
  // key, the field starts anew and closed instead of taking feet for metres.
  await button("M²").click();
  await expect.element(page.getByLabelText("Built-Up Area (m²)")).not.toBeInTheDocument();
  // 18.5 a foot is 199.13 a metre.
  await button("199.13").click();
  await page.getByLabelText("Service Charge (AED/m²)").fill("200");
  await button("SAVE").click();
  await expect.element(button("200")).toBeVisible();
  // A copy with equal values counts as the same record, so the saved 200 stays.
  await view.rerender(<PropertyDossierShell property={{ ...property }} audience="house" />);
  await expect.element(button("200")).toBeVisible();
  // One changed value makes it another record: the host's version takes over, and 18.5 shows as
  // 199.13 again.
  await view.rerender(<PropertyDossierShell property={{ ...property, beds: 2 }} audience="house" />);
  await expect.element(button("199.13")).toBeVisible();
  // Two requests and no third: the edit cut off by the unit switch sent nothing. 200 a metre is
  // kept as 18.5806 a foot.
  expect(sent.filter(({ route }) => route.startsWith("PATCH")).map(({ body }) => body)).toEqual([
    { size_sqft: 4000 },
    { service_charge_psf: 18.5806 },
  ]);
});

// The record comes with tenancy_status alone. Unless that is cleared after the save, "Let" would
// go on showing over "Vacant".
test("a saved tenancy shows in place of what another name told", async () => {
  standInHouse();
  await render(<PropertyDossierShell property={{ ...property, tenancy_status: "Let" }} audience="house" />);
  await button("Let").click();
  await page.getByLabelText("Tenancy Status").fill("Vacant");
  await button("SAVE").click();
  await expect.element(button("Vacant")).toBeVisible();
});

test("the page hears which property is open, and the conversation turns its tabs", async () => {
  standInHouse();
  const heard: (string | undefined)[] = [];
  // A withdrawn context arrives as null and is noted as undefined.
  const stop = hear("zq:active-property-context", (context) => void heard.push(context?.title));
  const onTabChange = vi.fn();
  const onBack = vi.fn();
  const given = { audience: "client", onTabChange, onBack };
  const view = await render(<PropertyDossierShell property={property} {...given} />);
  await view.rerender(<PropertyDossierShell property={{ ...property, unit_no: "Unit 15" }} {...given} />);
  // The undefined in the middle is the first context being withdrawn before the second is told. 14
  // becomes "Unit 14", while "Unit 15" isn't given the word twice.
  expect(heard).toEqual(["Frond K · Unit 14", undefined, "Frond K · Unit 15"]);
  raise("zq:listings-detail-command", { section: "request_documents" });
  await expect.element(tab("Documents (1)")).toHaveAttribute("aria-selected", "true");
  // Not a tab and not "back", so it must change nothing; that is why onTabChange is expected just
  // once below.
  raise("zq:listings-detail-command", { action: "make_offer" });
  raise("zq:listings-detail-command", { action: "back" });
  expect(onTabChange.mock.calls).toEqual([["documents"]]);
  expect(onBack).toHaveBeenCalledOnce();
  // The host here doesn't take the dossier away, so this undefined comes from going back itself.
  expect(heard.at(-1)).toBeUndefined();
  stop();
});

test("documents, notes and the host's own tabs", async () => {
  const sent = standInHouse({ "POST /notes": { id: "N1" } });
  const onOpenDocument = vi.fn();
  // A number as id, though tabs are compared as strings.
  const extraTabs = [{ id: 7, label: "Lease", badge: 2, render: () => "Until May" }];
  const given = { property, onOpenDocument, extraTabs };
  const view = await render(<PropertyDossierShell {...given} defaultTab="documents" />);
  await button(/Deed.pdf/).click();
  expect(onOpenDocument).toHaveBeenCalledWith("d1", property.documents[0]);
  await tab("Lease · 2").click();
  await expect.element(page.getByText("Until May")).toBeVisible();
  await tab("Notes & Actions").click();
  // The spaces around the words must be gone from what is sent and shown.
  await page.getByRole("textbox", { name: "Note" }).fill(" Call back ");
  // Leaves and returns before recording: the draft has to survive its tab being taken off the
  // page.
  await tab("Lease · 2").click();
  await tab("Notes & Actions").click();
  await button("Record Note").click();
  await tab("Lease · 2").click();
  // The open tab disappears with the host's list, and the dossier must fall back to the overview.
  await view.rerender(<PropertyDossierShell {...given} extraTabs={[]} />);
  await expect.element(tab("Overview")).toHaveAttribute("aria-selected", "true");
  await tab("Notes & Actions").click();
  await expect.element(page.getByText("Call back")).toBeVisible();
  expect(sent.filter(({ route }) => route === "POST /notes")).toMatchObject([
    { body: { body: "[Frond K · Unit 14 · ZQ-1] Call back", link: { id: "ZQ-1" } } },
  ]);
  const notes = page
    .getByRole("listitem")
    .elements()
    .map((note) => note.textContent);
  // The note just written comes before those of the record. textContent joins the note and its
  // small print without a space, hence "SunnyRana".
  expect(notes).toEqual([expect.stringMatching(/^Call backSESSION NOTE · /), "Quiet", "SunnyRana · 2026-01-02"]);
});

test("photographs show as they come, one of them enlarged; the House sees the vault's", async () => {
  // A function, since the body of a Response can be read once only and each request needs a fresh
  // one.
  const drawing = () =>
    new Response('<svg xmlns="http://www.w3.org/2000/svg" width="40" height="30"/>', {
      headers: { "Content-Type": "image/svg+xml" },
    });
  standInHouse({ "GET /a.svg?w=480": drawing, "GET /b.svg?w=480": refused(404, "Gone"), "GET /a.svg?w=1600": drawing });
  const media = {
    ...property,
    media_urls: ["/a.svg", { url: "/b.svg", role: "floor_plan" }],
    vaultMedia: [{ id: "v1" }],
  };
  // never fits any type, which lets one method stand for the whole client.
  const docApi = { contentBlob: async () => drawing().blob() } as never;
  const view = await render(
    <PropertyDossierShell property={media} audience="client" docApi={docApi} defaultTab="media" />,
  );
  await button(/PHOTO 1 · ENLARGE/).click();
  await expect.element(page.getByRole("heading", { name: "PHOTOGRAPH PREVIEW" })).toBeVisible();
  await button("Close Preview").click();
  // Two pictures were given, but the one answered with 404 offers nothing to enlarge.
  expect(button(/ENLARGE/).elements()).toHaveLength(1);
  await view.rerender(<PropertyDossierShell property={media} audience="house" docApi={docApi} activeTab="media" />);
  await vi.waitFor(() => expect(view.container.querySelector("[data-media-tile=v1]")).not.toBeNull());
  expect(button(/ENLARGE/).elements()).toEqual([]);
  // Without docApi the vault's picture can't be fetched, so even the House gets the ordinary
  // photographs.
  await view.rerender(<PropertyDossierShell property={media} audience="house" activeTab="media" />);
  await expect.element(button(/PHOTO 1 · ENLARGE/)).toBeVisible();
});

test("the evidence is worked out anew once, and what the House can't do is told", async () => {
  // Holds the reply back until give is called, which leaves time to see the button disabled.
  const reply = heldAnswer();
  const route = "POST /partner/zorv-listings/ZQ-1/intelligence/refresh";
  const sent = standInHouse({ [route]: reply.answer });
  await render(<PropertyDossierShell property={property} defaultTab="intelligence" />);
  await expect.element(page.getByText("FRESHNESS: LIVE INDEX")).toBeVisible();
  await button("REFRESH INTEL").click();
  await expect.element(button("REFRESHING…")).toBeDisabled();
  reply.give({ institutional_intel: { ai_intelligence_summary: "Sought after" } });
  await expect.element(page.getByText("Sought after")).toBeVisible();
  await expect.element(page.getByText("Intelligence updated")).toBeVisible();
  expect(sent.filter((request) => request.route === route)).toHaveLength(1);
  // fetch rejects with a TypeError when there is no network. The summary from the first refresh
  // must stay on the page.
  vi.stubGlobal("fetch", async () => Promise.reject(new TypeError("offline")));
  await button("REFRESH INTEL").click();
  await expect.element(page.getByText("Refresh pending")).toBeVisible();
  await expect.element(page.getByText("Sought after")).toBeVisible();
});

test("a record that isn't there yet, or can't be had", async () => {
  const onRetry = vi.fn();
  const view = await render(<PropertyDossierShell loading />);
  await expect.element(page.getByText("Loading property records and institutional intelligence...")).toBeVisible();
  // The new props leave loading out; while it is set, the error wouldn't be shown.
  await view.rerender(<PropertyDossierShell error="Gone" onRetry={onRetry} />);
  await expect.element(page.getByRole("alert")).toHaveTextContent("Gone");
  await button("Retry").click();
  expect(onRetry).toHaveBeenCalledOnce();
});

test("what was released to one member alone is no listing: nothing to share, to value anew or to be available", async () => {
  standInHouse();
  const given = { property: { ...property, status: "viewed" }, audience: "client" };
  const view = await render(<PropertyDossierShell {...given} />);
  // Six alternatives, and the set drops repeats, so a size of 6 proves that each one is there to
  // begin with. Otherwise their absence below would prove nothing.
  const listed = /AVAILABILITY|VIEWED|Share|REFRESH INTEL|ZORV QENT LISTING|marketed/g;
  expect(new Set(view.container.textContent?.match(listed)).size).toBe(6);
  await view.rerender(<PropertyDossierShell {...given} isPrivate hidesRepresentation />);
  expect(view.container.textContent).not.toMatch(listed);
  // A member's own home that is for sale is the House's listing all the same.
  await view.rerender(<PropertyDossierShell {...given} isPrivate />);
  expect(view.container.textContent).toMatch(/ZORV QENT LISTING/);
  expect(view.container.textContent).not.toMatch(/Share|REFRESH INTEL/);
});

test("a plot has no bedrooms but facts of its own, and the study of what could be built on it", async () => {
  standInHouse();
  // Still carries beds: 0 from the shared property, so the missing "Bedrooms" comes from its being
  // land.
  const plot = { ...property, property_type: "Plot", plot_sqft: 9000, far: 1.2 };
  await render(<PropertyDossierShell property={plot} audience="client" isPrivate />);
  await expect.element(page.getByRole("tab", { name: "EPISTEMIC AUDIT" })).toBeVisible();
  await expect.element(page.getByText("Plot Size (sq.ft)")).toBeVisible();
  expect(page.getByText("Bedrooms").elements()).toEqual([]);
});
