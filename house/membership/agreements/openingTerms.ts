/*
 * Words the platform terms for five kinds of seat, in the shape that publishTerms takes. Four
 * clauses are written once and placed in all five lists; each list then goes through numbered as
 * the module loads, so a clause's number follows from its place. The result is plain data without
 * a link to the database: publishTerms stores a JSON copy of the body with its digest, and a later
 * edit here leaves the stored versions as they are.
 */
import { type AgreementBody, numbered } from "./agreementPdf";

/** What one kind of seat must accept before it opens. */
export interface SeatTerms {
  /**
   * Ties the terms to the seats: currentTerms looks them up by a seat's role, so terms whose role
   * no seat has are accepted by nobody. The role also starts the id, and versions are counted per
   * role: the first text published for "client" becomes "client-terms-1.0", the second
   * "client-terms-2.0". Two entries with one role would therefore not stand side by side once
   * published; the later one would be in force.
   */
  role: string;
  /**
   * Printed at the head of the agreement and used, with the version, as the title of the PDF and
   * of the accepted copy. The digest covers the body alone, so a new title doesn't change it.
   */
  title: string;
  /**
   * Stored beside the text, but neither hashed nor printed: printAgreement hands on only title,
   * version, digest and body. Whatever is to bind a member has to stand in the body; the summary
   * can only repeat it in short.
   */
  summary: string;
  /**
   * Turned into JSON as it stands, and that string is what gets hashed. The order of the fields
   * counts as much as the wording: an entry with parties_note before preamble would have another
   * digest for the same words. The printed page would not show the difference, because it takes
   * the fields by name: preamble, parties note, then the clauses.
   */
  body: AgreementBody;
}

/**
 * Carries no number, because that depends on the list: the clause on identity is 6 for clients and
 * 8 for developers. The pairs are only read when numbers are given and new objects are built from
 * them, so one pair can serve several lists. Both parts are strings, so the compiler won't notice
 * if they are swapped; the whole text would then be printed as the heading.
 */
type Clause = readonly [heading: string, body: string];

/**
 * Stands in all five lists, so it speaks of "you", which every parties note defines, and avoids
 * "your brokerage" and "your company", which are defined for one role each. It becomes number 6
 * for clients, 7 for brokers and agents, 8 for developers and investors. The duty to report
 * without telling has a counterpart in the clients' clause on suspension, which promises reasons
 * "unless the law forbids it"; without that exception the two would contradict each other.
 */
const identityChecks: Clause = [
  "Identity, source of funds and sanctions",
  "The laws of the United Arab Emirates on money laundering, the financing of terrorism and sanctions bind the House. You will give it true and current documents on your identity, on those who ultimately own or control any company you act for and, where it asks, on the origin of funds. The House may check these with public registers and licensed screening services, may hold back a transaction until the checks are complete, and must report suspicion to the competent authority without telling you.",
];

/**
 * Comes right after the clause on discretion or confidentiality in each list: number 8 for
 * clients, 9 for brokers and agents, 10 for developers and investors. That clause is worded for
 * each role; this one is about what the House itself holds and reads the same for everyone.
 * Records are erased only when the period set by law is over, so giving up a seat doesn't by
 * itself remove them.
 */
const personalInformation: Clause = [
  "Your information",
  "The House uses the information you give, and the record of what you do on this platform, to run your seat, to carry out your instructions and to meet its legal duties. It shares only what a transaction needs, with the parties, registrars, banks and advisers who need it. You may ask at any time what is held about you and have errors corrected. Records that the law requires are kept for the period it sets and then erased.",
];

/**
 * Describes what acceptTerms does, so the two must change together: it records the digest, the
 * time and the name, and files a copy among the contracts. The exact text is kept in the row of
 * the published version, and the copy is printed again from these records whenever its bytes are
 * asked for. The clause also counts on a screen that shows two declarations below the text; with
 * more or fewer of them, this wording would no longer fit.
 */
const electronicRecords: Clause = [
  "Electronic records and signatures",
  "You and the House agree to contract electronically. Typing your full legal name and confirming the two declarations below this text has the same effect as signing on paper. The House keeps the exact text you accepted with its digest, the time and your name, and files a copy in your agreements archive. Notices may be given on this platform or by e-mail to your registered address and count as received on the next working day in Dubai.",
];

/**
 * Number 12 and last in each of the five lists. An acceptance belongs to one version's id, so
 * after a new publication acceptanceOf finds none for the new text, while the earlier record
 * stays, as the clause says. When publishNextVersions runs, it adds its own clause behind this one
 * as number 13. It removes an earlier one by comparing the whole heading with "Changes in this
 * version", so this clause remains although its heading begins with the same word.
 */
const changesLawAndDisputes: Clause = [
  "Changes, law and disputes",
  "The House may publish a new version of these terms. It applies to you only once you have accepted it; until then your workspace stays closed, and what was agreed before stays valid under the version in force at the time. These terms are governed by the laws of the Emirate of Dubai and the federal laws of the United Arab Emirates. The parties will first try for thirty days to settle a dispute between their principals; after that, the courts of Dubai have jurisdiction.",
];

/**
 * Twelve clauses, of which 6, 8, 9 and 12 are the shared ones. Order of rank matters here: under
 * clause 2 a mandate prevails over these terms for its own engagement, so a rule for one
 * engagement needs no change here. Clause 4 keeps offers open to withdrawal until a contract is
 * signed. Clause 5 excludes liability for money sent to an unconfirmed account, but only within
 * clause 11, which leaves fraud and gross negligence without a limit.
 */
const clientClauses: readonly Clause[] = [
  [
    "Your seat",
    "Your seat is personal. It was extended to you, or to the organisation you represent, by invitation, and may not be lent, sold or shared. Keep your access code, passkeys and devices to yourself, and tell the Desk without delay if you believe that someone else has used them. What is done from your seat counts as done by you until the Desk has received that notice.",
  ],
  [
    "What the House does for you",
    "The House introduces property, prepares and manages sales, purchases and lettings on your instruction, and arranges corporate services such as company formation, licences and residency through licensed providers. Each engagement has its own mandate, which states the scope, the fee and the term. Where a mandate and these terms differ, the mandate prevails for that engagement. No fee is due for holding a seat.",
  ],
  [
    "Listings, figures and the concierge",
    "Particulars, valuations, yields and market figures are given in good faith from sources the House considers reliable, but they are not a survey, a formal valuation or a promise of future value. The concierge answers with the help of software. It may be mistaken, and nothing it says is legal, tax or investment advice. Before you commit yourself, rely only on documents signed by the parties and on your own advisers.",
  ],
  [
    "Offers and instructions",
    "An offer, counter-offer or instruction that you send on this platform authorises the House to present it to the other side. It binds you to buy, sell or let only once you have signed the contract that the law requires for the transaction. Until then you may withdraw it by notice to the Desk, subject to any reservation agreement you have signed separately.",
  ],
  [
    "Money",
    "The House never asks for payment in a chat, in an e-mail or through the concierge. Deposits and purchase prices are paid only to the escrow, trustee or seller’s account named in the signed contract. Confirm the account details by speaking to your relationship manager before every first payment. The House is not liable for money sent to an account that was not confirmed in this way.",
  ],
  identityChecks,
  [
    "Discretion",
    "The House treats your identity, holdings and intentions as confidential and reveals them only on your instruction or where the law requires it. You owe the same discretion for what you learn here: off-market property, the names of other members, prices and documents. You may share them with your own advisers under the same duty. This clause outlives your seat.",
  ],
  personalInformation,
  electronicRecords,
  [
    "Suspension and closure",
    "You may give up your seat at any time by notice to the Desk. The House may suspend it where it has good reason to suspect misuse, a breach of these terms or a legal obstacle, and will tell you why unless the law forbids it. Closing a seat does not end a mandate or a contract already signed, and you may have a copy of your documents for ninety days afterwards.",
  ],
  [
    "Responsibility",
    "The House performs its services with the care of a professional firm and is liable for loss caused by its negligence. It is not liable for the acts of other parties, for decisions of authorities, or for interruptions of the platform that it could not reasonably prevent. Nothing in these terms limits liability for fraud, gross negligence or anything else for which the law allows no limit.",
  ],
  changesLawAndDisputes,
];

/**
 * Speaks of "your brokerage" for the firm and "you" for the person who accepts, as the parties
 * note defines them. The shared clauses are 7, 9, 10 and 12. Several periods run side by side and
 * must not be mixed up: a registered introduction prevails for six months, but a client introduced
 * by the House may not be dealt with alone for twelve. Eight months on, the first has lapsed and
 * the second still holds. Confidentiality lasts three years after the seat, and without limit for
 * the identity of private clients.
 */
const brokerClauses: readonly Clause[] = [
  [
    "Your brokerage and its licence",
    "Your brokerage confirms that it holds every licence and registration which the emirates where it works require, and that each person using its seats is registered with the competent land department. It will inform the Desk within two working days if a licence lapses, is suspended or is restricted. During that time its seats may be used to read, but not to trade.",
  ],
  [
    "Co-operation on transactions",
    "The House and your brokerage work together on single transactions, not in partnership. Neither may bind the other. An introduction counts once the Desk has registered the client’s name against the property in writing; the first registration prevails for six months. Where two brokerages claim the same introduction, the Desk decides on the written record and gives its reasons to both.",
  ],
  [
    "Listings and advertising",
    "You may enter a listing only with the owner’s signed authority and a valid advertising permit, and will withdraw it within one working day after either has ended. Particulars must be accurate and photographs your own or licensed. Property that the House marks as private may be shown to a named client, but not advertised, reposted or forwarded.",
  ],
  [
    "Commission",
    "Commission is shared as stated in the co-operation record of each transaction, which both sides confirm before the first viewing. It falls due when the transfer is registered and the commission has been received, and is paid within ten working days against a valid tax invoice. No commission is due where the law forbids it, and none may be taken from both sides without the written knowledge of each.",
  ],
  [
    "Clients of the House",
    "A client introduced by the House remains a client of the House. For twelve months after an introduction your brokerage will not deal with that client on the introduced property, or on another property of the same owner, without the House. The House gives the same undertaking for clients whom your brokerage has registered.",
  ],
  [
    "Money",
    "Your brokerage will not accept a client’s deposit in cash or in its own account. Deposits are paid to the escrow or trustee account named in the signed contract. Cheques received for safekeeping are recorded on the platform on the same day and returned or handed over against a receipt.",
  ],
  identityChecks,
  [
    "Confidentiality",
    "Names of clients and owners, prices, off-market property and the House’s documents are confidential. Only registered members of your brokerage who need them for a transaction may see them, and your brokerage answers for their discretion. This duty continues for three years after the seat has ended and, for the identity of private clients, without limit.",
  ],
  personalInformation,
  electronicRecords,
  [
    "Suspension and termination",
    "Either side may end this agreement by thirty days’ notice. The House may suspend a seat at once if a licence is missing, a listing misleads or confidence has been broken. Commission on introductions registered before the end remains payable under the terms of their record.",
  ],
  changesLawAndDisputes,
];

/**
 * The shared clauses are 8, 10, 11 and 12. Clause 3 protects a reservation "already confirmed"
 * from later price changes, and clause 4 says when that is: the form is signed and the fee has
 * reached the escrow account. With the form signed but the fee still on its way, a new price can
 * still apply. In clause 7 a delay has to be more than ninety days, so one of exactly ninety need
 * not be reported, and one of ninety-one must be within five working days.
 */
const developerClauses: readonly Clause[] = [
  [
    "Your company and its projects",
    "Your company confirms that it is registered as a developer in each emirate where it sells, that every project entered here is registered with the competent authority, and that it owns the land or holds the right to build on it. It will give the Desk the registration and escrow particulars of a project before the first unit is released.",
  ],
  [
    "Inventory and availability",
    "You keep the availability, areas, floor plans and prices of your units current. A unit shown as available may be offered to members of the House without asking again. If it was sold elsewhere, correct it within four working hours. Where a member reserved it in good faith before the correction, your company will offer a comparable unit on the same terms or return the reservation fee in full.",
  ],
  [
    "Prices, plans and incentives",
    "Prices, payment plans, service charge estimates and incentives are binding on your company for the period stated with them. Members of the House receive terms no less favourable than those given to the public on the same day. Changes apply from the time you publish them and never to a reservation already confirmed.",
  ],
  [
    "Reservations and escrow",
    "A reservation is confirmed when the buyer has signed the reservation form and the fee has reached the project’s escrow account. Instalments are paid to that account only. Your company issues the sale and purchase agreement within ten working days and registers the unit in the buyer’s name as the law requires.",
  ],
  [
    "Commission",
    "Your company pays the House the commission stated in the project’s marketing agreement for every unit sold to a buyer whom the House registered. It falls due when the buyer has paid the share of the price named there, and is paid within thirty days against a valid tax invoice. A sale concluded directly with a registered buyer within six months of the registration counts as a sale through the House.",
  ],
  [
    "Marketing material",
    "You grant the House the right to show your project’s names, marks, plans and pictures to its members and partners while the project is on the platform. You confirm that the material is accurate, approved where approval is needed and free of other parties’ rights. Completion dates and visualisations are marked as estimates.",
  ],
  [
    "Progress and delays",
    "You report construction progress at least every quarter, with the percentage certified by the project’s consultant. A delay of more than ninety days, a change of the approved plans or a dispute about the land is reported to the Desk within five working days, so that buyers can be told truthfully and in time.",
  ],
  identityChecks,
  [
    "Confidentiality",
    "Each side keeps the other’s confidential information to itself and uses it only for the sale of the project. This covers buyers’ names, unreleased inventory, net prices and commission. Your company will not approach buyers registered by the House for other projects without the House, for twelve months after the registration.",
  ],
  personalInformation,
  electronicRecords,
  changesLawAndDisputes,
];

/**
 * Leans on the appointment letter, which prevails where the two differ. The scale of commission
 * and the period of notice stand only there, so clauses 5 and 11 name no figures and needn't
 * change when a letter does. Clause 3 forbids payments from other parties, except the commission
 * recorded by the House; without that exception it would clash with clause 5. The shared clauses
 * are 7, 9, 10 and 12. Discretion has no end, while the ban on approaching clients ends six months
 * after the appointment.
 */
const agentClauses: readonly Clause[] = [
  [
    "Your appointment",
    "The House appoints you as an associate agent for the areas and services named in your appointment letter. You act in the name of the House towards clients, but may not sign contracts, alter fees or give undertakings on its behalf. Where your appointment letter and these terms differ, the letter prevails.",
  ],
  [
    "Registration and training",
    "You hold a personal broker’s registration with the competent land department, renew it in good time and complete the training that it and the House require. Tell the Desk at once if your registration, your residency or your right to work is in doubt. You may not advise clients until the matter is settled.",
  ],
  [
    "Conduct towards clients",
    "You put the client’s interest before your own, answer truthfully, and say so when you do not know. You disclose any interest that you, your family or your friends have in a property before the first viewing. You never accept a gift, discount or payment from another party to a transaction, except the commission recorded by the House.",
  ],
  [
    "Leads and client records",
    "Enquiries that reach you through the House, and the record of your work with them, belong to the House. Keep that record on this platform: notes of calls, viewings, offers and promises, entered by the end of the working day. Do not keep copies of client documents on private devices or in private accounts.",
  ],
  [
    "Commission",
    "Your share of the commission follows the scale in your appointment letter. It is earned when the transaction is registered and the House has been paid, and is settled with the next monthly statement. If a commission must be returned, your share is returned as well. You may question a statement within sixty days.",
  ],
  [
    "Money and documents",
    "You do not accept cash, and do not let a client’s money pass through your own account. Cheques, keys, title deeds and passports are handed to the Desk on the day you receive them, against a receipt that the client can see on the platform.",
  ],
  identityChecks,
  [
    "Discretion",
    "What you learn about clients, owners, prices and the plans of the House is confidential, during your appointment and afterwards. Speak of a client’s affairs only with those who work on them. For six months after your appointment ends you will not approach clients with whom you worked here about property they discussed with the House.",
  ],
  personalInformation,
  electronicRecords,
  [
    "End of the appointment",
    "Either side may end the appointment by the notice stated in the letter; the House may suspend your seat at once to protect a client. You then return keys, documents and devices and hand over open matters in good order. Commission already earned is paid, and open transactions are shared as the letter provides.",
  ],
  changesLawAndDisputes,
];

/**
 * Keeps what is shown apart from what binds: under clause 2 the documents of an investment prevail
 * over the platform, and under clause 4 an interest declared here becomes a commitment only when
 * the House has countersigned the subscription agreement. Until then no capital call can rest on
 * it. The shared clauses are 8, 10, 11 and 12. Clause 6 asks a transferee to pass the same checks
 * as the investor, so a change to the shared clause on identity reaches transfers as well.
 */
const investorClauses: readonly Clause[] = [
  [
    "Your seat",
    "Your seat lets you follow the investments you hold through the House, read the documents of those open to you and declare your interest. It is extended to professional and qualified investors only. You confirm that you meet that standard where you live and in the United Arab Emirates, and will tell the Desk if this changes.",
  ],
  [
    "No offer and no advice",
    "Nothing on this platform is a public offer or a recommendation to invest. An investment is offered only by its own memorandum and subscription agreement, to the persons named in them. Where a summary, a figure or an answer of the concierge differs from those documents, the documents prevail. Take advice from your own lawyers, tax advisers and auditors.",
  ],
  [
    "Risk",
    "Real estate investments can lose value, and you may lose the whole of what you commit. They cannot be sold at short notice, depend on borrowing and construction, and may pay nothing for years. Past results and projected returns are no promise. Commit only what you can afford to leave in place for the full term.",
  ],
  [
    "Commitments and capital calls",
    "An interest declared here is not binding. A commitment binds you once the House has countersigned your subscription agreement. Capital calls are issued as documents in your archive with at least ten working days’ notice. They are paid only to the account named in the subscription agreement, whose details you confirm with the Desk by voice before the first payment.",
  ],
  [
    "Reports and valuations",
    "You receive statements every quarter and audited accounts every year, where the vehicle’s documents provide for them. Values between two audits are estimates by the manager, made with care from recent evidence, and may differ from the price that a sale would reach. The House corrects errors as soon as it learns of them and tells you what has changed.",
  ],
  [
    "Transfers",
    "You may transfer an interest only as the vehicle’s documents allow and after the transferee has passed the same checks as you. The House may help to find a buyer among its members, but does not run a market and does not promise that a buyer will be found.",
  ],
  [
    "Conflicts of interest",
    "The House may act as manager, broker or adviser in the same investment and may invest alongside you. It discloses such a role, and the fees that come with it, in the documents of the investment. Allocation among investors follows a written policy, which you may ask to see.",
  ],
  identityChecks,
  [
    "Confidentiality",
    "Memoranda, models, reports and the names of other investors are confidential. You may show them to your advisers and, where the law requires it, to authorities. If an investment does not proceed, you will delete its documents at the request of the House, except for copies that you must keep by law.",
  ],
  personalInformation,
  electronicRecords,
  changesLawAndDisputes,
];

/** The platform terms the House opens with. */
export const openingTerms: readonly SeatTerms[] = [
  {
    role: "client",
    title: "Private Client Platform Terms",
    summary:
      "These terms govern your private seat with the House: what it does for you, how instructions and payments are handled, and how your affairs are kept in confidence.",
    body: {
      preamble:
        "Zorv Qent is a private house for real estate and corporate services in the United Arab Emirates. It works for a small number of clients, by invitation, and keeps their affairs to itself. These terms set out in plain words what you may expect from the House on this platform and what it expects from you. Please read them before you enter.",
      parties_note:
        "This agreement is made between Zorv Qent (the House) and the holder of this private client seat, acting personally or for the organisation to which the seat belongs (you).",
      clauses: numbered(clientClauses),
    },
  },
  {
    role: "broker",
    title: "Partner Brokerage Platform Terms",
    summary:
      "These terms govern how your brokerage and the House work together: licences, listings, introductions, commission and the protection of each other’s clients.",
    body: {
      preamble:
        "The House shares selected property and clients with a small circle of licensed brokerages. That circle holds because its members keep their word, enter accurate particulars and leave each other’s clients alone. These terms put that understanding in writing.",
      parties_note:
        "This agreement is made between Zorv Qent (the House) and the licensed brokerage to which this seat belongs (your brokerage), represented by the person who accepts it (you).",
      clauses: numbered(brokerClauses),
    },
  },
  {
    role: "developer",
    title: "Developer Partner Platform Terms",
    summary:
      "These terms govern the sale of your projects through the House: accurate inventory, binding prices, escrow, commission and honest reports on progress.",
    body: {
      preamble:
        "The House presents new projects to clients who rely on its word. It can do so only with developers who keep their inventory true, their prices firm and their buyers’ money in escrow. These terms state what each side undertakes when a project is offered on this platform.",
      parties_note:
        "This agreement is made between Zorv Qent (the House) and the development company to which this seat belongs (your company), represented by the person who accepts it (you).",
      clauses: numbered(developerClauses),
    },
  },
  {
    role: "agent",
    title: "Associate Agent Platform Terms",
    summary:
      "These terms accompany your appointment letter: how you act for the House, how client records and money are handled, and how commission is settled.",
    body: {
      preamble:
        "Clients meet the House in its agents. The House gives you its name, its clients’ trust and the tools of this platform; it asks in return for candour, care and good records. These terms apply to everything you do from this seat.",
      parties_note:
        "This agreement is made between Zorv Qent (the House) and the associate agent to whom this seat was extended (you).",
      clauses: numbered(agentClauses),
    },
  },
  {
    role: "investor",
    title: "Capital Partner Platform Terms",
    summary:
      "These terms govern your seat at the capital desk: what the documents shown to you mean, how commitments become binding, and the risks you accept.",
    body: {
      preamble:
        "The House invests in real estate of the United Arab Emirates together with a limited number of partners. This platform is where you read, follow and decide. These terms explain the standing of what you see here and the point at which a decision binds you.",
      parties_note:
        "This agreement is made between Zorv Qent (the House) and the investor to whom this seat was extended, acting personally or for the family office, fund or company to which the seat belongs (you).",
      clauses: numbered(investorClauses),
    },
  },
];
