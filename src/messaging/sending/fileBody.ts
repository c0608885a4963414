import { readDataUrlPieces } from "../../vault/filing/pickedFiles";

/**
 * A record as JSON with a file in it, as a data URL named `data`. It is written piece by piece: a large file as one text
 * would hold up the page for seconds.
 */
export async function jsonWithFile(fields: object, file: Blob): Promise<Blob> {
  const letters: Blob[] = [];
  for await (const piece of readDataUrlPieces(file)) {
    letters.push(new Blob([letters.length === 0 ? JSON.stringify(piece).slice(1, -1) : piece]));
  }
  const head = JSON.stringify({ ...fields, data: "" }).slice(0, -2);
  return new Blob([head, ...letters, '"}'], { type: "application/json" });
}
