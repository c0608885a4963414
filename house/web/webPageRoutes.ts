/*
 * Serves kept search results, previews pages that the House knows, and files a property page as an
 * HTML document in the Vault. Preview and import look pages up in the House's records and fetch
 * nothing. Import knows property pages only, whereas the preview also covers the other sources.
 */
import { asText } from "../../src/session/requests/replyFields";
import { html } from "../markup";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import { fileUpload, readVisibility } from "../vault/filing/filing";
import { findPropertyPage, findWebPage, propertyLines } from "./webPages";
import { findRun, webRunTables } from "./webRuns";

const EXCERPT = 4000;

/** Pages of the web, read or filed, and what the concierge found there. This House knows those in its own records. */
export const webPageRoutes: Routes = ({ members }, { store }) => {
  webRunTables(store);

  members.get("/workspace/web-results/:id", ({ seat, id }) => {
    const results = findRun(store, seat, id);
    if (!results) throw new Refusal(404, "Those results are no longer kept.");
    return { web_results: results };
  });

  members.get("/workspace/web-preview", ({ given }) => {
    const url = asText(given.url).trim();
    if (!/^https?:\/\//i.test(url)) throw new Refusal(400, "Name the address of a page.");
    // The ending must close the address or stand before "?" or "#": "/plan.pdf?x=1" is refused,
    // "/pdf-guide" is not.
    if (/\.(pdf|zip|jpe?g|png|mp4|docx?|xlsx?)(?:[?#]|$)/i.test(url)) {
      throw new Refusal(415, "The reader shows pages of text only.");
    }
    const page = findWebPage(url);
    if (!page) throw new Refusal(404, "The House could not reach that page.");
    // These addresses lead nowhere, so there is no live page to show.
    return { ...page, excerpt: page.paragraphs.join("\n").slice(0, EXCERPT), embeddable: false };
  });

  members.post("/workspace/import-url", async (asked) => {
    const url = asText(asked.given.url).trim();
    const page = findPropertyPage(url);
    // An unknown page is an ordinary reply with `ok: false`, not a `Refusal`, so the caller gets
    // its address back with a status.
    if (!page) return { ok: false, url, status: "unreachable", detail: "The House could not reach that page." };
    const { building, community, emirate, beds, size_sqft, price } = page;
    // The page's own address becomes the last paragraph, so the filed copy names its source.
    const lines = [...propertyLines(page), page.url];
    const document = await fileUpload(store, asked, {
      name: `${page.title}.html`,
      mime: "text/html",
      bytes: Buffer.from(
        html`<!doctype html><html lang="en"><meta charset="utf-8"><title>${page.title}</title><h1>${page.title}</h1>${lines.map((line) => html`<p>${line}</p>`)}</html>`
          .html,
      ),
      visibility: readVisibility(store, asked, asText(asked.given.visibility)),
      title: page.title,
      docType: "web_page",
      source: { url: page.url },
    });
    // `url` repeats what was asked, `canonical_url` is the recorded form; they differ when a query
    // or capitals were typed.
    return {
      ok: true,
      id: document.id,
      title: page.title,
      url,
      canonical_url: page.url,
      fields: { building, community, emirate, beds, size_sqft, price },
      uncertain: page.uncertain,
      rungs_used: ["page_text"],
    };
  });
};
