import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { storeToken } from "../../session/sessionStore";
import { refused, standInHouse } from "../../session/standInHouse";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { clearPropertyHeroThumbCache, loadHeroThumb, resolveHeroThumbUrl } from "./heroThumbs";
import { PropertyHeroThumb } from "./PropertyHeroThumb";
import { resolvePropertyTypeCode } from "./propertyTypeCode";

const svg = '<svg xmlns="http://www.w3.org/2000/svg" width="4" height="3"/>';
const photo = () => new Response(svg, { headers: { "Content-Type": "image/svg+xml" } });
const contentBlob = vi.fn(async () => new Blob([svg], { type: "image/svg+xml" }));
const source = { nodeId: "", mediaUrl: "", docApi: { contentBlob } };
const MEDIA = "/client/zorv-listings/R-1/media/0";

beforeEach(() => {
  storeToken("a.b.c");
  clearPropertyHeroThumbCache();
  contentBlob.mockClear();
});
afterEach(() => vi.unstubAllGlobals());

test.each([
  [MEDIA, `/api${MEDIA}?w=480`],
  [`/api${MEDIA}?a=1#top`, `/api${MEDIA}?a=1&w=480#top`],
  [`${MEDIA}?w=90`, `/api${MEDIA}?w=90`],
  ["/zorv-listings/media/0", "/api/zorv-listings/media/0"],
  [" https://cdn.example/1.jpg?q=/zorv-listings/1/media/ ", "https://cdn.example/1.jpg?q=/zorv-listings/1/media/"],
  ["data:image/png,x", "data:image/png,x"],
  ["  ", ""],
])("the address of %s is %s", (url, address) => {
  expect(resolveHeroThumbUrl(url, "/api/")).toBe(address);
});

test("the codes of kinds are tried in their order", () => {
  const types = ["Penthouse Villa", "Town House", "twnh", "Mansion", "Island Apartment", "Hotel", "3 BR", "2-BR", ""];
  expect(types.map(resolvePropertyTypeCode).join(" ")).toBe("PNTH TWNHS TWNHS VILLA PLOT COMM APT APT UNIT");
});

test("a server without small pictures is asked for the whole one, then the vault", async () => {
  const sent = standInHouse({
    [`GET ${MEDIA}?w=480&x=1`]: refused(400, "no sizes"),
    [`GET ${MEDIA}?x=1`]: photo,
    "GET /gone.jpg": refused(404, "Gone"),
  });
  const found = await loadHeroThumb({ ...source, mediaUrl: `${MEDIA}?w=480&x=1`, nodeId: "n1" });
  expect(found).toMatchObject({ status: "ready", ownedBlob: true });
  expect(contentBlob).not.toHaveBeenCalled();
  expect(await loadHeroThumb({ ...source, mediaUrl: "/gone.jpg", nodeId: "n1" })).toMatchObject({ status: "ready" });
  expect(contentBlob).toHaveBeenCalledExactlyOnceWith("n1");
  expect(sent).toHaveLength(3);
});

test("another server gets no session, and its picture shows by its address when it can't be read", async () => {
  const asked = vi.fn(async (_address: string, _request: RequestInit) => Promise.reject(new TypeError("blocked")));
  vi.stubGlobal("fetch", asked);
  const elsewhere = "https://cdn.example/1.jpg";
  expect(await loadHeroThumb({ ...source, mediaUrl: elsewhere })).toMatchObject({ objectUrl: elsewhere });
  expect(await loadHeroThumb({ ...source, mediaUrl: "http://cdn.example/1.jpg" })).toMatchObject({ status: "failed" });
  await loadHeroThumb({ ...source, mediaUrl: "/1.jpg" });
  expect(asked.mock.calls.map(([address, { headers }]) => [address, headers])).toEqual([
    [elsewhere, {}],
    ["http://cdn.example/1.jpg", {}],
    [`${API_BASE_URL}/1.jpg`, { Authorization: "Bearer a.b.c" }],
  ]);
});

test("what was loaded for one session is gone in the next", async () => {
  const revoked = vi.spyOn(URL, "revokeObjectURL");
  const { objectUrl } = await loadHeroThumb({ ...source, nodeId: "n1" });
  const pending = loadHeroThumb({ ...source, nodeId: "n2" });
  storeToken("d.e.f");
  await loadHeroThumb({ ...source, nodeId: "n1" });
  expect(revoked).toHaveBeenCalledWith(objectUrl);
  expect((await pending).status).toBe("failed");
  expect(contentBlob).toHaveBeenCalledTimes(3);
});

test("a failed picture shows the kind of property, and is asked for again after a while", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
  try {
    let isThere = false;
    const sent = standInHouse({ "GET /1.jpg": () => (isThere ? photo() : refused(500, "Down")) });
    const picture = <PropertyHeroThumb mediaUrl="/1.jpg" alt="Frond K" community="Palm" propertyType="Villa" />;
    const view = await render(picture);
    const thumb = page.getByTestId("property-hero-thumb");
    await expect.element(thumb).toHaveAttribute("data-thumb-state", "placeholder");
    await expect.element(page.getByRole("img", { name: "Frond K (Palm) (VILLA placeholder)" })).toBeVisible();
    await vi.advanceTimersByTimeAsync(15_010);
    // Another view tries just before this one would.
    await loadHeroThumb({ ...source, mediaUrl: "/1.jpg" });
    isThere = true;
    await view.rerender(picture);
    await vi.advanceTimersByTimeAsync(14_000);
    expect(sent).toHaveLength(2);
    await vi.advanceTimersByTimeAsync(1_100);
    await expect.element(thumb).toHaveAttribute("data-thumb-state", "loaded");
    await expect.element(page.getByRole("img", { name: "Frond K (Palm)", exact: true })).toBeVisible();
    expect(sent).toHaveLength(3);
  } finally {
    vi.useRealTimers();
  }
});

test("a picture that the cache has let go of is loaded again", async () => {
  const { container } = await render(<PropertyHeroThumb nodeId="n1" docApi={source.docApi} />);
  const image = () => container.querySelector("img");
  await expect.poll(image).not.toBeNull();
  clearPropertyHeroThumbCache();
  image()?.dispatchEvent(new Event("error"));
  await expect.poll(() => contentBlob.mock.calls.length).toBe(2);
  await expect.poll(image).not.toBeNull();
});
