/*
 * One test stores a run of three listings, blanks the images in its row and reads the run back,
 * expecting the pictures it had at first.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { asList, asRecord, asText } from "../../src/session/requests/replyFields";
import { findSeatByCode } from "../accounts";
import { allListings } from "../homes/listings";
import { openTestHouse, type TestHouse } from "../testHouse";
import { findRun, showListings } from "./webRuns";

let house: TestHouse;
beforeAll(async () => {
  house = await openTestHouse();
});
afterAll(() => house.close());

const picturesIn = (results: unknown) =>
  asList(asRecord(asList(asRecord(results).blocks)[0]).properties).map((card) =>
    asText(asRecord(asRecord(card).image).vault_id),
  );

test("a home's card has its picture, also in an answer that was kept without", () => {
  const { store } = house.house;
  const layla = findSeatByCode(store, "ZQ-LAYLA-FAMILY");
  if (!layla) throw new Error("Layla has left");
  const { run_id, web_results } = asRecord(showListings(store, layla, allListings(store).slice(-3)));
  const pictures = picturesIn(web_results);
  expect(pictures.filter(Boolean)).toHaveLength(3);

  // The replacer puts an empty object under each `image` key instead of dropping the key. An empty
  // object is still truthy, so findRun fills it in again; a card without the key would come back
  // as it is.
  const kept = JSON.stringify(web_results, (name, value) => (name === "image" ? {} : value));
  store.run("update web_runs set results = ? where id = ?", kept, asText(run_id));
  expect(picturesIn(findRun(store, layla, asText(run_id)))).toEqual(pictures);
});
