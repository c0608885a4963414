import { asText } from "../../src/session/replyFields";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import { requireDocument } from "../vault/documents";
import { findWebPage } from "./webPages";

const EXCERPT = 4000;

/** What the panel beside the conversation tells the model of a document, and its reader for web pages. */
export const workspacePanelRoutes: Routes = ({ members }, { store }) => {
  members.get("/workspace/panel-context/:id", ({ seat, id }) => {
    const { title, name, doc_type, words } = requireDocument(store, seat, id);
    return { title, name, doc_type, excerpt: words.slice(0, EXCERPT) };
  });

  members.get("/workspace/web-preview", ({ given }) => {
    const url = asText(given.url).trim();
    if (!/^https?:\/\//i.test(url)) throw new Refusal(400, "Name the address of a page.");
    if (/\.(pdf|zip|jpe?g|png|mp4|docx?|xlsx?)(?:[?#]|$)/i.test(url)) {
      throw new Refusal(415, "The reader shows pages of text only.");
    }
    const page = findWebPage(url);
    if (!page) throw new Refusal(404, "The House could not reach that page.");
    // These addresses lead nowhere, so there is no live page to show.
    return { ...page, excerpt: page.paragraphs.join("\n").slice(0, EXCERPT), embeddable: false };
  });
};
