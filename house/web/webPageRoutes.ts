import { asText } from "../../src/session/replyFields";
import { html } from "../markup";
import type { Routes } from "../routes";
import { fileUpload, readVisibility } from "../vault/filing/filing";
import { findPropertyPage, propertyLines } from "./webPages";

/** Files a page of the web. This House has no way out: it knows the pages in its own records. */
export const webPageRoutes: Routes = ({ members }, { store }) => {
  members.post("/workspace/import-url", async (asked) => {
    const url = asText(asked.given.url).trim();
    const page = findPropertyPage(url);
    if (!page) return { ok: false, url, status: "unreachable", detail: "The House could not reach that page." };
    const { building, community, emirate, beds, size_sqft, price } = page;
    const lines = [...propertyLines(page), page.url];
    const document = await fileUpload(store, asked, {
      name: `${page.title}.html`,
      mime: "text/html",
      bytes: Buffer.from(
        html`<!doctype html><html lang="en"><meta charset="utf-8"><title>${page.title}</title><h1>${page.title}</h1>${lines.map((line) => html`<p>${line}</p>`)}</html>`
          .html,
      ),
      visibility: readVisibility(store, asked, ""),
      title: page.title,
      docType: "web_page",
      source: { url: page.url },
    });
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
