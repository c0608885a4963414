/*
 * Checks that sendToVault holds the page from the start of a resumable upload until the completing
 * request is answered with an id.
 */
import { afterEach, expect, test, vi } from "vitest";
import { heldAnswer, standInHouse } from "../../session/standInHouse";
import { isPageHeld } from "../../shell/leaveReasons";
import { sendToVault } from "./sendToVault";

afterEach(() => void vi.unstubAllGlobals());

test("the page asks before it goes until a file that travels in parts is in the vault", async () => {
  const complete = heldAnswer();
  standInHouse({
    "POST /workspace/upload-doc/init": { upload_id: "U1", upload_url: "/parts/U1" },
    "POST /workspace/upload-doc/complete": complete.answer,
  });
  // Without forceResumable this one-byte file would go in a single request, where send never calls
  // holdPage.
  const filed = sendToVault(new File(["x"], "plan.pdf"), { forceResumable: true });
  expect(isPageHeld()).toBe(true);
  complete.give({ id: "F1" });
  expect(await filed).toMatchObject({ id: "F1" });
  expect(isPageHeld()).toBe(false);
});
