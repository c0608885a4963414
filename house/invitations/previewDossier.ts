/*
 * Builds one HTML page from a listing and the desk's risks, stores its bytes and files it as a
 * document of the client's seat. The id that comes back is what an invitation keeps as the first
 * of its media. The page is written once, so later changes to the listing don't reach it.
 */
import type { Seat } from "../accounts";
import type { Listing } from "../homes/openingListings";
import { html } from "../markup";
import type { Store } from "../store";
import { fileDocument } from "../vault/documents";
import { addBytes, newFile } from "../vault/fileBytes";

/**
 * Sets commas between thousands: 4250 becomes "4,250".
 */
const grouped = new Intl.NumberFormat("en-US").format;

/**
 * Goes into the page itself, which then needs no other file to look right.
 */
const style = `
body { margin: 0 auto; padding: 32px 24px; max-width: 640px; font: 15px/1.6 Georgia, serif; color: #211f1a; background: #f7f2e8; }
h1 { font-weight: 400; font-size: 26px; line-height: 1.3; } h2 { font-weight: 400; font-size: 18px; margin-top: 32px; }
dl { display: grid; grid-template-columns: 130px 1fr; gap: 6px 16px; } dt { color: #7a6236; } dd { margin: 0; }
small { color: #7a6236; }`;

/** What the private desk has written about a home, as a page in its client's Vault. */
export function filePreviewDossier(store: Store, seat: Seat, home: Listing, risks: readonly string[]): string {
  const { title, building, community, emirate, view, size_sqft, property_highlights, amenities, description } = home;
  // The keys are the labels on the page, shown in this order.
  const facts = { Building: building, Community: `${community}, ${emirate}`, Outlook: view };
  const page = html`<!doctype html><html lang="en"><head><meta charset="utf-8"><title>${title}</title>
<style>${style}</style></head><body><small>Private preview</small><h1>${title}</h1><p>${description}</p>
<dl>${Object.entries(facts).map(([name, value]) => html`<dt>${name}</dt><dd>${value}</dd>`)}
<dt>Size</dt><dd>${grouped(size_sqft)} sq ft</dd></dl>
<h2>What speaks for it</h2><ul>${[...property_highlights, ...amenities].map((each) => html`<li>${each}</li>`)}</ul>
<h2>What to weigh</h2><ul>${risks.map((each) => html`<li>${each}</li>`)}</ul></body></html>`;
  // Size is counted on these bytes and not on the text, as a character such as "é" takes two bytes
  // in UTF-8.
  const bytes = Buffer.from(page.html);
  // The bytes are stored under the new id before the document that refers to it is filed.
  const file_id = newFile();
  addBytes(store, file_id, bytes);
  return fileDocument(store, seat, {
    file_id,
    name: `${home.ref}-preview.html`,
    title: `Private preview: ${title}`,
    mime: "text/html",
    size: bytes.length,
    visibility: "released",
    uploaded_by: "Zorv Qent",
    words: [title, description, ...risks].join("\n"),
  }).id;
}
