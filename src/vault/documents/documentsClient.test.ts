import { afterEach, expect, test, vi } from "vitest";
import { type DocApi, makeDocApi } from "./documentsClient";

const house = vi.fn<(address: string, options: RequestInit) => Response>(() => Response.json({ shares: [] }));
vi.stubGlobal("fetch", async (address: string, options: RequestInit) => house(address, options));

afterEach(() => house.mockReset().mockImplementation(() => Response.json({ shares: [] })));

let token = "";
const api = makeDocApi({ apiBase: "/api", getToken: () => token });
const link = { rel: "certificate_of", target_kind: "deal", target_id: "d 1" };

test.each<[call: (api: DocApi) => Promise<unknown>, request: string, body?: string]>([
  [(api) => api.meta("a/b"), "GET a%2Fb"],
  [(api) => api.contentBlob("1"), "GET 1/content"],
  [(api) => api.contentBlob("1", { preview: true }), "GET 1/content?preview=1"],
  [(api) => api.mediaBlob("a/b", { w: "480" }), "GET a%2Fb/content?w=480"],
  [(api) => api.preview("1"), "GET 1/preview"],
  [(api) => api.downloadBlob("1"), "GET 1/download"],
  [(api) => api.related("1", "2"), "GET related/1/2"],
  [(api) => api.patchMeta("1"), "PATCH 1", "{}"],
  [(api) => api.addLink("1", link), "POST 1/links", JSON.stringify(link)],
  [(api) => api.removeLink("1", link), "DELETE 1/links?rel=certificate_of&target_kind=deal&target_id=d+1"],
  [(api) => api.shareTargets(), "GET share-targets?q="],
  [(api) => api.share("1", { to: ["x"], note: "hi" }), "POST 1/share", '{"to":["x"],"note":"hi"}'],
  [(api) => api.sharedWithMe(), "GET shared-with-me"],
  [(api) => api.sharedByMe(), "GET shared-by-me"],
  [(api) => api.revokeShare("1"), "POST shares/1/revoke", "{}"],
  [(api) => api.revokeShare("1", "sold"), "POST shares/1/revoke", '{"reason":"sold"}'],
])("%s", async (call, request, body) => {
  await call(api);
  const [address = "", options] = house.mock.lastCall ?? [];
  expect(`${options?.method ?? "GET"} ${address.replace("/api/documents/", "")}`).toBe(request);
  expect(options?.body).toBe(body);
});

test("every request carries the session of its moment", async () => {
  token = "t1";
  await api.meta("1");
  token = "t2";
  await api.contentBlob("1");
  token = "";
  await api.meta("1");
  const sent = house.mock.calls.map(([, { headers }]) => new Headers(headers).get("Authorization"));
  expect(sent).toEqual(["Bearer t1", "Bearer t2", null]);
});

test("a refusal carries its status and the House's words, else a sentence", async () => {
  house.mockReturnValueOnce(Response.json({ detail: "Not yours" }, { status: 403 }));
  await expect(api.meta("1")).rejects.toMatchObject({ message: "Not yours", status: 403 });
  house.mockReturnValueOnce(new Response("<html>", { status: 404 }));
  await expect(api.contentBlob("1")).rejects.toMatchObject({
    message: "The House could not complete that request (404).",
    status: 404,
  });
});

test("records related to nothing need no request, and an empty answer to a withdrawal is a success", async () => {
  expect(await api.related("1", "")).toEqual([]);
  expect(house).not.toHaveBeenCalled();
  house.mockReturnValueOnce(new Response(null, { status: 204 }));
  await expect(api.revokeShare("1")).resolves.toBeUndefined();
});

test.each([{ ext: "html" }, { ext: ".HTML" }, { name: "Preview.html" }, { title: "Preview.html" }])(
  "%j is known for a page",
  async (record) => {
    house.mockReturnValueOnce(Response.json(record));
    expect(await api.meta("1")).toMatchObject({ ext: "html" });
  },
);

test("a document's record is read leniently", async () => {
  house.mockReturnValueOnce(
    Response.json({
      name: "deed.pdf",
      size: "12",
      updated_at: 5,
      permitted: { download: true },
      relationships: [link, 7],
      intel: null,
    }),
  );
  expect(await api.meta("1")).toEqual({
    name: "deed.pdf",
    ext: "pdf",
    size: 12,
    updated_at: 5,
    permitted: { download: true },
    relationships: [link, { rel: "", target_kind: "", target_id: "" }],
  });
});
