import { afterEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { CameraModal } from "./CameraModal";

afterEach(() => {
  vi.restoreAllMocks();
});

async function sizeOf(picture: string): Promise<[number, number]> {
  const image = new Image();
  image.src = picture;
  await image.decode();
  return [image.naturalWidth, image.naturalHeight];
}

test("captures the camera's frame in its own size and lets go of the camera", async () => {
  const open = vi.spyOn(navigator.mediaDevices, "getUserMedia");
  const onCapture = vi.fn();
  const onClose = vi.fn();
  const screen = await render(<CameraModal onCapture={onCapture} onClose={onClose} />);
  const capture = screen.getByRole("button", { name: "CAPTURE" });
  await expect.element(capture).toHaveFocus();
  await userEvent.keyboard("{Enter}");
  const stream: MediaStream | undefined = await open.mock.results[0]?.value;
  const track = stream?.getVideoTracks()[0];
  const { width, height } = track?.getSettings() ?? {};
  const picture = onCapture.mock.lastCall?.[0];
  expect(picture).toMatch(/^data:image\/jpeg;base64,/);
  expect(await sizeOf(picture)).toEqual([width, height]);
  expect(onClose).toHaveBeenCalledOnce();
  await screen.unmount();
  expect(track?.readyState).toBe("ended");
});

test("a camera that opens after the dialog has closed is let go at once", async () => {
  const stream = await navigator.mediaDevices.getUserMedia({ video: true });
  let allow = (_: MediaStream) => {};
  vi.spyOn(navigator.mediaDevices, "getUserMedia").mockReturnValue(new Promise((resolve) => (allow = resolve)));
  const screen = await render(<CameraModal onCapture={vi.fn()} onClose={vi.fn()} />);
  await screen.unmount();
  allow(stream);
  await expect.poll(() => stream.getVideoTracks()[0]?.readyState).toBe("ended");
});

test("without a camera the device's own takes the picture; one that can't be decoded is handed on as it is", async () => {
  vi.spyOn(navigator.mediaDevices, "getUserMedia").mockRejectedValue(new DOMException("", "NotAllowedError"));
  const onCapture = vi.fn();
  const screen = await render(<CameraModal onCapture={onCapture} onClose={vi.fn()} />);
  await expect.element(screen.getByRole("button", { name: "TAKE PHOTO VIA DEVICE CAMERA" })).toHaveFocus();
  await expect.element(screen.getByRole("button", { name: "CAPTURE" })).not.toBeInTheDocument();
  const chooser = document.querySelector("dialog input");
  if (!chooser) throw new Error("no file chooser");

  const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="40" height="30"/>`;
  await userEvent.upload(chooser, new File([drawing], "page.svg", { type: "image/svg+xml" }));
  await expect.poll(() => onCapture.mock.calls.length).toBe(1);
  expect(onCapture.mock.lastCall?.[0]).toMatch(/^data:image\/jpeg;base64,/);
  expect(await sizeOf(onCapture.mock.lastCall?.[0])).toEqual([40, 30]);

  await userEvent.upload(chooser, new File(["abc"], "page.heic", { type: "image/heic" }));
  await expect.poll(() => onCapture.mock.lastCall).toEqual(["data:image/heic;base64,YWJj"]);
});

test("where a canvas doesn't give what it shows, the device's own camera takes the picture, which goes as it is", async () => {
  vi.spyOn(CanvasRenderingContext2D.prototype, "getImageData").mockReturnValue(new ImageData(8, 8));
  const open = vi.spyOn(navigator.mediaDevices, "getUserMedia");
  const onCapture = vi.fn();
  const screen = await render(<CameraModal onCapture={onCapture} onClose={vi.fn()} />);
  await expect.element(screen.getByRole("button", { name: "TAKE PHOTO VIA DEVICE CAMERA" })).toBeVisible();
  expect(open).not.toHaveBeenCalled();
  const chooser = document.querySelector("dialog input");
  if (!chooser) throw new Error("no file chooser");
  const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="40" height="30"/>`;
  await userEvent.upload(chooser, new File([drawing], "page.svg", { type: "image/svg+xml" }));
  await expect.poll(() => onCapture.mock.lastCall).toEqual([`data:image/svg+xml;base64,${btoa(drawing)}`]);
});
