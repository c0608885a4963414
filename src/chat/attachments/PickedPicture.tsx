import { useEffect, useState } from "react";
import { canvasReadsTrue } from "../../shell/canvasReadsTrue";

interface PickedPictureProps {
  name: string;
  /** Missing for a camera's capture. */
  file?: File;
  dataUrl: string;
}

/** In pixels, enough for a sharp picture in the conversation. */
const HEIGHT = 220;

const previews = new WeakMap<File, string>();
let lastDrawn: Promise<unknown> = Promise.resolve();

async function drawPreview(file: File): Promise<string> {
  if (!canvasReadsTrue()) throw new Error("This browser gives no drawn picture");
  const picture = await createImageBitmap(file, { resizeHeight: HEIGHT });
  const canvas = document.createElement("canvas");
  canvas.height = HEIGHT;
  canvas.width = Math.max(1, Math.round((HEIGHT * picture.width) / picture.height));
  canvas.getContext("2d")?.drawImage(picture, 0, 0, canvas.width, canvas.height);
  picture.close();
  const preview = canvas.toDataURL("image/webp");
  previews.set(file, preview);
  return preview;
}

/** One after the other: a photo takes some fifty megabytes until it is small. */
function previewOf(file: File): Promise<string> {
  const drawn = lastDrawn.then(() => previews.get(file) ?? drawPreview(file));
  lastDrawn = drawn.catch(() => {});
  return drawn;
}

/** A picture that the member has picked, drawn small: whole photos would hold up the page for seconds. */
export function PickedPicture({ name, file, dataUrl }: PickedPictureProps) {
  const [drawn, setDrawn] = useState<{ file: File; address: string }>();
  useEffect(() => {
    if (!file || previews.has(file)) return;
    let isShown = true;
    const show = (address: string) => isShown && setDrawn({ file, address });
    previewOf(file).then(show, () => show(dataUrl));
    return () => {
      isShown = false;
    };
  }, [file, dataUrl]);
  // Another photo may have taken the place of one that was removed.
  const preview = file && (previews.get(file) ?? (drawn?.file === file ? drawn.address : undefined));
  return <img src={file ? preview : dataUrl} alt={name} />;
}
