/*
 * Answers a member's "@" search with items of one common shape, whatever they name. The route
 * picks the kinds asked for, runs the search of each with the full limit, and lets fairly cut the
 * results down to one list. Items stay grouped by kind, in the order in which searches declares
 * them.
 */
import { asText } from "../../src/session/requests/replyFields";
import type { Seat } from "../accounts";
import { askedLimit } from "../askedLimit";
import { priceOf } from "../conversations/concierge/question";
import { corporateMandatesOf } from "../corporate/projects";
import { searchListings } from "../homes/listings";
import { findNotes } from "../notes/notes";
import type { Routes } from "../routes";
import type { Store } from "../store";
import { placeAndKind, searchDocuments } from "./documents";

/**
 * White space is collapsed before the cut, so the 160 characters aren't spent on line breaks or
 * indents.
 */
const snippetOf = (text: string) => text.replace(/\s+/g, " ").slice(0, 160);
const noFile = { ext: "", size: null, is_zip: false };

/** What a member can name with "@", kind by kind. */
const searches: Record<string, (store: Store, seat: Seat, query: string, limit: number, ext: string) => object[]> = {
  vault: (store, seat, query, limit, ext) =>
    searchDocuments(store, seat, query, { ext, limit }).map((document) => ({
      kind: "vault",
      id: document.id,
      title: document.title,
      subtitle: placeAndKind(store, seat, document),
      badge: document.ext.toUpperCase() || "VAULT",
      ext: document.ext,
      size: document.size,
      is_zip: document.ext === "zip",
      snippet: snippetOf(document.words),
    })),
  // Listings are searched without the seat, unlike the other kinds.
  property: (store, _seat, query, limit) =>
    searchListings(store, query, limit).map((listing) => ({
      kind: "property",
      id: listing.ref,
      title: listing.title,
      subtitle: `${listing.community} · ${priceOf(listing)}`,
      badge: "PROPERTY",
      ...noFile,
      snippet: snippetOf(listing.description),
    })),
  // Matches a part of the id or the title in any case; an empty query matches every mandate.
  project: (store, seat, query, limit) =>
    corporateMandatesOf(store, seat)
      .filter(({ id, title }) => `${id} ${title}`.toLowerCase().includes(query.toLowerCase()))
      .slice(0, limit)
      .map(({ id, title, objective, status }) => ({
        kind: "project",
        id,
        title,
        subtitle: status,
        badge: "BLUEPRINT",
        ...noFile,
        snippet: snippetOf(objective),
      })),
  note: (store, seat, query, limit) =>
    findNotes(store, seat, query)
      .slice(0, limit)
      .map(({ id, title, body, tags }) => ({
        kind: "note",
        id,
        title,
        subtitle: tags.join(", "),
        badge: "NOTE",
        ...noFile,
        snippet: snippetOf(body),
      })),
};

/** Shares the places of a list out, so that every kind is seen, however much there is of another. */
function fairly(kinds: readonly object[][], limit: number): object[] {
  // With a limit of 16, 30 documents and 3 homes, the share is 8 and 16 - (8 + 3) = 5 places are
  // spare, so 13 documents and 3 homes are shown.
  const share = Math.ceil(limit / kinds.length);
  let spare = limit - kinds.reduce((sum, items) => sum + Math.min(items.length, share), 0);
  return kinds
    .flatMap((items) => {
      const shown = items.slice(0, share + Math.max(spare, 0));
      // What a kind takes beyond its share is gone for those after it, so earlier kinds get the
      // spare places first. Three full kinds at a limit of 16 have shares of 6 and a spare of -2,
      // which counts as 0; the last slice then drops two items.
      spare -= Math.max(shown.length - share, 0);
      return shown;
    })
    .slice(0, limit);
}

export const contextSearchRoutes: Routes = ({ members }, { store }) => {
  members.get("/workspace/context-search", ({ seat, given }) => {
    const onlyArchives = given.vault_filter === "zip";
    // The filter for archives overrides the kinds asked for, as files of the Vault alone can be
    // archives.
    const asked = onlyArchives ? ["vault"] : (asText(given.kinds) || "vault,property").split(",");
    const limit = askedLimit(given.limit, 16, 50);
    // Going through the known kinds drops unknown names and repeats: "note,vault,vault" gives
    // vault, then note.
    const kinds = Object.keys(searches).filter((kind) => asked.includes(kind));
    const found = kinds.map((kind) => searches[kind]?.(store, seat, asText(given.q), limit, onlyArchives ? "zip" : ""));
    return {
      items: fairly(
        found.map((items) => items ?? []),
        limit,
      ),
    };
  });
};
