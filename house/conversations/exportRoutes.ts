/*
 * Turns the messages a member sends into a file to download. The format picks a writer from
 * transcriptFormats, and an unknown format or an empty list is refused before anything is written.
 */
import { asList, asRecord, asText } from "../../src/session/requests/replyFields";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import { transcriptFormats } from "./transcriptFiles";

/**
 * Object.hasOwn keeps out inherited names such as "toString", which "in" would accept.
 */
const isFormat = (format: string): format is keyof typeof transcriptFormats => Object.hasOwn(transcriptFormats, format);

/**
 * The name is plain ASCII for the header: "Café Noir" becomes "cafe-noir". A title in Arabic
 * letters leaves nothing, so it becomes "transcript".
 */
const fileName = (title: string) =>
  title
    .normalize("NFKD")
    .replace(/[^A-Za-z0-9]+/g, "-")
    .replace(/^-|-$/g, "")
    .toLowerCase()
    .slice(0, 60) || "transcript";

/** A conversation as a file to keep. */
export const exportRoutes: Routes = ({ members }) => {
  members.post("/export/chat", async ({ given, reply }) => {
    const format = asText(given.format);
    if (!isFormat(format)) throw new Refusal(400, "The House writes PDF, DOCX and XLSX.");
    const messages = asList(given.messages)
      .map(asRecord)
      .map(({ who, text }) => ({ who: asText(who), text: asText(text) }));
    if (messages.length === 0) throw new Refusal(400, "There are no messages to export in this conversation.");
    const title = asText(given.title).trim() || "Chat transcript";
    const { mime, write } = transcriptFormats[format];
    const file = await write({ title, messages });
    return reply
      .header("Content-Type", mime)
      .header("Content-Disposition", `attachment; filename="${fileName(title)}.${format}"`)
      .send(Buffer.from(file));
  });
};
