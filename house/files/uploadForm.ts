import type { FastifyRequest } from "fastify";
import { Refusal } from "../refusal";

export interface UploadedFile {
  name: string;
  mime: string;
  bytes: Buffer;
}

export interface UploadForm {
  files: UploadedFile[];
  /** The values of a text field in the order in which they came. */
  all(field: string): string[];
  text(field: string): string;
}

/** Browsers write a quotation mark or a line break in a file's name as "%22", "%0D" or "%0A". */
const writtenName = (sent: string) => sent.replace(/%(?:22|0D|0A)/g, decodeURIComponent);

/** Reads a form with files of at most `largest` bytes each. */
export async function readUploadForm(request: FastifyRequest, largest: number): Promise<UploadForm> {
  if (!request.isMultipart()) throw new Refusal(415, "Send the file as a form.");
  const files: UploadedFile[] = [];
  const texts: [field: string, value: string][] = [];
  const limits = { fileSize: largest, files: 400, fields: 800, parts: 1200 };
  for await (const part of request.parts({ limits })) {
    if (part.type === "field") {
      texts.push([part.fieldname, String(part.value ?? "")]);
      continue;
    }
    const bytes = await part.toBuffer().catch((failure) => {
      if (!part.file.truncated) throw failure;
      throw new Refusal(413, `${part.filename} is larger than ${largest / 1024 / 1024} MiB. Send it in parts.`);
    });
    files.push({ name: writtenName(part.filename), mime: part.mimetype, bytes });
  }
  const all = (field: string) => texts.filter(([name]) => name === field).map(([, value]) => value);
  return { files, all, text: (field) => all(field)[0] ?? "" };
}
