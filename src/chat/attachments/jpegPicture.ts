import { canvasReadsTrue } from "../../shell/canvasReadsTrue";
import { readAsDataUrl } from "../../vault/filing/pickedFiles";

/** Draws a picture unscaled and encodes it as a JPEG data address; empty where the browser can't hold or give it. */
function encodeJpeg(picture: CanvasImageSource, width: number, height: number): string {
  const canvas = document.createElement("canvas");
  canvas.width = width || 1280;
  canvas.height = height || 720;
  const surface = canvas.getContext("2d");
  if (!surface || !canvasReadsTrue()) return "";
  // What was transparent becomes paper, not black.
  surface.fillStyle = "#fff";
  surface.fillRect(0, 0, canvas.width, canvas.height);
  surface.drawImage(picture, 0, 0, canvas.width, canvas.height);
  const encoded = canvas.toDataURL("image/jpeg", 0.85);
  return encoded.startsWith("data:image/") ? encoded : "";
}

/** The frame that a video shows. */
export function videoFrame(video: HTMLVideoElement): string {
  return encodeJpeg(video, video.videoWidth, video.videoHeight);
}

/** A picture file as a JPEG; one that the browser can't decode is handed on as it is. */
export async function pictureAsJpeg(file: File): Promise<string> {
  const original = await readAsDataUrl(file);
  const image = new Image();
  image.src = original;
  try {
    await image.decode();
  } catch {
    return original;
  }
  return encodeJpeg(image, image.naturalWidth, image.naturalHeight) || original;
}
