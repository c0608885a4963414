import { stripDirectives } from "../../chat/directives/stripDirectives";

/** A reply as plain text, also while it arrives: it goes into fields, where fences and stars would stay. */
export const draftWords = (reply: string): string =>
  stripDirectives(reply)
    .replace(/^```.*\n?|\*\*/gm, "")
    .trim();
