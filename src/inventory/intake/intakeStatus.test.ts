/*
 * Pins down which intake status is derived from a listing's fields, and which field wins when
 * several speak.
 */
import { expect, test } from "vitest";
import { deriveIntakeStatus } from "./intakeStatus";

/**
 * A source with 0 photographs makes this partially_imported although it is live. Each variation
 * below changes one field, and land, unwanted photographs or an unknown count all give submitted.
 */
const live = { status: "live", source_url: "https://homes.example/1", photo_count: 0 };

test.each([
  [undefined, "draft_created"],
  [{ intake_status: "queued" }, "queued"],
  [live, "partially_imported"],
  [{ ...live, asset_class: "land" }, "submitted"],
  [{ ...live, import_photos: false }, "submitted"],
  [{ ...live, photo_count: undefined }, "submitted"],
  [{ media_status: "processing", import_error: "Gone" }, "import_failed"],
  [{ media_status: " Processing ", status: "live" }, "media_processing"],
  [{ photos: [], warnings: ["Walled"], status: "draft" }, "partially_imported"],
  [{ photos: [], status: "draft" }, "draft_created"],
  [{ media: [{ role: "floor_plan" }], url: "x", status: "ready_for_review" }, "partially_imported"],
])("%j is %s", (listing, status) => {
  // An import error outweighs media in progress, case and outer spaces are ignored, and a lone
  // floor plan doesn't count as a photograph.
  expect(deriveIntakeStatus(listing)).toBe(status);
});
