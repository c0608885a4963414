/*
 * Answers a legal question from the first passage whose pattern fits it, and streams the text with
 * its sources as closing data. A blank question is refused before a queued reply is taken, so it
 * uses none up.
 */
import { asText } from "../../src/session/requests/replyFields";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import { nextReplies } from "./concierge/orderedReplies";
import { streamReply } from "./concierge/replyStream";
import { passages } from "./laws";

const unknown =
  "The House found no primary source that settles this. Put the question to the Desk, who will take it to counsel.";

/** The legal research line, which answers from its own shelf of laws. */
export const counselRoutes: Routes = ({ members }, house) => {
  members.post("/legal/ask", async ({ given, reply }) => {
    const question = asText(given.question).trim();
    if (!question) throw new Refusal(400, "There is no question to answer.");
    // Where several passages fit, their order on the shelf decides.
    const passage = passages.find(({ about }) => about.test(question));
    const meta = {
      jurisdiction: passage?.jurisdiction ?? "",
      sources: passage?.laws.map((law, index) => ({ number: index + 1, ...law })) ?? [],
      web_citations: passage
        ? [{ title: "Gulf Property Review, the law explained", url: "https://gulf-property-review.example/law" }]
        : [],
      stripped: passage ? 0 : 1,
    };
    const order = nextReplies(house).shift();
    // An ordered text goes before the passage's answer, while `meta` still describes the passage
    // found.
    const text = order?.text ?? passage?.answer ?? unknown;
    await streamReply(reply, { text, events: order?.events, closing: [{ meta }] }, order);
  });
};
