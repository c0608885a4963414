/**
 * Holds the fixed answers of the counsel line and the laws they cite. Each law is made once by
 * law() and then shared by the passages that refer to it. A passage joins a pattern for questions,
 * a jurisdiction, an answer and its laws; numbers in square brackets in the answer point into that
 * list. The order of the passages matters, since patterns overlap and the first match is meant to
 * win.
 */
export interface Law {
  title: string;
  citation: string;
  url: string;
}

/**
 * "Can my landlord raise the rent?" fits both the rent and the tenancy patterns, and the rent
 * passage must stay ahead to answer it. The patterns have no "g" flag: with it, a pattern tested
 * again would start where its last match ended.
 */
export interface Passage {
  /** Words of the questions that the passage answers. */
  about: RegExp;
  jurisdiction: string;
  /**
   * "[1]" means the first entry of laws, "[2]" the second. In the off-plan passage these are the
   * interim register and the escrow law, so reordering laws without the text would cite the wrong
   * one.
   */
  answer: string;
  laws: readonly Law[];
}

/**
 * The path is put straight behind the base and its slash, so it starts without one, as
 * "dubai/2006/7" does.
 */
const law = (title: string, citation: string, path: string): Law => ({
  title,
  citation,
  url: `https://laws.example/${path}`,
});

const registration = law("Real Property Registration in the Emirate of Dubai", "Law No. 7 of 2006", "dubai/2006/7");
const interim = law("Interim Real Property Register in the Emirate of Dubai", "Law No. 13 of 2008", "dubai/2008/13");
/**
 * Two passages share this object, as [1] under escrow and as [2] under off-plan, so a change here
 * shows in both.
 */
const escrow = law("Escrow Accounts for Real Estate Development in Dubai", "Law No. 8 of 2007", "dubai/2007/8");
const tenancy = law("Relationship between Landlords and Tenants in Dubai", "Law No. 26 of 2007", "dubai/2007/26");
/**
 * Cited as [2] both for rent increases and for evictions, beside a different first law.
 */
const tenancyAmended = law("Amendment of Law No. 26 of 2007", "Law No. 33 of 2008", "dubai/2008/33");
const increases = law("Rent Increases for Real Property in Dubai", "Decree No. 43 of 2013", "dubai/2013/43");
const fees = law("Fees of the Land Department", "Executive Council Resolution No. 30 of 2013", "dubai/2013/er-30");
const difc = law("Real Property Law of the DIFC", "DIFC Law No. 10 of 2018", "difc/2018/10");

/** What the counsel line knows; the first passage that a question is about answers it. */
export const passages: readonly Passage[] = [
  {
    about: /escrow|developer.*(fail|insolv)|instal?ment/i,
    jurisdiction: "Dubai",
    answer:
      "A developer who sells off-plan must open an escrow account for the project, and what buyers pay goes there alone [1]. The money may be used only to build that project. Five per cent of the account’s value is held back for a year after the homes have been registered, against defects.",
    laws: [escrow],
  },
  {
    about: /off-?plan|oqood|interim|under construction/i,
    jurisdiction: "Dubai",
    answer:
      "The sale of a home that is still to be built counts only once it is entered in the interim register [1]; ask for that entry before you pay more than a reservation. Payments belong in the project’s escrow account [2].",
    laws: [interim, escrow],
  },
  {
    about: /\brent.*(increase|raise|rise)|(increase|raise).*\brent/i,
    jurisdiction: "Dubai",
    answer:
      "A landlord may raise the rent at renewal only when it lies more than 10% below the average for similar homes [1]: by 5% when it is 11 to 20% below, by 10% for 21 to 30%, by 15% for 31 to 40%, and by 20% beyond that. The change must be announced 90 days before the contract ends, unless both sides agreed otherwise [2].",
    laws: [increases, tenancyAmended],
  },
  {
    about: /evict|vacate|tenant|tenancy|landlord|\blease/i,
    jurisdiction: "Dubai",
    answer:
      "When the contract ends, a landlord may ask for the home back for a few reasons only, such as selling it or living there, and must give twelve months’ notice through a notary public or by registered mail [1][2]. During the contract there are others, unpaid rent among them.",
    laws: [tenancy, tenancyAmended],
  },
  {
    about: /difc|financial centre/i,
    jurisdiction: "DIFC",
    answer:
      "Property in the financial centre has a register and a law of its own [1]. A sale takes effect when it is registered there, not with the Land Department of the emirate.",
    laws: [difc],
  },
  {
    about: /foreign|freehold|non-?resident|\bown(ership)?\b|expat/i,
    jurisdiction: "Dubai",
    answer:
      "People who are not citizens may own property outright, or hold it for up to 99 years, in the areas that the Ruler has designated for it [1]. Whoever stands in the register is the owner: a signed contract alone does not transfer the title.",
    laws: [registration],
  },
  {
    about: /fee|cost|transfer|tax|charge/i,
    jurisdiction: "Dubai",
    answer:
      "The Land Department charges 4% of the price for registering a sale [1]. The law divides it between buyer and seller; in practice contracts often leave it to the buyer, so read that clause. A trustee’s fee and the agent’s commission come on top.",
    laws: [fees],
  },
];
