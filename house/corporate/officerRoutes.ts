/*
 * Lets an officer answer a submitted project with a proposal or a quotation, which is written as a
 * draft and sent by a second request. Each route passes through `byOfficer` first, and what is
 * written belongs to the account of the project that `requireUnderWay` finds. `readQuote` checks a
 * quotation completely before it is stored, so a refused one leaves nothing behind. The functions
 * at the top also serve the lists that the House's people read elsewhere.
 */
import { asList, asNumber, asRecord, asText, isRecord, type ReplyRecord } from "../../src/session/requests/replyFields";
import { findMember, findSeat } from "../accounts";
import { requireHouseSeat } from "../houseSeat";
import type { Kept } from "../jsonRecords";
import { Refusal } from "../refusal";
import type { Asked, Routes } from "../routes";
import type { SignedIn } from "../sessions";
import type { Store } from "../store";
import { CURRENCIES, quoteCurrencyFor } from "./currencies";
import { listedProject, milestonesOf, type Project, submittedByAll } from "./projects";
import { proposals, sendProposal } from "./proposals";
import { type Quote, quotes, requireUnderWay, sendQuote } from "./quotes";

/** What all members have submitted, with their names. */
export const submittedToHouse = (store: Store): object[] =>
  submittedByAll(store).map((project) => {
    // A project whose member can't be found stays in the list with an empty name.
    const { member_id = "" } = findSeat(store, project.account_id) ?? {};
    return { ...listedProject(project), member_name: findMember(store, member_id)?.name ?? "" };
  });

/** A price may name the milestones before the House takes the project on. */
export const milestonesToPrice = (project: Kept<Project>) => milestonesOf({ ...project, status: "accepted" });

const words = (given: ReplyRecord, name: string) => asText(given[name]).trim();

/** Every amount of a list, each with what it is for. */
function priced(
  given: unknown,
  name: string,
  what: string,
): { about: string; amount_minor: number; row: ReplyRecord }[] {
  const rows = asList(given)
    .map(asRecord)
    .map((row) => ({ about: words(row, name), amount_minor: asNumber(row.amount_minor) ?? 0, row }));
  // Amounts are whole minor units, so 0.5 is refused and the sums below stay exact. A missing
  // amount was read as 0 above and fails here too.
  const isWhole = rows.every(({ about, amount_minor }) => about && Number.isInteger(amount_minor) && amount_minor > 0);
  // `every` holds for an empty list, so the length needs a test of its own.
  if (rows.length === 0 || !isWhole)
    throw new Refusal(422, `Every ${what} needs its ${name} and an amount above zero.`);
  return rows;
}

const sumOf = (rows: { amount_minor: number }[]) => rows.reduce((sum, { amount_minor }) => sum + amount_minor, 0);

/** A quotation as an officer wrote it; what doesn't add up is refused. */
function readQuote(given: ReplyRecord, project: Kept<Project>): Quote {
  const { terms, tax_minor = 0 } = given;
  const currency = asText(given.currency);
  if (!CURRENCIES.includes(currency)) throw new Refusal(422, "The House doesn’t quote in that currency.");
  if (terms !== "full_advance" && terms !== "milestone") throw new Refusal(422, "Choose the terms of payment.");
  // A tax left out counts as 0 through the default above. Null or a text such as "5" is no integer
  // and is refused.
  if (!Number.isInteger(tax_minor) || Number(tax_minor) < 0) throw new Refusal(422, "The tax is no amount.");
  const items = priced(given.line_items, "description", "line");
  const tranches = priced(given.schedule, "label", "tranche");
  const subtotal_minor = sumOf(items);
  const total_minor = subtotal_minor + Number(tax_minor);
  // The match has to be exact: 100,000 for the lines and 5,000 of tax allow tranches of 5,000 and
  // 100,000, but not 100,000 alone.
  if (sumOf(tranches) !== total_minor) throw new Refusal(422, "The tranches don’t add up to the total.");
  const milestones = milestonesToPrice(project).map(({ id }) => id);
  const schedule = tranches.map(({ about: label, amount_minor, row }) => {
    // An empty id becomes undefined, which means a tranche that waits for no milestone.
    const milestone_id = asText(row.milestone_id) || undefined;
    // The answer is 409 and not 422, because the project may have changed since the officer read
    // its milestones.
    if (milestone_id && !milestones.includes(milestone_id)) {
      throw new Refusal(409, "The project no longer has one of those milestones.");
    }
    return { label, amount_minor, milestone_id };
  });
  // The fields are picked one by one, and both sums are those worked out here, so a total sent
  // with the request has no effect.
  return {
    project_id: project.id,
    title: words(given, "title") || "Project quote",
    status: "draft",
    currency,
    line_items: items.map(({ about: description, amount_minor }) => ({ description, amount_minor })),
    subtotal_minor,
    tax_label: words(given, "tax_label"),
    tax_minor: Number(tax_minor),
    total_minor,
    terms,
    schedule,
  };
}

/** How an officer of the House answers what a member has submitted. What they write is the member's once it is sent. */
export const officerRoutes: Routes = ({ members }, house) => {
  const { store } = house;
  // The seat is tested before the answer runs, so a member gets 403 without learning whether the
  // project exists. A route added to this group has to be wrapped as well, since nothing else here
  // looks at the role.
  const byOfficer = (answer: (asked: Asked & SignedIn) => unknown) => (asked: Asked & SignedIn) => {
    requireHouseSeat(asked.seat);
    return answer(asked);
  };

  members.post(
    "/corporate/mandates/:id/proposals",
    byOfficer(({ id: project_id, given }) => {
      // The account is the member's and not the officer's; otherwise the proposal wouldn't turn up
      // in the member's list.
      const { account_id } = requireUnderWay(store, project_id);
      const { blueprint: blueprint_amendment } = given;
      if (!isRecord(blueprint_amendment)) throw new Refusal(422, "A proposal needs the amended blueprint.");
      const [title, body] = [words(given, "title"), words(given, "body")];
      const fields = { blueprint_amendment };
      const { id } = proposals.create(store, { account_id, project_id, title, body, status: "draft", fields });
      return { id };
    }),
  );

  members.post(
    "/corporate/proposals/:id/send",
    byOfficer(({ id }) => {
      // Until this request comes, the member's list leaves the proposal out.
      sendProposal(house, id);
      return {};
    }),
  );

  // This is where a quotation begins and no limit on it: `readQuote` takes any of the House's
  // currencies, whatever the member's country.
  members.get(
    "/corporate/projects/:id/quote-currency",
    byOfficer(({ id }) => ({ currency: quoteCurrencyFor(store, requireUnderWay(store, id).account_id) })),
  );

  members.post(
    "/corporate/projects/:id/quotes",
    byOfficer(({ id: projectId, given }) => {
      const project = requireUnderWay(store, projectId);
      const { id } = quotes.create(store, { account_id: project.account_id, ...readQuote(given, project) });
      return { id };
    }),
  );

  members.post(
    "/corporate/quotes/:id/send",
    byOfficer(({ id }) => {
      sendQuote(house, id);
      return {};
    }),
  );
};
