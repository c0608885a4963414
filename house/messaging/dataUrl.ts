/*
 * Turns a base64 data URL from a request into its MIME type and bytes, and refuses one that is
 * malformed, empty or too large.
 */
import { asText } from "../../src/session/requests/replyFields";
import { Refusal } from "../refusal";

/** A file that came inside a JSON body, as "data:<type>;base64,…". */
export function readDataUrl(given: unknown, largest: number): { mime: string; bytes: Buffer } {
  const address = asText(given);
  const start = address.indexOf(",");
  // A header without a type, "data:;base64", matches with its group unset, so the default type
  // applies there too.
  const [, mime = "application/octet-stream"] =
    /^data:([\w.+-]+\/[\w.+-]+)?[^,]*;base64$/.exec(address.slice(0, start)) ?? [];
  if (start < 0 || !address.slice(0, start).endsWith(";base64")) throw new Refusal(400, "That file could not be read.");
  const bytes = Buffer.from(address.slice(start + 1), "base64");
  if (bytes.length === 0) throw new Refusal(400, "That file is empty.");
  // The limit holds for the decoded bytes, not for the longer base64 text.
  if (bytes.length > largest) throw new Refusal(413, `That file is larger than ${largest / 1024 / 1024} MB.`);
  return { mime, bytes };
}
