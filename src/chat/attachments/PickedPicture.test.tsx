import { expect, test } from "vitest";
import { render } from "vitest-browser-react";
import { PickedPicture } from "./PickedPicture";

async function photo(name: string): Promise<File> {
  const canvas = new OffscreenCanvas(1200, 900);
  canvas.getContext("2d")?.fillRect(0, 0, 1200, 900);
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
