import { createRef } from "react";
import { expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { SignaturePad } from "./SignaturePad";

const surface = createRef<HTMLCanvasElement>();
const pad = (room: number) => (
  <div style={{ width: room }}>
    <SignaturePad surface={surface} onInk={() => {}} />
  </div>
);

/** Draws a circle around a point of what is shown. */
function drawCircle(x: number, y: number, radius: number) {
  const canvas = surface.current;
  if (!canvas) throw new Error("No surface is there.");
  vi.spyOn(canvas, "setPointerCapture").mockReturnValue();
  const { left, top } = canvas.getBoundingClientRect();
  for (let step = 0; step <= 40; step++) {
    const turn = (step / 20) * Math.PI;
    const place = { clientX: left + x + radius * Math.cos(turn), clientY: top + y + radius * Math.sin(turn) };
    canvas.dispatchEvent(new PointerEvent(step ? "pointermove" : "pointerdown", { bubbles: true, ...place }));
  }
  canvas.dispatchEvent(new PointerEvent("pointerup", { bubbles: true }));
}

/** The sides of all ink in the picture that is signed. */
function ink() {
  const { width = 0, height = 0 } = surface.current ?? {};
  const { data = [] } = surface.current?.getContext("2d")?.getImageData(0, 0, width, height) ?? {};
  const inked = Array.from({ length: width * height }, (_, at) => at).filter((at) => (data[at * 4 + 3] ?? 0) > 100);
  const across = inked.map((at) => at % width).sort((one, other) => one - other);
  const down = inked.map((at) => Math.floor(at / width));
  return { left: across[0], right: across.at(-1), top: down[0], bottom: down.at(-1) };
}

test.each([450, 300])("a circle on a surface %i pixels wide is one in what is signed", async (room) => {
  await render(pad(room));
  drawCircle(100, 60, 40);
  expect(ink()).toEqual({ left: 118, right: 281, top: 38, bottom: 201 });
});

test("on a phone that is turned upright, the whole signature stays in sight and the ink under the finger", async () => {
  const { rerender } = await render(pad(450));
  drawCircle(405, 60, 30);
  const drawn = ink();
  await rerender(pad(300));
  drawCircle(270, 40, 19);
  expect(ink()).toEqual(drawn);
});
