/*
 * Runs saveFile on made-up devices and writes down which ways it took: the sheet for sharing, a
 * download, or one after the other. The devices differ only in a stubbed navigator, and the
 * downloads are caught by watchFiles.
 */
import { afterEach, expect, test, vi } from "vitest";
import { saveFile } from "./saveFile";
import { watchFiles } from "./watchFiles";

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

const IPHONE = "Mozilla/5.0 (iPhone; CPU iPhone OS 17_4 like Mac OS X) AppleWebKit/605.1.15 Mobile/15E148";
const MAC = "Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/605.1.15";

// A closed or still open sheet ends the matter; a refused one leads on to the download, hence
// "shared saved".
test.each([
  ["an iPhone's home screen", { userAgent: IPHONE }, undefined, "shared"],
  ["a sheet that the member closes", { userAgent: IPHONE }, "AbortError", "shared"],
  ["a sheet that is still open", { userAgent: IPHONE }, "InvalidStateError", "shared"],
  ["a press too long ago for the sheet", { userAgent: IPHONE }, "NotAllowedError", "shared saved"],
  ["an iPhone without a sheet", { userAgent: IPHONE, share: undefined }, undefined, "saved"],
  ["an iPhone's browser", { userAgent: IPHONE, standalone: false }, undefined, "saved"],
  ["a Mac's Dock", { userAgent: MAC, maxTouchPoints: 0 }, undefined, "saved"],
])("%s", async (_where, device, failure, outcome) => {
  const { saved } = watchFiles();
  // The call is recorded even when it throws, so "shared" means that the sheet was asked for.
  const share = vi.fn(async (_data: ShareData) => {
    if (failure) throw new DOMException("", failure);
  });
  // The device is spread last and can take `share` away. Calling it then throws a TypeError, which
  // is no DOMException, and the download follows.
  vi.stubGlobal("navigator", { standalone: true, share, ...device });
  await saveFile(new Blob(["Date,AED"], { type: "text/csv" }), "Größe – rents.csv");
  const shared = share.mock.calls.flatMap(([{ files = [] }]) => files);
  expect([...shared.map(() => "shared"), ...saved.map(() => "saved")].join(" ")).toBe(outcome);
  for (const { name } of [...shared, ...saved]) expect(name).toBe("Größe – rents.csv");
  for (const file of shared) expect([file.type, await file.text()]).toEqual(["text/csv", "Date,AED"]);
});
