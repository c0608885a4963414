import { expect, test } from "vitest";
import { disposalBody, firstDocuments, firstEntry, sellDraftOf, withAssetClass } from "./disposalIntake";

test.each([
  ["I want to sell my office", "commercial"],
  ["A villa on a plot", "land"],
  ["Sell the flat", "residential"],
  ["Open the form", undefined],
])("'%s' asks for the form of %s", (draft, asset_class) => {
  expect(sellDraftOf({ draft })?.asset_class).toBe(asset_class);
});

test("the form begins with what the short draft holds, its price and its deed's number too", () => {
  const typed = { community: "JLT", expectation_aed: "4500000", title_deed_ref: "1/2024", notes: "Of the chat" };
  expect(firstEntry(typed)).toMatchObject({ ...typed, asset_class: "residential", notes: "" });
  // "retail_shop" is a kind itself, so it becomes the subtype, and the expectation is copied into
  // the asking price.
  expect(firstEntry({ ...typed, asset_class: "retail_shop" })).toMatchObject({
    commercial_subtype: "retail_shop",
    ask_price: "4500000",
  });
});

test("it takes twenty documents, and the deed once", () => {
  const docs = Array.from({ length: 25 }, (_, at) => ({ id: `d${at}`, name: "Paper" }));
  // The papers alone reach the limit, so the deed added after them is cut off again.
  expect(firstDocuments({ docs, deed_node_id: "d30" }).map(({ id }) => id)).toEqual(
    docs.slice(0, 20).map(({ id }) => id),
  );
  expect(firstDocuments({ docs: docs.slice(0, 2), deed_node_id: "d1" })).toHaveLength(2);
  expect(firstDocuments({ docs: docs.slice(0, 1), deed_node_id: "d9" }).at(-1)).toEqual({
    id: "d9",
    title: "Title deed",
  });
});

test("only a commercial asset is sent with commercial fields, and only with those of its kind", () => {
  const home = {
    ...firstEntry({ asset_class: "villa", community: "Meydan" }),
    unit_no: "7",
    expectation_aed: "9000000",
  };
  // The change empties `unit_no`, picks "office" and copies 9000000 into `ask_price`.
  const office = { ...withAssetClass(home, "commercial"), building_grade: "Prime", room_keys_count: "80" };
  expect(disposalBody(office, [], "d1")).toMatchObject({
    ...{ asset_class: "commercial", commercial_subtype: "office", building_grade: "Prime", unit_no: "" },
    ...{ ask_price: "9000000", expectation_aed: "9000000", deed_node_id: "d1" },
  });
  expect(disposalBody(office, [], "")).not.toHaveProperty("room_keys_count");
  // The entry still holds the commercial values here; `disposalBody` has to leave them out.
  const villa = disposalBody(withAssetClass(office, "villa"), [{ id: "d2", title: "Plan" }], "");
  expect(villa).toMatchObject({ asset_class: "villa", community: "Meydan", doc_node_ids: ["d2"] });
  for (const name of ["commercial_subtype", "building_grade", "ask_price", "deed_node_id"]) {
    expect(villa).not.toHaveProperty(name);
  }
});
