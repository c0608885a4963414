import { afterEach, beforeEach, expect, test } from "vitest";
import { readWords } from "../files/readWords";
import { openTestHouse, type TestHouse } from "../testHouse";

let house: TestHouse;
beforeEach(async () => {
  house = await openTestHouse();
});
afterEach(() => house.close());

const messages = [
  { who: "You", text: '=SUM(1+1) & <b>"bold"</b>' },
  {
    who: "The House",
    text: `# Two homes\n- **Heron Tower**, café\n\n${"A long answer about the sea. ".repeat(400)}The end.`,
  },
];

test.each(["pdf", "docx", "xlsx"])("a transcript as %s holds every word that was said", async (format) => {
  const headers = { authorization: `Bearer ${await house.signIn("ZQ-LAYLA-FAMILY")}` };
  const payload = { format, title: "Homes by the sea / 2026", messages };
  const reply = await house.app.inject({ method: "POST", url: "/api/export/chat", headers, payload });
  expect(reply.headers["content-disposition"]).toBe(`attachment; filename="homes-by-the-sea-2026.${format}"`);
  const words = (await readWords(format, reply.rawPayload)).replace(/\s+/g, " ");
  for (const part of ['=SUM(1+1) & <b>"bold"</b>', "Two homes", "Heron Tower", "café", "The end."]) {
    expect(words).toContain(part);
  }
  expect(words.split("A long answer about the sea.")).toHaveLength(401);
});
