import { afterEach, expect, it, vi } from "vitest";
import { searchPlacesApi } from "./searchPlaces";

afterEach(() => vi.unstubAllGlobals());

function answer(body: BodyInit | null, status = 200) {
  const fetch = vi.fn(async (_address: string, _request: RequestInit) => new Response(body, { status }));
  vi.stubGlobal("fetch", fetch);
  return fetch;
}

it("asks for eight places and reads what is known of each", async () => {
  const fetch = answer(
    JSON.stringify({
      results: [
        { id: 7, name: "Orla Café", rating: "4.5", ratings: 120, types: ["cafe", null], address: "Pier 2", lat: 25.1 },
        { id: "p8", name: "Kite Beach" },
      ],
    }),
  );

  const places = await searchPlacesApi("https://house.example/api", "seat-token", "quiet café, Marina");

  const [address, request] = fetch.mock.calls[0] ?? [];
  expect(address).toBe("https://house.example/api/workspace/places/search");
  expect(request).toMatchObject({
    method: "POST",
    headers: { "Content-Type": "application/json", Authorization: "Bearer seat-token" },
    body: JSON.stringify({ query: "quiet café, Marina", max: 8 }),
  });
  expect(places).toEqual([
    { id: "7", name: "Orla Café", rating: 4.5, ratings: 120, types: ["cafe"], address: "Pier 2", lat: 25.1 },
    { id: "p8", name: "Kite Beach", types: [], address: "" },
  ]);
});

it("finds nothing in a reply without results", async () => {
  answer("{}");
  await expect(searchPlacesApi("", "seat-token", "gym")).resolves.toEqual([]);
});

it("names the status of a refusal", async () => {
  answer(null, 503);
  await expect(searchPlacesApi("", "seat-token", "gym")).rejects.toThrow("places 503");
});
