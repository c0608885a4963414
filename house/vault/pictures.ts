import sharp from "sharp";
import { drawingOf, listingBehind } from "../homes/listings";
import type { Listing } from "../homes/openingListings";
import { type Drawing, drawPhoto } from "../homes/photoDrawings";
import type { Store } from "../store";
import type { VaultDocument } from "./documents";
import { readBytes } from "./fileBytes";
import { printedBytes } from "./printedPapers";

export interface Content {
  bytes: Buffer;
  mime: string;
}

/** Pictures that were drawn before: pages ask for them again and again. */
const drawn = new Map<string, Buffer>();

/** One of a listing's pictures. */
export async function drawnPicture(listing: Listing, drawing: Drawing, width: number): Promise<Content> {
  const key = [listing.ref, drawing.name, drawing.number, width].join(" ");
  const bytes =
    drawn.get(key) ??
    (await sharp(Buffer.from(drawPhoto(listing, drawing)))
      .resize({ width })
      .jpeg({ quality: 82 })
      .toBuffer());
  drawn.set(key, bytes);
  return { bytes, mime: "image/jpeg" };
}

async function drawnContent(store: Store, fileId: string, width: number): Promise<Content | undefined> {
  const { ref = "", drawing } = drawingOf(fileId) ?? {};
  const listing = drawing && listingBehind(store, ref);
  return listing && drawnPicture(listing, drawing, width);
}

/** A document's file as it was filed. */
export const originalContent = async (
  store: Store,
  { file_id, mime }: Pick<VaultDocument, "file_id" | "mime">,
): Promise<Content> =>
  (await drawnContent(store, file_id, 1600)) ?? {
    bytes: (await printedBytes(store, file_id)) ?? readBytes(store, file_id),
    mime,
  };

/** A picture no wider than asked for, upright; undefined when the file is no picture that can be read. */
export async function smallerPicture(
  store: Store,
  document: VaultDocument,
  width: number,
): Promise<Content | undefined> {
  const ready = await drawnContent(store, document.file_id, width);
  if (ready) return ready;
  if (!document.mime.startsWith("image/")) return undefined;
  try {
    const bytes = await sharp(readBytes(store, document.file_id))
      .autoOrient()
      .resize({ width, withoutEnlargement: true })
      .webp({ quality: 80 })
      .toBuffer();
    return { bytes, mime: "image/webp" };
  } catch {
    return undefined;
  }
}
