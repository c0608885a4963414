/*
 * Takes in the properties that clients want sold and lists them again. A new sale passes the
 * checks on role, terms, papers, community and title before recordDisposal stores it or finds the
 * one with the same key.
 */
import { asText } from "../../src/session/requests/replyFields";
import { requireOwnClient } from "../ownClient";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import { requireDocument, requireDocuments } from "../vault/documents";
import { disposals, readDisposalTerms, recordDisposal } from "./disposals";
import { shownDisposal } from "./shownDisposal";

/** What a client gives the House to sell. */
export const disposalRoutes: Routes = ({ members }, { store }) => {
  members.post("/client/disposals", ({ seat, given }) => {
    if (seat.role !== "client") throw new Refusal(403, "Only clients give the House a property to sell here.");
    const terms = readDisposalTerms(given);
    const doc_node_ids = requireDocuments(store, seat, given.doc_node_ids);
    if (terms.deed_node_id) requireDocument(store, seat, terms.deed_node_id);
    if (!terms.community) throw new Refusal(422, "Say in which community the property lies.");
    // Any one of the three will do: a deed number, a named deed, or at least one other document.
    if (!terms.title_deed_ref && !terms.deed_node_id && doc_node_ids.length === 0) {
      throw new Refusal(422, "Give the title deed's number, or attach the deed.");
    }
    const { id, status } = recordDisposal(store, seat, { ...terms, doc_node_ids, dedup_key: asText(given.dedup_key) });
    return { id, status };
  });

  // The client in the path only decides whether the request is refused; the records themselves are
  // looked up by seat.
  members.get("/client/disposals/:client", ({ given, seat }) => {
    requireOwnClient(seat, given.client);
    return disposals.of(store, seat).map((disposal) => shownDisposal(store, disposal));
  });
};
