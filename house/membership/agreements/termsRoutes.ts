/*
 * Lets a seat read its platform terms, accept or decline them, ask for an amendment, and fetch its
 * history and PDFs. The handlers take the seat from the request's context and use its role or
 * account in their lookups, so the id in an address does not decide alone what is shown. Checks
 * and reply shapes live here, while records and printing come from the agreement records.
 * Registering the routes also sets up the tables and hands the House its termsRequired check.
 */
import type { FastifyReply } from "fastify";
import { asText } from "../../../src/session/requests/replyFields";
import { findSeat } from "../../accounts";
import { Refusal } from "../../refusal";
import type { Routes } from "../../routes";
import { endSession } from "../../sessions";
import {
  acceptanceOf,
  acceptancesOf,
  acceptTerms,
  agreementTables,
  currentTerms,
  executedContracts,
  findAcceptance,
  keepAnswer,
  printAcceptance,
  printAgreement,
  printContract,
  type Terms,
} from "./agreementRecords";

function sendPdf(reply: FastifyReply, name: string, file: Uint8Array): FastifyReply {
  return reply
    .type("application/pdf")
    .header("Content-Disposition", `inline; filename="${name}.pdf"`)
    .send(Buffer.from(file));
}

/**
 * Steps are encoded one by one, so a slash inside an id cannot add a path segment: "accepted" and
 * "a/b" give /platform-terms/accepted/a%2Fb/pdf.
 */
const pathTo = (...steps: string[]) => `/platform-terms/${steps.map(encodeURIComponent).join("/")}/pdf`;

/** The platform terms of each kind of seat, and what a seat has accepted and signed. */
export const termsRoutes: Routes = ({ newcomers }, house) => {
  const { store } = house;
  agreementTables(store);

  // A role without current terms has nothing to accept. Acceptance is looked up by terms_id, so
  // once terms with another id become current, an earlier acceptance no longer satisfies this
  // check.
  house.termsRequired = (accountId) => {
    const terms = currentTerms(store, findSeat(store, accountId)?.role ?? "");
    return terms !== undefined && !acceptanceOf(store, accountId, terms.terms_id);
  };

  newcomers.get("/platform-terms/current", ({ seat }) => {
    const terms = currentTerms(store, seat.role);
    if (!terms) throw new Refusal(404, "No platform terms apply to your seat.");
    // The body is stored as JSON text. Taking it out of the spread keeps it from going out twice,
    // as text and as the parsed body_json.
    const { body, ...rest } = terms;
    return { ...rest, body_json: JSON.parse(body), pdf_url: pathTo(terms.terms_id) };
  });

  newcomers.get("/platform-terms/:id/pdf", async ({ seat, id, reply }) => {
    // The role must match as well as the id. Whether the terms are still current is not asked, so
    // a superseded version can still be printed.
    const terms = store.first<Terms>("select * from platform_terms where terms_id = ? and role = ?", id, seat.role);
    if (!terms) throw new Refusal(404, "That agreement is not on file for your seat.");
    return sendPdf(reply, terms.terms_id, await printAgreement(terms, { documentId: terms.terms_id }));
  });

  newcomers.post("/platform-terms/accept", ({ seat, given }) => {
    const name = asText(given.accepted_name).trim();
    const terms = currentTerms(store, seat.role);
    // The reader sends back the id and hash of what they were shown. If either differs from the
    // terms now in force, nothing is recorded and they have to read again.
    if (!terms || given.terms_id !== terms.terms_id || given.content_hash !== terms.content_hash) {
      throw new Refusal(409, "The platform agreement has changed. Please read the current version.");
    }
    // Both declarations must be the boolean true; the text "true" is refused. The name was trimmed
    // first, so spaces around it do not count towards its 2 to 200 characters.
    if (given.consent !== true || given.authority_confirmed !== true || name.length < 2 || name.length > 200) {
      throw new Refusal(400, "Please confirm both declarations and enter your full legal name.");
    }
    return acceptTerms(store, seat, name);
  });

  newcomers.post("/platform-terms/request-amendment", ({ seat, given }) => {
    const text = asText(given.requested_changes).trim();
    if (text.length < 10) {
      throw new Refusal(400, "Please describe the requested amendment (at least 10 characters).");
    }
    keepAnswer(store, seat, "amendment", asText(given.terms_id), text);
    return {};
  });

  newcomers.post("/platform-terms/decline", ({ seat, session, given }) => {
    // The answer is kept before the session ends, and the reason may be empty. Declining signs the
    // member out of the session they asked from.
    keepAnswer(store, seat, "declined", asText(given.terms_id), asText(given.reason).trim());
    endSession(store, session.id);
    return {};
  });

  newcomers.get("/platform-terms/history", ({ seat }) => {
    // A contract counts as executed at its last signature: signed at 10:00 and countersigned at
    // 12:00 gives 12:00. Without signatures its creation time stands in. The newest comes first,
    // by comparing the times as text.
    const contracts = executedContracts
      .of(store, seat)
      .map((contract) => ({ ...contract, executed_at: contract.signatures.at(-1)?.at ?? contract.created_at }))
      .sort((one, other) => other.executed_at.localeCompare(one.executed_at));
    return {
      accepted_platform_terms: acceptancesOf(store, seat.account_id).map(({ account_id: _, ...record }) => ({
        ...record,
        pdf_url: pathTo("accepted", record.id),
      })),
      executed_contracts: contracts.map(({ id, title, reference, version, executed_at }) => ({
        ...{ id, title, reference, version, executed_at },
        status: "executed",
        pdf_url: pathTo("contracts", id),
      })),
    };
  });

  newcomers.get("/platform-terms/accepted/:id/pdf", async ({ seat, id, reply }) => {
    const record = findAcceptance(store, id);
    // A missing record yields undefined, which never equals the seat's account id, so an unknown
    // id and another account's id get the same 404.
    if (record?.account_id !== seat.account_id) throw new Refusal(404, "That agreement is not on file for your seat.");
    return sendPdf(reply, `${record.terms_id}-accepted`, await printAcceptance(store, record));
  });

  newcomers.get("/platform-terms/contracts/:id/pdf", async ({ seat, id, reply }) => {
    const contract = executedContracts.require(store, id, seat);
    return sendPdf(reply, contract.reference, await printContract(contract));
  });
};
