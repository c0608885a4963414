import { afterEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { PickedPicture } from "./PickedPicture";

afterEach(() => vi.restoreAllMocks());

async function photo(name: string, width = 1200): Promise<File> {
  const canvas = new OffscreenCanvas(width, 900);
  canvas.getContext("2d")?.fillRect(0, 0, width, 900);
  return new File([await canvas.convertToBlob({ type: "image/jpeg" })], name, { type: "image/jpeg" });
}

test("a photo is shown small, also after one that was removed or can't be drawn", async () => {
  const pixel = "data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA=";
  const removed = await render(<PickedPicture name="removed" file={await photo("removed.jpg")} dataUrl={pixel} />);
  await removed.unmount();
  const screen = await render(
    <>
      <PickedPicture name="broken" file={new File(["abc"], "broken.jpg", { type: "image/jpeg" })} dataUrl={pixel} />
      <PickedPicture name="photo" file={await photo("photo.jpg")} dataUrl={pixel} />
    </>,
  );
  const heightOf = (name: string) => {
    const picture = screen.getByRole("img", { name }).element();
    return picture instanceof HTMLImageElement && picture.naturalHeight;
  };
  await expect.poll(() => heightOf("photo")).toBe(220);
  expect(heightOf("broken")).toBe(1);
});

test("where a canvas doesn't give what it shows, a photo is shown as it is", async () => {
  vi.spyOn(CanvasRenderingContext2D.prototype, "getImageData").mockReturnValue(new ImageData(8, 8));
  const pixel = "data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA=";
  const screen = await render(<PickedPicture name="photo" file={await photo("photo.jpg")} dataUrl={pixel} />);
  await expect.element(screen.getByRole("img", { name: "photo" })).toHaveAttribute("src", pixel);
});

test("a photo that takes the place of a removed one of the same name shows itself", async () => {
  const screen = await render(<PickedPicture name="image" file={await photo("image.jpg", 1800)} dataUrl="" />);
  const width = () => screen.container.querySelector("img")?.naturalWidth;
  await expect.poll(width).toBe(440);
  await screen.rerender(<PickedPicture name="image" file={await photo("image.jpg", 900)} dataUrl="" />);
  await expect.poll(width).toBe(220);
});
