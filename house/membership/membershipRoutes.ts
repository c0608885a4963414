/*
 * Takes a stranger from a web form or a mailed link to a stored access request or an access code.
 * Registering stores a request as "unconfirmed" and mails a token; confirming spends that token
 * and moves the request to "waiting". The reveal and invite links hand out a code, unless the
 * invitation is a referral, which ends as a waiting request instead. For each kind of link the GET
 * route reads the token to show what it holds, and the POST route spends it.
 */
import { INTEREST_OPTIONS } from "../../src/gate/membership/applicationChoices";
import { asList, asText, type ReplyRecord } from "../../src/session/requests/replyFields";
import {
  findMember,
  findSeat,
  giveSeat,
  isNature,
  issueAccessCode,
  type Nature,
  organisationNamed,
  seatRoles,
} from "../accounts";
import { queueMail } from "../outbox";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import { makeToken, readToken, spendToken } from "../tokens";
import { accessRequests } from "./accessRequests";
import { gateLink, type Invitation } from "./membershipLinks";

/**
 * Counted in minutes, 7 * 24 * 60 = 10080, because makeToken is given `minutes`. The mail below
 * promises "within a week", so the two must change together.
 */
const WEEK = 7 * 24 * 60;

const companyNatures: readonly Nature[] = ["brokerage", "developer", "fund", "corporate_client"];
const optionalTexts = [
  "company_name",
  "trade_licence",
  "website",
  "contact_title",
  "country",
  "emirate",
  "phone",
  "markets",
  "budget_range",
  "referral",
  "note",
] as const;

/** A trimmed text of one field, refused when it is unreasonably long. */
function fieldText(given: ReplyRecord, field: string, longest = 300): string {
  // Trimming comes before measuring, so surrounding blanks don't count: by default 300 characters
  // pass and 301 are refused.
  const text = asText(given[field]).trim();
  if (text.length > longest) throw new Refusal(400, `Please shorten what you entered (at most ${longest} characters).`);
  return text;
}

export function readName(given: ReplyRecord): string {
  const name = fieldText(given, "name");
  if (!name) throw new Refusal(400, "Please enter your full name.");
  return name;
}

export function readEmail(given: ReplyRecord): string {
  const email = fieldText(given, "email").toLowerCase();
  if (!/^[^\s@]+@[^\s@]+\.[^\s@.]+$/.test(email)) throw new Refusal(400, "Please enter a valid email address.");
  return email;
}

/**
 * An unknown, spent or expired token and a missing record behind it all get this same answer.
 */
const linkGone = () => new Refusal(410, "This link has already been used or has expired.");

/** How strangers become members: requests for access, invitations and the links to access codes. */
export const membershipRoutes: Routes = ({ anyone }, { store }) => {
  anyone.post("/auth/register", ({ given }) => {
    const name = readName(given);
    const email = readEmail(given);
    const { nature } = given;
    if (!isNature(nature)) throw new Refusal(400, "Please choose the nature of your business.");
    const texts = optionalTexts.map(
      (field) => [field, fieldText(given, field, field === "note" ? 5000 : 300)] as const,
    );
    // Blank fields are dropped, so `details` holds only what was filled in. A fund that sends "  "
    // as company_name therefore has no such key and is refused below.
    const details = Object.fromEntries(texts.filter(([, text]) => text));
    if (companyNatures.includes(nature) && !details.company_name) {
      throw new Refusal(400, "Company name is required for your nature of business.");
    }
    // Filtering the known options, not the given list, drops unknown values and duplicates and
    // keeps the order of INTEREST_OPTIONS.
    const interests = INTEREST_OPTIONS.map(({ value }) => value).filter((interest) =>
      asList(given.interests).includes(interest),
    );
    // The request, its token and the mail belong together: the token's subject is the new
    // request's id, and without the mail nobody could confirm it.
    store.inTransaction(() => {
      const { id } = accessRequests.create(store, { name, email, nature, status: "unconfirmed", details, interests });
      queueMail(store, {
        to: email,
        subject: "Confirm your request to the House",
        text: `${name}, someone asked the Desk for access in your name from this address. If it was you, confirm it with the link below within a week. If not, ignore this message: nothing will change.`,
        link: gateLink("confirm_request", makeToken(store, "confirm", { subject: id, minutes: WEEK })),
      });
    });
    return {};
  });

  anyone.get("/auth/register/confirm/:token", ({ given }) => {
    const link = readToken(store, "confirm", asText(given.token));
    const request = link && accessRequests.find(store, link.subject);
    if (!request) throw linkGone();
    const { nature, details, created_at } = request;
    // The applicant reads them as they stand.
    const interests = INTEREST_OPTIONS.filter(({ value }) => request.interests.includes(value)).map(
      ({ label }) => label,
    );
    return {
      request: {
        role: seatRoles[nature],
        company_name: details.company_name ?? "",
        interests,
        submitted_at: created_at,
      },
    };
  });

  anyone.post("/auth/register/confirm/:token", ({ given }) => {
    // Spending the token and changing the status share a transaction, so a link isn't used up
    // while its request stays unconfirmed.
    store.inTransaction(() => {
      const link = spendToken(store, "confirm", asText(given.token));
      if (!link) throw linkGone();
      accessRequests.change(store, link.subject, { status: "waiting" });
    });
    return {};
  });

  anyone.get("/membership/reveal/:token/info", ({ given }) => {
    const link = readToken(store, "reveal", asText(given.token));
    const seat = link && findSeat(store, link.subject);
    if (!seat) throw linkGone();
    const name = findMember(store, seat.member_id)?.name ?? "";
    return { kind: link.data.kind, name, role: seat.role, expires: link.expires_at };
  });

  anyone.post("/membership/reveal/:token/claim", ({ given }) =>
    store.inTransaction(() => {
      // The token's subject is a seat's account here, not a request. A seat that can't be found
      // refuses the claim before any code is issued.
      const link = spendToken(store, "reveal", asText(given.token));
      const seat = link && findSeat(store, link.subject);
      if (!seat) throw linkGone();
      return { name: findMember(store, seat.member_id)?.name ?? "", code: issueAccessCode(store, seat.account_id) };
    }),
  );

  anyone.get("/membership/invite/:token", ({ given }) => {
    const link = readToken<Invitation>(store, "invite", asText(given.token));
    if (!link) throw linkGone();
    // The invitation's content travels in the token's own data. Its email and nature are left out
    // of this reply.
    const { name, referral, invited_by, invited_by_org, org } = link.data;
    return { name, referral, invited_by, invited_by_org, org };
  });

  anyone.post("/membership/invite/:token/accept", ({ given }) => {
    // These fields are checked before the token is spent, so a missing name doesn't cost the guest
    // their link.
    const name = readName(given);
    const phone = fieldText(given, "phone");
    const company = fieldText(given, "company_name");
    return store.inTransaction(() => {
      const link = spendToken<Invitation>(store, "invite", asText(given.token));
      if (!link) throw linkGone();
      // Email and nature come from the invitation, never from the submitted form, so whoever
      // accepts can't choose another role.
      const { email, nature, org, referral, invited_by } = link.data;
      // A referral gives no seat yet. Its request starts as "waiting" and skips the confirming
      // mail, and the reply carries `pending: true` without a code.
      if (referral) {
        const details = Object.fromEntries(
          Object.entries({ joins: org, company_name: company, phone, referral: invited_by }).filter(([, text]) => text),
        );
        accessRequests.create(store, { name, email, nature, status: "waiting", details, interests: [] });
        return { name, pending: true };
      }
      // Without an organisation in the invitation, giveSeat gets undefined here.
      const joined = org ? organisationNamed(store, org).id : undefined;
      const seat = giveSeat(store, { name, email, phone }, seatRoles[nature], joined);
      return { name, pending: false, code: issueAccessCode(store, seat.account_id) };
    });
  });
};
