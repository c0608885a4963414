/** The rooms' pictures, each loaded once for the page. */
const backgroundImageCache = new Map<string, Promise<HTMLImageElement>>();

const isOwnAddress = (src: string) => /^(blob|data):/.test(src);

async function loadImage(src: string): Promise<HTMLImageElement> {
  const image = new Image();
  if (!isOwnAddress(src)) image.crossOrigin = "anonymous";
  image.decoding = "async";
  await new Promise((resolve, reject) => {
    image.onload = resolve;
    image.onerror = () => reject(new Error(`Failed to load background image: ${src}`));
    image.src = src;
  });
  if (!image.naturalWidth || !image.naturalHeight) throw new Error(`Empty background image: ${src}`);
  return image;
}

/** Loads a picture to put behind somebody; one that failed is asked for again by the next who wants it. */
export function loadBackgroundImage(src: string | undefined): Promise<HTMLImageElement | undefined> {
  if (!src || typeof Image === "undefined") return Promise.resolve(undefined);
  const held = backgroundImageCache.get(src);
  if (held) return held;
  const loading = loadImage(src);
  // A member's own photograph is given up together with its address.
  if (!src.startsWith("blob:")) {
    backgroundImageCache.set(src, loading);
    loading.catch(() => backgroundImageCache.delete(src));
  }
  return loading;
}
