import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { storeToken } from "../../session/sessionStore";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { loadChartLibrary } from "../../ui/charts/chartLibrary";
import type { ChartSpec } from "../../ui/charts/chartSpec";
import { watchFiles } from "../../ui/files/watchFiles";
import { ChartCard } from "./ChartCard";
import { chartCsv } from "./chartFiles";

vi.mock("../../ui/charts/chartLibrary", { spy: true });

const readFile = window.fetch.bind(window);
const fetchMock = vi.fn<typeof fetch>();
const RENTS: ChartSpec = {
  type: "bar",
  title: "Annual rents",
  x: ["Frond K", "Signature"],
  series: [{ name: "Rent", data: [12_500, null] }],
  unit: "AED",
  source: "",
  estimate: false,
};
const PLANS: ChartSpec = {
  ...RENTS,
  type: "stacked_bar",
  title: "",
  series: [...RENTS.series, { name: "Charges", data: [900, 1_000] }],
  source: "Dubai Land Department — registered transactions",
  windowRange: "2026-01 — 2026-03",
  partialMonth: "2026-03",
  missingMonths: ["2025-11", "2025-12"],
};

beforeEach(() => vi.stubGlobal("fetch", fetchMock));
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  fetchMock.mockReset();
});

const drawn = () => expect.poll(() => document.querySelector("canvas")).not.toBeNull();

test.each([
  {
    spec: RENTS,
    types: "BARLINEAREATABLE",
    badge: "SUPPLIED FIGURES",
    source: "Source not stated",
  },
  {
    spec: PLANS,
    types: "BARLINEAREASTACKEDTABLE",
    badge: "REGISTERED DATA",
    source:
      "Source: Dubai Land Department — registered transactions · Window 2026-01 — 2026-03 · 2026-03 is a partial month · no House data for 2025-11, 2025-12",
  },
  {
    spec: { ...RENTS, type: "pie" as const, estimate: true, source: "Registered by the Desk" },
    types: "PIETABLE",
    badge: "ESTIMATE",
    source: "Source: Registered by the Desk · figures are estimates, not House-registered data",
  },
])("$badge: what a chart offers, and what it rests on", async ({ spec, types, badge, source }) => {
  const screen = await render(<ChartCard spec={spec} />);
  await expect.element(screen.getByText(badge, { exact: true })).toBeVisible();
  await expect.element(screen.getByText(source, { exact: true })).toBeVisible();
  const offered = screen
    .getByRole("button")
    .elements()
    .map((button) => button.textContent);
  expect(offered.join("")).toBe(`${types}FULL SIZEPNGCSVSAVE TO VAULT`);
});

test("the table has every figure, and the chart comes back after it", async () => {
  const screen = await render(<ChartCard spec={RENTS} />);
  await drawn();
  await screen.getByRole("button", { name: "TABLE" }).click();
  const rows = screen
    .getByRole("row")
    .elements()
    .map((row) => row.textContent);
  expect(rows).toEqual(["Rent", "Frond K12.5K AED", "Signature— AED"]);
  expect(document.querySelector("canvas")).toBeNull();
  const buttons = screen
    .getByRole("button")
    .elements()
    .map((button) => button.textContent);
  expect(buttons).toEqual(["CHART", "FULL SIZE", "CSV"]);
  await screen.getByRole("button", { name: "CHART" }).click();
  await drawn();
});

test("a chart is filed as a picture and as figures; what failed can be filed again", async () => {
  const screen = await render(<ChartCard spec={RENTS} />);
  await drawn();
  storeToken("seat");
  fetchMock.mockResolvedValueOnce(Response.json({ org: { allow_private: true } }));
  fetchMock.mockResolvedValueOnce(Response.json({ name: "annual-rents.png" }));
  fetchMock.mockResolvedValueOnce(Response.json({ detail: "The vault is full." }, { status: 507 }));
  await screen.getByRole("button", { name: "SAVE TO VAULT" }).click();
  await expect.element(screen.getByRole("alert")).toHaveTextContent("Could not save to the Vault — The vault is full.");

  fetchMock.mockImplementation(async (_address, request) => {
    const { name, format } = JSON.parse(String(request?.body));
    return Response.json({ name: `${name} (2).${format}` });
  });
  await screen.getByRole("button", { name: "SAVE TO VAULT" }).click();
  await expect
    .element(screen.getByRole("status"))
    .toHaveTextContent("Filed to your Vault: annual-rents (2).png + annual-rents (2).csv");
  await expect.element(screen.getByRole("button", { name: "SAVED" })).toBeEnabled();

  const [address, request] = fetchMock.mock.calls[1] ?? [];
  expect(address).toBe(`${API_BASE_URL}/workspace/save`);
  expect(request?.headers).toMatchObject({ Authorization: "Bearer seat" });
  expect(JSON.parse(String(request?.body))).toEqual({
    name: "annual-rents",
    title: "Annual rents",
    format: "png",
    content: expect.stringMatching(/^data:image\/png;base64,.{1000}/),
    source: { surface: "chat", kind: "chat_chart" },
    visibility: "private",
  });

  // Another chart in its place has been filed by nobody.
  await screen.rerender(<ChartCard spec={PLANS} />);
  await expect.element(screen.getByRole("button", { name: "SAVE TO VAULT" })).toBeVisible();
  await expect.element(screen.getByRole("button", { name: "STACKED" })).toHaveAttribute("aria-pressed", "true");
});

test("of two charts with one title, filed one right after the other, both are in the vault", async () => {
  const other = { ...RENTS, series: [{ name: "Rent", data: [14_000, 9_000] }] };
  const filed: string[] = [];
  fetchMock.mockImplementation(async (_address, request) => {
    const { name, format, content } = JSON.parse(String(request?.body ?? "{}"));
    if (format === "csv") filed.push(content.split("\r\n")[1]);
    return Response.json({ name: `${name}.${format}` });
  });
  const screen = await render([RENTS, other].map((spec) => <ChartCard key={chartCsv(spec)} spec={spec} />));
  await expect.poll(() => document.querySelectorAll("canvas").length).toBe(2);
  const buttons = screen.getByRole("button", { name: "SAVE TO VAULT" }).elements();
  for (const button of buttons) (button as HTMLElement).click();
  await expect.poll(() => screen.getByRole("button", { name: "SAVED" }).elements().length).toBe(2);
  expect(filed).toEqual(["Frond K,12500", "Frond K,14000"]);
});

test("downloads are named after the chart", async () => {
  const { saved } = watchFiles();
  const screen = await render(<ChartCard spec={RENTS} />);
  await drawn();
  await screen.getByRole("button", { name: "PNG" }).click();
  await screen.getByRole("button", { name: "CSV" }).click();
  expect(saved.map(({ name }) => name)).toEqual(["annual-rents.png", "annual-rents.csv"]);
  const [picture, figures] = await Promise.all(saved.map(async ({ address }) => (await readFile(address)).blob()));
  expect(picture?.type).toBe("image/png");
  expect((await createImageBitmap(picture as Blob)).width).toBeGreaterThan(100);
  expect(figures?.type).toBe("text/csv");
  const text = new TextDecoder("utf-8", { ignoreBOM: true }).decode(await figures?.arrayBuffer());
  expect(text).toBe(chartCsv(RENTS));
});

test("without the chart library the figures are still there, and another try draws them", async () => {
  vi.mocked(loadChartLibrary).mockRejectedValueOnce(new Error("the network is down"));
  const screen = await render(<ChartCard spec={RENTS} />);
  await expect.element(screen.getByRole("alert")).toHaveTextContent("THE CHART COULD NOT LOAD — the network is down");
  await screen.getByRole("button", { name: "TABLE" }).click();
  await expect.element(screen.getByRole("table")).toBeVisible();
  await screen.getByRole("button", { name: "CHART" }).click();
  await drawn();
  await expect.element(screen.getByRole("alert")).not.toBeInTheDocument();
});

test("where a canvas doesn't give what it shows, a chart's figures are downloaded and no picture, also enlarged", async () => {
  vi.spyOn(CanvasRenderingContext2D.prototype, "getImageData").mockReturnValue(new ImageData(8, 8));
  const screen = await render(<ChartCard spec={RENTS} />);
  await screen.getByRole("button", { name: "FULL SIZE" }).click();
  await expect.element(screen.getByRole("dialog")).toBeVisible();
  const offered = screen
    .getByRole("button")
    .elements()
    .map((button) => button.textContent);
  expect(offered.join("")).toMatch(/FULL SIZECSV.*CLOSECSV$/);
});

test("the enlarged copy closes without touching the card behind it", async () => {
  const screen = await render(<ChartCard spec={RENTS} />);
  await screen.getByRole("button", { name: "FULL SIZE" }).click();
  const copy = screen.getByRole("dialog");
  await copy.getByRole("button", { name: "LINE" }).click();
  await copy.getByRole("button", { name: "CLOSE" }).click();
  await expect.element(copy).not.toBeInTheDocument();
  await expect.element(screen.getByRole("button", { name: "BAR" })).toHaveAttribute("aria-pressed", "true");
});

test("a chart without labels or figures leaves the reply as it is", async () => {
  const screen = await render(<ChartCard spec={{ ...RENTS, x: [] }} />);
  expect(screen.container).toBeEmptyDOMElement();
  await screen.rerender(<ChartCard spec={{ ...RENTS, series: [{ name: "Rent", data: [null, null] }] }} />);
  await expect.element(screen.getByText("There are no figures to draw.")).toBeVisible();
});
