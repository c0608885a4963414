/*
 * Answers one GET route by running the same query over the seat's documents and the House's
 * listings. Both kinds are shaped into items with the same fields, then joined into one list,
 * documents first, that shares a single limit.
 */
import { asText } from "../../../src/session/replyFields";
import { askedLimit } from "../../askedLimit";
import { searchDocuments } from "../../records/documents";
import { searchListings } from "../../records/listings";
import type { Routes } from "../../requests";

const SNIPPET = 160;

/** What a member can name with "@": documents of their Vault and the House's homes. */
export const contextSearchRoutes: Routes = ({ members }, house) => {
  const { store } = house;

  members.get("/workspace/context-search", ({ seat, given }) => {
    const query = asText(given.q);
    // When kinds comes out empty, both kinds are searched.
    const kinds = asText(given.kinds) ? asText(given.kinds).split(",") : ["vault", "property"];
    const limit = askedLimit(given.limit, 16, 50);
    // A filter on "zip" also leaves out the homes, even when kinds asks for property.
    const archives = asText(given.vault_filter) === "zip";
    const documents = kinds.includes("vault")
      ? searchDocuments(store, seat, query, { ext: archives ? "zip" : "", limit }).map((document) => ({
          kind: "vault",
          id: document.id,
          title: document.title,
          subtitle: document.doc_type.replaceAll("_", " "),
          badge: document.ext.toUpperCase() || "VAULT",
          ext: document.ext,
          size: document.size,
          is_zip: document.ext === "zip",
          snippet: document.words.replace(/\s+/g, " ").slice(0, SNIPPET),
        }))
      : [];
    const homes =
      kinds.includes("property") && !archives
        ? searchListings(store, query, limit).map((listing) => ({
            kind: "property",
            id: listing.ref,
            title: listing.title,
            subtitle: `${listing.community} · AED ${listing.price.toLocaleString("en-US")}`,
            badge: "PROPERTY",
            ext: "",
            size: null,
            is_zip: false,
            snippet: listing.description.slice(0, SNIPPET),
          }))
        : [];
    // Documents and homes both appear, however many there are of one kind.
    const half = Math.ceil(limit / 2);
    // With a limit of 16, half is 8: 16 documents and 16 homes give 8 of each, 16 documents and 3
    // homes give 13 and 3, and 2 documents and 16 homes give 2 and 14.
    const shown = documents.slice(0, Math.max(half, limit - homes.length));
    return { items: [...shown, ...homes.slice(0, limit - shown.length)] };
  });
};
