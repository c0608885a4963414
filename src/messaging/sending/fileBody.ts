import { readAsDataUrl } from "../../vault/filing/pickedFiles";

/** Base64 writes three bytes as four letters: whole threes fit together. */
const PIECE = 3 * 64 * 1024;

/**
 * A record as JSON with a file in it, as a data URL named `data`. It is written piece by piece: a large file as one text
 * would hold up the page for seconds.
 */
export async function jsonWithFile(fields: object, file: Blob): Promise<Blob> {
  const letters: Blob[] = [];
  for (let from = 0; from === 0 || from < file.size; from += PIECE) {
    const piece = await readAsDataUrl(file.slice(from, from + PIECE, file.type));
    const text = from === 0 ? JSON.stringify(piece).slice(1, -1) : piece.slice(piece.lastIndexOf(",") + 1);
    letters.push(new Blob([text]));
  }
  const head = JSON.stringify({ ...fields, data: "" }).slice(0, -2);
  return new Blob([head, ...letters, '"}'], { type: "application/json" });
}
