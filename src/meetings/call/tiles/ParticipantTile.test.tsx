/*
 * Plays a drag and then a click on the small picture in a real browser. The stage around the tile
 * keeps the pinned state as a layout would, so the tile changes place and role while the click is
 * still being handled.
 */
import { useState } from "react";
import { expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import type { CallTile } from "../layout/computeCallLayout";
import { ParticipantTile } from "./ParticipantTile";

const tile: CallTile = {
  id: "__me",
  name: "Layla (you)",
  stream: null,
  me: true,
  screen: false,
  sharing: false,
  muted: false,
  camOff: true,
  rearCam: false,
  quality: "good",
};

/** The layout moves whoever is pinned at once. */
function Stage({ onSelect, onPipDrop }: { onSelect: (id: string) => void; onPipDrop: () => void }) {
  const [isPinned, setPinned] = useState(false);
  // Unpinned, the tile covers 290 to 390 across and 200 to 290 down, inside the stage of 400 by
  // 300.
  const rect = isPinned ? { x: 0, y: 0, w: 400, h: 300, z: 1 } : { x: 290, y: 200, w: 100, h: 90, z: 3 };
  return (
    <div data-testid="stage" style={{ position: "relative", width: 400, height: 300 }}>
      <ParticipantTile
        tile={tile}
        rect={{ ...rect, role: isPinned ? "stage" : "pip" }}
        stage={{ width: 400, height: 300 }}
        pinned={isPinned}
        onPipDrop={onPipDrop}
        onSelect={(id) => {
          // Reported before the state changes, so every call is counted, also one that would come
          // after the move.
          onSelect(id);
          setPinned(true);
        }}
      />
    </div>
  );
}

test("a press on the small picture pins it once, though it moves to the stage at once; a drag only drops it", async () => {
  const onSelect = vi.fn();
  const onPipDrop = vi.fn();
  const screen = await render(<Stage onSelect={onSelect} onPipDrop={onPipDrop} />);
  const picture = screen.getByRole("button", { name: "Pin Layla (you)" });
  // From the tile's middle, near (340, 245), to (60, 60) is far beyond the distance that still
  // counts as a press.
  await picture.dropTo(screen.getByTestId("stage"), { targetPosition: { x: 60, y: 60 } });
  expect([onPipDrop.mock.calls.length, onSelect.mock.calls.length]).toEqual([1, 0]);
  await picture.click();
  await expect.element(screen.getByRole("button", { name: "Unpin Layla (you)" })).toBeVisible();
  expect(onSelect).toHaveBeenCalledOnce();
});
