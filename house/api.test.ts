import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { findSeatByCode } from "./accounts";
import { openApi } from "./api";
import { openTestHouse } from "./testHouse";

// By then members and listings are written.
vi.mock("./conversations/seedHistory", async (original) => {
  const { seedHistory } = await original<typeof import("./conversations/seedHistory")>();
  const interrupted = () => {
    throw new Error("The House was interrupted.");
  };
  return { seedHistory: vi.fn(seedHistory).mockImplementationOnce(interrupted) };
});

test("a House that was interrupted on its first day opens the next time", async () => {
  const folder = mkdtempSync(join(tmpdir(), "house-data-"));
  const dataFile = join(folder, "house.db");
  await expect(openApi(dataFile)).rejects.toThrow("interrupted");
  const { house, close } = await openApi(dataFile);
  expect(findSeatByCode(house.store, "ZQ-LAYLA-FAMILY")).toBeDefined();
  await close();
  rmSync(folder, { recursive: true });
});

// Houses on people's machines know their data by these names: under another one it would come a second time.
const namesOfOpeningData = [
  "members",
  "history",
  "homeRequests",
  "notes",
  "shares",
  "sharedInChats",
  "disposals",
  "corporate",
  "clientRecords",
  "managedProperties",
  "managedBook",
];

test("a House with data from before opens with that data, nothing in it twice", async () => {
  const folder = mkdtempSync(join(tmpdir(), "house-data-"));
  const dataFile = join(folder, "house.db");
  const opened = async () => {
    const { house, close } = await openApi(dataFile);
    const records = house.store.all("select kind, id from records order by position");
    const known = namesOfOpeningData.filter((name) => house.store.readSetting(`seed ${name}`));
    await close();
    return { records, known };
  };
  const first = await opened();
  expect(first.known).toEqual(namesOfOpeningData);
  expect(await opened()).toEqual(first);
  rmSync(folder, { recursive: true });
});

test("members read on when nothing can be written any more", async () => {
  const { house, signIn, get, post, close } = await openTestHouse();
  const token = await signIn("ZQ-LAYLA-FAMILY");
  house.store.createTables("pragma query_only = on");
  expect((await get("/workspace/save-targets", token)).status).toBe(200);
  const silent = vi.spyOn(console, "error").mockImplementation(() => {});
  expect((await post("/workspace/save", { name: "a", format: "txt", content: "b" }, token)).status).toBe(500);
  silent.mockRestore();
  house.store.createTables("pragma query_only = off");
  await close();
});
