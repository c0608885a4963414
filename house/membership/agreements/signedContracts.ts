/*
 * Holds fixed sample contracts as plain data: the text of each agreement together with its title,
 * reference, version and two signature times. The clauses are written as pairs of heading and
 * text, and numbered turns them into the form the body needs once, while the module loads. Nothing
 * here sorts or checks the entries, so their order in the array is kept by hand. The wording and
 * the fields are not linked: periods and amounts stand in the prose, and a changed field leaves
 * the prose as it was.
 */
import { type AgreementBody, numbered } from "./agreementPdf";

/**
 * One contract that both sides have signed; both times are required, so a contract still waiting
 * for its second signature cannot be expressed. The client's name is not a field either. Each
 * parties_note points to "the client named in the appendix" instead, so whatever presents the
 * contract has to supply that name.
 */
export interface SeedContract {
  /**
   * The three titles here all differ. The route tests treat a title that starts with "Purchase
   * contract" as one signed by a represented other side rather than by the House, so that
   * beginning carries meaning; none of the titles below uses it.
   */
  title: string;
  /**
   * Unique among the entries below, each with its own middle part and closing number. The type is
   * a plain string, so neither a duplicate nor a malformed reference would be caught when the code
   * is compiled.
   */
  reference: string;
  /**
   * Kept as text because a number would lose the trailing zero: "1.0" would become 1.
   */
  version: string;
  /** When the client signed, then the House; ISO times in UTC. */
  signedAt: string;
  /**
   * Must be later than signedAt, which nothing enforces. In the data the gap runs from under an
   * hour (13:22:17 to 14:10:44) to nearly eighteen hours (11:40:09 to 05:31:55 the next day). This
   * time also matters to the wording: the confidentiality undertaking lasts five years, and the
   * sale mandate six months, from the second signature, so both periods count from here and not
   * from signedAt.
   */
  countersignedAt: string;
  /**
   * The legal wording, in reading order: a preamble, a note on the parties, then the clauses.
   * Amounts are prose only. The corporate services fee of AED 38,500, half on signature and half
   * on the licence, means two payments of AED 19,250, but no code here works that out.
   */
  body: AgreementBody;
}

/** What the demo client has already signed with the House, oldest first. */
export const signedContracts: readonly SeedContract[] = [
  {
    title: "Mutual Confidentiality Undertaking",
    reference: "ZQ-NDA-2026-031",
    version: "1.0",
    signedAt: "2026-02-09T07:12:40Z",
    countersignedAt: "2026-02-09T09:05:02Z",
    body: {
      preamble:
        "The client and the House wish to speak openly about the client’s holdings and about property that is not on the market. Each therefore gives the other the following undertaking.",
      parties_note: "This undertaking is given between Zorv Qent (the House) and the client named in the appendix.",
      clauses: numbered([
        [
          "What is confidential",
          "Everything that one side tells or shows the other about property, prices, owners, companies, finance or family is confidential, in whatever form it is given. Information is not confidential if it was public or lawfully known before, or if the receiving side worked it out without it.",
        ],
        [
          "Permitted use",
          "Confidential information is used only to consider and carry out transactions between the parties. It may be shown to advisers, lenders and licensed service providers who need it for that purpose and are bound to the same discretion.",
        ],
        [
          "Disclosure required by law",
          "If a court or an authority demands disclosure, the side concerned informs the other beforehand where the law allows it, and discloses no more than is demanded.",
        ],
        [
          "Return and deletion",
          "At the request of the side that gave it, information is returned or deleted within fourteen days, except for copies that must be kept by law. Those remain subject to this undertaking.",
        ],
        [
          "Term and law",
          "This undertaking takes effect with the second signature and lasts for five years. It is governed by the laws of the Emirate of Dubai and the federal laws of the United Arab Emirates; the courts of Dubai have jurisdiction.",
        ],
      ]),
    },
  },
  {
    title: "Corporate Services Engagement",
    reference: "ZQ-CSE-2026-118",
    version: "1.2",
    signedAt: "2026-05-18T11:40:09Z",
    countersignedAt: "2026-05-19T05:31:55Z",
    body: {
      preamble:
        "The client wishes to hold two apartments in Dubai through a company of its own. The House has explained the available forms of company and their costs, and is engaged to set the company up and keep it in good standing.",
      parties_note: "This engagement is made between Zorv Qent (the House) and the client named in the appendix.",
      clauses: numbered([
        [
          "Scope",
          "The House prepares the company’s documents, files the application for its licence, arranges a registered address and a bank introduction, and registers the two apartments in the company’s name once the licence has been issued.",
        ],
        [
          "What the client provides",
          "The client provides certified identity documents, proof of address and a statement on the origin of funds within ten working days. The timetable begins when they are complete.",
        ],
        [
          "Fees and expenses",
          "The fee is AED 38,500, half of it due on signature and half when the licence is issued. Government and registration fees are charged at cost against receipts. From the second year, upkeep costs AED 12,000 a year, invoiced in advance.",
        ],
        [
          "Limits of the engagement",
          "The House does not give tax advice and cannot promise that a bank will open an account. If an authority refuses the licence for a reason that lies with the House, the fee already paid is returned.",
        ],
        [
          "Term",
          "The engagement continues from year to year. Either side may end it by sixty days’ notice before the licence falls due for renewal. The House then hands over the company’s records in good order.",
        ],
        [
          "Law and disputes",
          "This engagement is governed by the laws of the Emirate of Dubai and the federal laws of the United Arab Emirates; the courts of Dubai have jurisdiction.",
        ],
      ]),
    },
  },
  {
    title: "Exclusive Sale Mandate",
    reference: "ZQ-MND-2026-204",
    version: "1.0",
    signedAt: "2026-09-03T13:22:17Z",
    countersignedAt: "2026-09-03T14:10:44Z",
    body: {
      preamble:
        "The client owns a three-bedroom apartment on the waterfront of Dubai and wishes to sell it discreetly. The House accepts the mandate to find a buyer on the following terms.",
      parties_note: "This mandate is given by the client named in the appendix to Zorv Qent (the House).",
      clauses: numbered([
        [
          "Mandate",
          "The House alone offers the apartment, for six months from the second signature. It is first shown to members of the House. Public advertising needs the client’s written consent and a valid advertising permit.",
        ],
        [
          "Price",
          "The asking price is AED 7,450,000. The House passes on every serious offer on the day it arrives, including those below the asking price. Only the client decides whether to accept.",
        ],
        [
          "Commission",
          "The client pays the House two per cent of the sale price, plus value added tax, when the transfer is registered. No commission is due if the apartment is not sold.",
        ],
        [
          "The client’s part",
          "The client confirms sole ownership, names every charge on the apartment, and gives access for viewings with a day’s notice. Enquiries that reach the client directly are passed to the House while the mandate lasts.",
        ],
        [
          "Buyers introduced by the House",
          "If a buyer whom the House introduced in writing buys the apartment within six months after the mandate has ended, the commission is due as if the mandate were still in force.",
        ],
        [
          "Law and disputes",
          "This mandate is governed by the laws of the Emirate of Dubai and the federal laws of the United Arab Emirates; the courts of Dubai have jurisdiction.",
        ],
      ]),
    },
  },
];
