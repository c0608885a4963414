import { afterEach, expect, test, vi } from "vitest";
import { type AtFilter, searchContext } from "./contextSearch";

afterEach(() => {
  vi.unstubAllGlobals();
});

/** Answers each address by its path and notes what was asked. */
function answerWith(answers: Record<string, () => Response>) {
  const asked: string[] = [];
  vi.stubGlobal("fetch", async (address: string) => {
    asked.push(address);
    return answers[new URL(address).pathname]?.() ?? new Response(null, { status: 404 });
  });
  return asked;
}

const search = (filter: AtFilter, query = "") =>
  searchContext({ apiBase: "https://house.example", token: "t", kinds: "vault,note", query, filter });

test("each filter asks for its own records", async () => {
  const asked = answerWith({ "/workspace/context-search": () => Response.json([]) });
  for (const filter of ["all", "property", "vault", "zip"] as const) await search(filter, "a&b");
  expect(asked.map((address) => address.split("?")[1])).toEqual([
    "q=a%26b&kinds=vault%2Cnote&limit=16",
    "q=a%26b&kinds=property&limit=16",
    "q=a%26b&kinds=vault&limit=16",
    "q=a%26b&kinds=vault&vault_filter=zip&limit=16",
  ]);
});

test("records are shown with what is known of them, and left out without an id", async () => {
  const items = [
    { id: 7, kind: "Property", name: "Frond K 14", subtitle: "Palm Jumeirah" },
    { id: "d1", category: "Title deed", size: 1536, badge: "deed" },
    { id: "d2", title: "Plan", subtitle: "PDF, 1.5 KB", size: 1536 },
    { title: "Nameless" },
    { id: null },
  ];
  answerWith({ "/workspace/context-search": () => Response.json({ items }) });
  expect(
    (await search("all")).map(({ kind, id, title, subtitle, badge }) => [kind, id, title, subtitle, badge]),
  ).toEqual([
    ["property", "7", "Frond K 14", "Palm Jumeirah", "PROPERTY"],
    ["vault", "d1", "d1", "Title deed · 1.5 KB", "DEED"],
    ["vault", "d2", "Plan", "PDF, 1.5 KB", "VAULT"],
  ]);
});

test("a refused search falls back to the vault's documents, whatever the filter", async () => {
  const documents = [{ doc_id: "d1", filename: "Deed.pdf", category: "Title deed" }, { title: "Nameless" }];
  const asked = answerWith({ "/documents/search": () => Response.json({ documents }) });
  const found = await search("property", "deed");
  expect(found.map(({ kind, id, title, badge }) => [kind, id, title, badge])).toEqual([
    ["vault", "d1", "Deed.pdf", "VAULT"],
  ]);
  expect(asked[1]).toBe("https://house.example/documents/search?q=deed&limit=14");
  answerWith({});
  await expect(search("all")).rejects.toThrow();
});
