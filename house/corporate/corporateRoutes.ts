/*
 * Answers what a member reads and writes in the Private Office: its settings, the lists of what is
 * under way, and project drafts up to their submission. The groups of routes share one store and
 * do little themselves: they find a record through the seat that asks, hand the change to the
 * modules for projects, proposals and quotes, and shape the reply. A draft leaves here as
 * submitted or discarded. Where a member's mandates and projects are listed, the House's own
 * people get the submitted projects of all members instead.
 */
import { isHouseRole } from "../../src/session/houseRoles";
import { asRecord, asText, isRecord } from "../../src/session/requests/replyFields";
import type { Seat } from "../accounts";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import type { Store } from "../store";
import { sentTo } from "./answers";
import { isPrivateOfficeOpen } from "./corporateDesk";
import { CURRENCIES, keepCountry } from "./currencies";
import { milestonesToPrice, submittedToHouse } from "./officerRoutes";
import {
  changeDraft,
  corporateMandatesOf,
  draftsOf,
  listedProject,
  milestonesOf,
  projects,
  requireDraft,
  requireProject,
  saveDraft,
  submittedOf,
} from "./projects";
import { answerProposal, proposals } from "./proposals";
import { answerQuote, payments, quotes, reportTransfer, requireUnderWay } from "./quotes";

const digest = [
  "The Private Office builds software and platforms for members, forms and structures their companies, sources and procures for them, and advises on contracts and market entry.",
  "Every engagement begins with a brief that the member confirms; an officer then answers with a proposal and a quotation.",
  "Prices are quoted in AED. Nothing is promised before the quotation is accepted.",
].join(" ");

/**
 * The config route offers these ids and the desk preference is checked against them, so a new desk
 * has to be added in both places.
 */
const REAL_ESTATE = { id: "real_estate", title: "Real Estate" };
const PRIVATE_OFFICE = { id: "corporate", title: "Private Office" };

/** What the Private Office has approved for its replies, and whether members may choose it. */
export const corporateRoutes: Routes = ({ members }, { store }) => {
  members.get("/corporate/catalog", () => ({ prompt_digest: digest }));

  // The office's state is read on each request, so opening or closing it shows in the next answer.
  // Real Estate is offered either way.
  members.get("/corporate/config", () => ({
    supported_currencies: CURRENCIES,
    desks: isPrivateOfficeOpen(store) ? [REAL_ESTATE, PRIVATE_OFFICE] : [REAL_ESTATE],
  }));

  members.post("/corporate/desk-preference", ({ given: { desk } }) => {
    if (desk !== REAL_ESTATE.id && desk !== PRIVATE_OFFICE.id) throw new Refusal(400, "The House has no such desk.");
    return {};
  });

  members.post("/corporate/locale", ({ seat, given }) => {
    const country = asText(given.country);
    // Only the form is tested: "CH" passes, while "Swiss" and "ch" get 422. A country that no
    // currency lists is kept too, and quotations there begin in AED.
    if (!/^[A-Z]{2}$/.test(country)) throw new Refusal(422, "A country is two capital letters.");
    keepCountry(store, seat.account_id, country);
    return {};
  });
};

/** The House's own people read here what all members have submitted. */
const forHouse =
  (read: (store: Store, seat: Seat) => object[]) =>
  (store: Store, seat: Seat): object[] =>
    isHouseRole(seat.role) ? submittedToHouse(store) : read(store, seat);

/** Each list of the member's is answered under its own name and once more as `items`. */
const books: Record<string, (store: Store, seat: Seat) => object[]> = {
  mandates: forHouse(corporateMandatesOf),
  projects: forHouse(submittedOf),
  // `basis` is taken off each proposal before the list goes out.
  proposals: (store, seat) => sentTo(proposals, store, seat).map(({ basis: _basis, ...proposal }) => proposal),
  quotes: (store, seat) => sentTo(quotes, store, seat),
  payments: (store, seat) => payments.of(store, seat),
};

/** What the Private Office has under way for a member, and how they answer it. */
export const corporateBookRoutes: Routes = ({ members }, { store }) => {
  // Each entry of `books` becomes a route under its own name, so a new list needs no further code
  // here.
  for (const [name, read] of Object.entries(books)) {
    members.get(`/corporate/${name}`, ({ seat }) => {
      // A key whose value is undefined is left out of the JSON, which keeps the account's id out
      // of every list.
      const items = read(store, seat).map((record) => ({ ...record, account_id: undefined }));
      return { [name]: items, items };
    });
  }

  members.get("/corporate/projects/:id/milestones", ({ seat, id }) => {
    // An officer prices a project before it is accepted, so its milestones are read as if it
    // already were. The member's own list follows the real status.
    const items = isHouseRole(seat.role)
      ? milestonesToPrice(requireUnderWay(store, id))
      : milestonesOf(requireProject(store, seat, id));
    return { milestones: items, items };
  });

  members.post("/corporate/proposals/:id/respond", ({ seat, id, given }) => {
    answerProposal(store, seat, id, given);
    return {};
  });

  members.post("/corporate/quotes/:id/respond", ({ seat, id, given }) => {
    answerQuote(store, seat, id, given);
    return {};
  });

  members.post("/corporate/payments/:id/claim-transfer", ({ seat, id }) => {
    reportTransfer(store, seat, id);
    return {};
  });
};

/** A member's projects until they are submitted, and what becomes of them then. */
export const projectDraftRoutes: Routes = ({ members }, { store }) => {
  members.get("/corporate/project-draft", ({ seat, given }) => {
    const id = asText(given.draft_id);
    // Without an id the first of the drafts is meant. With one, `requireProject` looks it up, so a
    // project that has been submitted can still be read here.
    const draft = id ? requireProject(store, seat, id) : draftsOf(store, seat)[0];
    if (!draft) return {};
    const { blueprint, messages, status } = draft;
    return { id: draft.id, title: listedProject(draft).title, status, blueprint, messages };
  });

  members.get("/corporate/project-drafts", ({ seat }) => ({ drafts: draftsOf(store, seat).map(listedProject) }));

  members.post("/corporate/project-draft", ({ seat, given }) => {
    // The status goes back with the id because saving to a submitted project changes nothing, and
    // only the status tells the page so.
    const { id, status } = saveDraft(store, seat, given);
    return { id, status };
  });

  members.patch("/corporate/project-draft/:id", ({ seat, id, request }) => {
    changeDraft(store, seat, id, asRecord(request.body));
    return {};
  });

  members.delete("/corporate/project-draft/:id", ({ seat, id }) => {
    // The record stays in the store with another status. `requireDraft` comes first, so that a
    // project already submitted can't be discarded.
    projects.change(store, requireDraft(store, seat, id).id, { status: "discarded" });
    // Read after the change, so that the draft just discarded can't be offered as the next one.
    const [next] = draftsOf(store, seat);
    return { ok: true, discarded_id: id, next_draft: next ? { id: next.id, blueprint: next.blueprint } : null };
  });

  members.post("/corporate/project-draft/:id/submit", ({ seat, id }) => {
    // This isn't `requireDraft`, because a repeated submission has to find a project that is no
    // longer a draft.
    const project = requireProject(store, seat, id);
    // The reply to the first submission may have been lost.
    if (project.status !== "draft") return { id, status: project.status };
    return { id, status: projects.change(store, id, { status: "submitted" }).status };
  });

  members.post("/corporate/mandates/:id/intake", ({ seat, id, given }) => {
    const { status } = requireProject(store, seat, id);
    // The blueprint may still be replaced after submission, but not once the project has moved on.
    // The status is tested before the blueprint, so a late intake gets 409 whatever it holds.
    if (status !== "draft" && status !== "submitted") throw new Refusal(409, `That project is already ${status}.`);
    if (!isRecord(given.blueprint)) throw new Refusal(422, "An intake needs its blueprint.");
    projects.change(store, id, { blueprint: given.blueprint });
    return {};
  });
};
