/*
 * Builds the results shown beside a reply, keeps them as JSON in a table row and reads them back
 * for the account that owns them. searchWeb picks property pages by area and makes a cited answer
 * with cards, while showListings makes cards of listings. Both hand their blocks to keepRun, which
 * stores and returns the same results object. findRun later reads a run by its id and looks its
 * pictures up afresh. The table from webRunTables has to exist before a run is kept or read.
 */
import type { Seat } from "../accounts";
import { picturesOf } from "../homes/listings";
import type { Listing } from "../homes/openingListings";
import { latestMonths } from "../market/marketFigures";
import { monthName } from "../market/publicReports";
import { findArea } from "../places/areas";
import { isoIn, isoNow, newId, type Store } from "../store";
import { type PropertyPage, propertyPages } from "./propertyPages";

/** Searches that the concierge ran for a reply. A page that reloads asks for their results again. */
export function webRunTables(store: Store): void {
  store.createTables(`
    create table if not exists web_runs (
      id text primary key, account_id text not null, results text not null, created_at text not null);
  `);
}

/** How long an answer from the web may be shown. */
const ANSWER_DAYS = 30;

const stated = (value: unknown, more: object = {}) => ({ value, rung: "page_text", ...more });
const known = (value: unknown, more: object = {}) => ({ value, rung: "house_record", ...more });

/**
 * `index` counts from 1 but `citation_n` from 2, because citation 1 is the monthly digest in
 * searchBlocks. The page at array index 0 becomes card 1 with citation 2.
 */
const pageCard = (page: PropertyPage, index: number) => ({
  index: index + 1,
  title: page.title,
  source_url: page.url,
  source_domain: page.domain,
  citation_n: index + 2,
  location: `${page.community}, ${page.emirate}`,
  in_uae_market: true,
  gallery_refs: [],
  video_refs: [],
  fields: {
    price: stated(page.price, { currency: "AED" }),
    size_sqft: stated(page.size_sqft),
    beds: stated(page.beds),
    baths: stated(page.baths),
    unit_type: stated(page.unit_type),
    location: stated(page.community),
  },
});

/**
 * When a listing has an empty list of pictures, `vault_id` is undefined and JSON leaves it out of
 * the kept row.
 */
const heroOf = (store: Store, ref: string) => ({ vault_id: picturesOf(store, ref)[0] });

/**
 * `id` has to be the listing's ref, since findRun uses it to look the picture up again. When beds
 * is null the card gets neither beds nor baths, even if baths has a value.
 */
const listingCard = (store: Store, listing: Listing) => ({
  id: listing.ref,
  title: listing.title,
  image: heroOf(store, listing.ref),
  fields: {
    price: known(listing.price, { currency: "AED" }),
    size_sqft: known(listing.size_sqft),
    ...(listing.beds === null ? {} : { beds: known(listing.beds), baths: known(listing.baths) }),
    unit_type: known(listing.unit_type),
    location: known(listing.community),
  },
});

/** An answer whose sentences name their sources, as offsets into the text. */
function groundedAnswer(place: string, pages: readonly PropertyPage[]) {
  const month = monthName(latestMonths(2)[0] ?? "");
  // The numbers must match `n` in searchBlocks' citations. At most two pages get a sentence,
  // though up to four get a card; without pages the digest's sentence stands alone.
  const sentences: [text: string, citations: number[]][] = [
    [`Public reports of ${month} speak of steady demand in ${place}.`, [1]],
    ...pages
      .slice(0, 2)
      .map((page, index): [string, number[]] => [
        `${page.building} has a ${page.beds}-bedroom ${page.unit_type} on offer at AED ${page.price.toLocaleString("en-US")}.`,
        [index + 2],
      ]),
  ];
  let answer_markdown = "";
  // The map also builds the text, so the order of the sentences matters. The joining space is
  // added before a sentence and `end` is read after it: sentences of 10 and 20 characters end at
  // 10 and 31.
  const supports = sentences.map(([sentence, citations]) => {
    answer_markdown += `${answer_markdown ? " " : ""}${sentence}`;
    return { end: answer_markdown.length, citations };
  });
  return { answer_markdown, supports };
}

/** The page shows a search's suggestions on any background, so they bring their own colours. */
const suggestionStyle = `<style>
  div { display: flex; gap: 8px; padding: 8px; font: 13px sans-serif; background: #1f1f1f; border-radius: 8px; overflow-x: auto; scrollbar-width: none }
  a { padding: 6px 14px; color: #fff; white-space: nowrap; text-decoration: none; border: 1px solid #555; border-radius: 16px }
</style>`;

function searchBlocks(query: string): object[] {
  const area = findArea(query);
  // Without an area each page passes and the first four are taken. An area that has no pages gives
  // an empty list, and the answer then rests on the digest alone.
  const pages = propertyPages.filter((page) => !area || page.community === area.name).slice(0, 4);
  const place = area?.name ?? "Dubai";
  const citations = [
    {
      n: 1,
      url: "https://gulf-property-review.example/monthly",
      title: "Gulf Property Review, monthly digest",
      domain: "gulf-property-review.example",
      published: `${latestMonths(1)[0]}-02`,
    },
    ...pages.map((page, index) => ({
      n: index + 2,
      url: page.url,
      title: page.title,
      domain: page.domain,
      published: page.published,
    })),
  ];
  const searches = [`${place} homes for sale`, `${place} prices`];
  // Both blocks share one citations list, so a number means the same source in the answer and on a
  // card. Domains are listed once: four pages on two domains give two portal sources. A comparison
  // needs at least two pages.
  return [
    {
      kind: "google",
      ...groundedAnswer(place, pages),
      citations,
      search_entry_point: {
        rendered_content: `${suggestionStyle}<div>${searches
          .map((text) => `<a href="https://web-search.example/?q=${encodeURIComponent(text)}">${text}</a>`)
          .join("")}</div>`,
      },
      expires_at: isoIn(ANSWER_DAYS * 24 * 60),
    },
    {
      kind: "external",
      properties: pages.map(pageCard),
      portal_sources: [...new Set(pages.map(({ domain }) => domain))].map((domain) => ({
        title: `Homes in ${place}`,
        source_domain: domain,
        source_url: `https://${domain}/`,
      })),
      gallery: [],
      videos: [],
      documents: [],
      citations,
      follow_up_suggestions: [`What do homes in ${place} rent for?`],
      show_comparison: pages.length > 1,
    },
  ];
}

/**
 * The id is made first because it goes into `run_ids`, into each block and into the row's key, so
 * a page that holds any of these results can ask for the run again.
 */
function keepRun(store: Store, { account_id }: Seat, blocks: object[]): object {
  const run = newId("run");
  const results = { kind: "web_results", run_ids: [run], blocks: blocks.map((block) => ({ ...block, run_id: run })) };
  store.insert("web_runs", { id: run, account_id, results: JSON.stringify(results), created_at: isoNow() });
  return { run_id: run, status: "succeeded", web_results: results };
}

/** Looks a question up among the web pages that the House has read. */
export const searchWeb = (store: Store, seat: Seat, query: string): object => ({
  name: "web_search",
  ...keepRun(store, seat, searchBlocks(query)),
});

/** Shows homes of the House's own beside a reply. */
export const showListings = (store: Store, seat: Seat, listings: readonly Listing[]): object => ({
  name: "house_inventory",
  ...keepRun(store, seat, [{ kind: "house", properties: listings.map((listing) => listingCard(store, listing)) }]),
});

/**
 * A run of another account counts as not found, and `run &&` then passes on what `first` gave. The
 * reviver visits each value in the JSON, from the inside out: null, plain values and cards without
 * an image pass unchanged, and an object with a truthy `image` gets a new one by its `id`.
 */
export function findRun(store: Store, { account_id }: Seat, id: string): unknown {
  const run = store.first<{ results: string }>(
    "select results from web_runs where id = ? and account_id = ?",
    id,
    account_id,
  );
  // Answers from before every home had its picture were kept without.
  return run && JSON.parse(run.results, (_, card) => (card?.image ? { ...card, image: heroOf(store, card.id) } : card));
}
