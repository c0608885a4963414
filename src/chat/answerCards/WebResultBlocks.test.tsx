import { afterEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { hear } from "../../shell/houseEvents";
import { WebResultBlocks } from "./WebResultBlocks";

const payload = (...blocks: object[]) => ({ kind: "web_results", blocks });
const external = (members: object) => payload({ kind: "external", ...members });
const field = (value: unknown) => ({ value, rung: "stated" });
const picture = (name: string) => ({ type: "image", title: name, url: `https://pictures.example/${name}.jpg` });

afterEach(() => {
  vi.unstubAllGlobals();
});

test("each search is shown once, and no answer past its time", async () => {
  const found = (run_id: string | undefined, title: string) => ({ kind: "external", run_id, properties: [{ title }] });
  const answer = (answer_markdown: string, expires_at: unknown) => ({ kind: "google", answer_markdown, expires_at });
  const results = [
    payload(found("r1", "First"), answer("Expired", "2026-12-22T09:59:59Z"), answer("Current", "2026-12-22T10:00:01Z")),
    payload(found("r1", "Again"), found("r2", "Second"), found(undefined, "Third"), answer("Undated", "soon")),
    { kind: "other" },
  ];
  const now = Date.parse("2026-12-22T10:00:00Z");
  const screen = await render(<WebResultBlocks results={results} now={now} />);
  const text = screen.container.textContent;
  for (const shown of ["First", "Second", "Third", "Current", "Undated"]) expect(text).toContain(shown);
  for (const hidden of ["Again", "Expired"]) expect(text).not.toContain(hidden);

  await screen.rerender(<WebResultBlocks results={payload(answer("Expired", "2026-12-21"))} now={now} />);
  expect(screen.container).toBeEmptyDOMElement();
});

test("listings can be compared, and result pages are links to look further", async () => {
  const properties = [
    { title: "Quay flat", price: "AED 2m", area: "1,000 sq ft", citation_n: 4 },
    { price_note: "Ask the agent", fields: { beds: field(0), location: field("Al Barsha") } },
    { title: "All flats", enrichment: "results_page", url: "https://www.homes.example/flats" },
  ];
  const citations = [{ n: 4, url: "https://news.example/quay" }];
  const onMessage = vi.fn();
  const screen = await render(
    // biome-ignore lint/a11y: stands for the message around the cards
    <div onClick={onMessage}>
      <WebResultBlocks results={external({ properties, citations })} />
    </div>,
  );
  const card = screen.getByRole("group", { name: "External listing — public web, not verified by Zorv Qent" });
  expect(card.getByRole("article").elements()).toHaveLength(2);
  await expect
    .element(card.getByRole("link", { name: "All flats · Browse on homes.example" }))
    .toHaveAttribute("href", "https://www.homes.example/flats");

  await page.viewport(414, 400);
  await card.getByRole("button", { name: "Compare Side-by-Side (2)" }).click();
  await expect.element(card.getByRole("table")).toBeInViewport();
  const rows = card.getByRole("row");
  await expect.element(rows.nth(1)).toHaveTextContent("Quay flatAED 2,000,0001,000 sq ft (92.9 m²)");
  await expect.element(rows.nth(1).getByRole("link")).toHaveAttribute("href", "https://news.example/quay");
  await expect.element(rows.nth(2)).toHaveTextContent("Listing 2Al Barsha · StudioAsk the agent———");
  await card.getByRole("button", { name: "Hide Comparison" }).click();
  await expect.element(card.getByRole("table")).not.toBeInTheDocument();
  expect(onMessage).not.toHaveBeenCalled();
});

test("a photo that doesn't load gives way to the next; all of them open in the lightbox", async () => {
  const property = { title: "Quay flat", image: picture("lead").url, gallery_refs: [1, 0, 7, "0"] };
  const gallery = [picture("hall"), { ...picture("lead"), title: "The same" }];
  const screen = await render(<WebResultBlocks results={external({ properties: [property], gallery })} />);
  const photos = screen.getByRole("button", { name: "View photos: Quay flat" });
  const tried = new Set<string>();
  screen.container.addEventListener("error", ({ target }) => tried.add((target as HTMLImageElement).src), true);
  await expect.element(photos).toHaveTextContent("Image unavailable");
  expect([...tried]).toEqual(expect.arrayContaining([picture("hall").url]));

  const button = photos.element() as HTMLButtonElement;
  button.click();
  await expect.element(screen.getByRole("dialog", { name: "hall" })).toHaveTextContent("2 / 2");
  await userEvent.keyboard("{Escape}");
  await expect.element(photos).toHaveFocus();
});

test("nothing unsafe becomes a link, a picture or a player", async () => {
  const url = "https://192.168.1.4/x";
  const record = {
    title: "Name",
    type: "image",
    url,
    origin_url: "javascript:alert(1)",
    source_url: "http://a.example",
  };
  const results = external({
    properties: [
      { ...record, image: url },
      { ...record, gallery_refs: [0], enrichment: "results_page" },
    ],
    portal_sources: [record],
    gallery: [record],
    videos: [{ ...record, type: "video", thumbnail_url: url, player: "file" }],
    documents: [record],
    citations: [record],
  });
  const answer = payload({ kind: "google", answer_markdown: "Rents rose[1]", citations: [record] });
  const screen = await render(<WebResultBlocks results={[results, answer]} />);
  await expect.element(screen.getByRole("article")).toHaveTextContent("No photo");
  expect(screen.container.querySelectorAll("[href], [src], [srcdoc]")).toHaveLength(0);
});

test("an answer carries its sources, and its search suggestions can't reach the page", async () => {
  const block = {
    kind: "google",
    answer_markdown: "## Rents\n**Up** by 6%[1][2]",
    citations: [{ url: "https://www.news.example/rents" }, { title: "A forum" }],
    search_entry_point: { rendered_content: "<a href='https://search.example'>rents</a>" },
  };
  const screen = await render(<WebResultBlocks results={payload(block)} />);
  const card = screen.getByRole("group", { name: "Google Search grounded answer" });
  await expect.element(card.getByRole("heading", { name: "Rents" })).toBeVisible();
  await expect
    .element(card.getByRole("link", { name: "[1]" }))
    .toHaveAttribute("href", "https://www.news.example/rents");
  await expect.element(card.getByRole("link", { name: "news.example", exact: true })).toBeVisible();
  expect(card.getByRole("link").elements()).toHaveLength(2);
  const frame = card.getByTitle("Google Search suggestions");
  await expect.element(frame).toHaveAttribute("sandbox", "allow-popups allow-popups-to-escape-sandbox");
  await expect
    .element(frame)
    .toHaveAttribute("srcdoc", `<base target="_blank">${block.search_entry_point.rendered_content}`);
});

test("follow-ups and the House's own listings reach the surface and the page, not the message around them", async () => {
  const property = { id: "ZQ-7", title: "Frond K 14", fields: { price: field(38_500_000) } };
  const results = [
    external({ follow_up_suggestions: [" ", "And rents?"] }),
    payload({ kind: "house", properties: [property] }),
  ];
  const told = vi.fn();
  const stops = [
    hear("zorv:chat-followup", (detail) => told("page", detail)),
    hear("zorv:open-house-property", (detail) => told("page", detail)),
  ];
  const screen = await render(
    // biome-ignore lint/a11y: stands for the message around the cards
    <div onClick={() => told("message")}>
      <WebResultBlocks
        results={results}
        onFollowUp={(suggestion) => told("surface", suggestion)}
        onSelectHouseProperty={(listing) => told("surface", listing)}
      />
    </div>,
  );
  await screen.getByRole("button", { name: "And rents?" }).click();
  // Anywhere on the card will do.
  await screen.getByText("No photo").click({ force: true });
  expect(told.mock.calls).toEqual([
    ["surface", "And rents?"],
    ["page", { prompt: "And rents?" }],
    ["surface", property],
    ["page", property],
  ]);
  for (const stop of stops) stop();
});

test("a video plays here in a page of its own, and on its site when the page is framed", async () => {
  const video = {
    type: "video",
    index: 3,
    title: "Tour",
    url: "https://films.example/7",
    player: "vimeo",
    video_id: "7",
  };
  const results = external({ videos: [video], properties: [{ title: "Quay flat", video_refs: [3] }] });
  const framed = await render(<WebResultBlocks results={results} />);
  await expect.element(framed.getByRole("link", { name: "Open video on films.example: Tour" })).toBeVisible();
  await expect.element(framed.getByRole("article").getByRole("link", { name: "Video" })).toBeVisible();
  await framed.unmount();

  vi.stubGlobal("parent", window);
  const screen = await render(<WebResultBlocks results={results} />);
  await screen.getByRole("article").getByRole("button", { name: "Play video: Tour" }).click();
  await expect
    .element(screen.getByRole("dialog", { name: "Tour" }).getByTitle("Tour"))
    .toHaveAttribute("src", "https://player.vimeo.com/video/7?dnt=1");
});
