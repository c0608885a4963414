/** A paper in a new member's Vault. It is printed when someone opens it. */
export interface Paper {
  /** The access code of the seat that filed it; the first client's own without one. */
  owner?: string;
  /**
   * Has to be unique among the papers: paperFile makes the file id from it, printedBytes takes the
   * first paper whose id matches, and seedShares looks up owner and document by it. After a change
   * of name, a document that was filed under the old id no longer finds its paper here.
   */
  name: string;
  /**
   * Printed as the centred heading, and also the first line of paperWords.
   */
  title: string;
  /**
   * Lower case with underscores, such as title_deed. It is not printed on the paper.
   */
  docType: string;
  /**
   * The papers below use executed and draft. As the type is a plain string, the compiler won't
   * catch a misspelt one.
   */
  status: string;
  /**
   * The papers below use F-property, F-contracts and F-documents; a misspelt one passes the
   * compiler here too.
   */
  folder: string;
  /** How long ago it was filed. */
  daysAgo: number;
  /**
   * Each pair becomes one line, in this order, on the sheet and in paperWords: "Unit No" and
   * "1204" give "Unit No: 1204". The colon is added there, so labels are written without one.
   * Values are finished text with their own units, as in 118.45 sqm on the deed and 1,790 sq ft on
   * the purchase agreement.
   */
  rows: readonly (readonly [label: string, value: string])[];
  /**
   * Printed below the rows in the same lettering as their values but with tighter lines, 16
   * instead of 20. It closes paperWords as the last line.
   */
  text: string;
}

/**
 * Papers about one home have to agree with each other: the deed and the tenancy contract of Heron
 * Tower 1204 repeat its building, its unit and its owner as landlord. Four of these papers are
 * shared by seedShares, which names them by file name and passes over a draft without an error
 * when no document is filed under it. One of the four, the market view, also carries a test of
 * sharing for reading only.
 */
export const papers: readonly Paper[] = [
  {
    name: "title-deed-heron-tower-1204.pdf",
    title: "Title deed, Heron Tower 1204",
    docType: "title_deed",
    status: "executed",
    folder: "F-property",
    daysAgo: 41,
    rows: [
      ["Certificate No", "14-2231/2024"],
      ["Community", "Marsa Dubai"],
      ["Building Name", "Heron Tower"],
      ["Unit No", "1204"],
      ["Bedrooms", "2"],
      ["Area", "118.45 sqm"],
      ["Owner", "Layla Haddad"],
    ],
    text: "This certificate states who owns the unit above according to the real property register on the day of its issue.",
  },
  {
    name: "tenancy-contract-heron-tower-1204.pdf",
    title: "Tenancy contract, Heron Tower 1204",
    docType: "tenancy_contract",
    status: "executed",
    folder: "F-contracts",
    daysAgo: 33,
    rows: [
      ["Building Name", "Heron Tower"],
      ["Unit No", "1204"],
      ["Landlord", "Layla Haddad"],
      ["Tenant", "Tidal Gym Management"],
      ["Period", "1 March 2026 to 28 February 2027"],
      ["Annual rent", "AED 168,000 in four payments"],
      ["Deposit", "AED 8,400"],
    ],
    text: "Either side may ask for other terms at renewal with 90 days’ notice. The landlord keeps the cooling in order; the tenant pays for what it uses.",
  },
  {
    name: "purchase-agreement-creek-lanterns-1804.pdf",
    title: "Sale and purchase agreement, Creek Lanterns 1804",
    docType: "sale_and_purchase_agreement",
    status: "executed",
    folder: "F-contracts",
    daysAgo: 12,
    rows: [
      ["Project", "Creek Lanterns"],
      ["Community", "Dubai Creek Harbour"],
      ["Unit No", "1804"],
      ["Bedrooms", "3"],
      ["Area", "1,790 sq ft"],
      ["Purchase price", "AED 3,850,000"],
      ["Handover", "30 June 2028"],
      ["Escrow account", "First Dune Bank 204-88"],
    ],
    text: "The price is paid in ten parts as the building rises: a tenth on signing, a tenth when the structure is complete, the last tenth at handover.",
  },
  {
    owner: "ZQ-NADIA-DESK",
    name: "house-view-dubai-marina.pdf",
    title: "The House’s view of Dubai Marina",
    docType: "market_report",
    status: "draft",
    folder: "F-documents",
    daysAgo: 5,
    rows: [
      ["Community", "Dubai Marina"],
      ["Prepared for", "Haddad Family Office"],
      ["Prepared by", "The acquisitions desk"],
    ],
    text: "Sellers ask for more than buyers pay. Whoever can wait until the spring will choose among more flats, and the ones with an open view will still be scarce.",
  },
  {
    owner: "ZQ-DANIEL-CREEK",
    name: "service-charges-harbour-steps.pdf",
    title: "Service charges, Harbour Steps",
    docType: "statement",
    status: "executed",
    folder: "F-property",
    daysAgo: 8,
    rows: [
      ["Building Name", "Harbour Steps"],
      ["Period", "2026"],
      ["Service charge", "AED 17 a square foot"],
    ],
    text: "Cooling is billed apart. The reserve for lifts and façade stands at AED 1.2 million.",
  },
  {
    name: "trade-licence-haddad-family-office.pdf",
    title: "Trade licence, Haddad Family Office",
    docType: "trade_licence",
    status: "executed",
    folder: "F-documents",
    daysAgo: 96,
    rows: [
      ["Licence No", "CN-404118"],
      ["Name", "Haddad Family Office"],
      ["Manager", "Layla Haddad"],
    ],
    text: "The office named above may hold and manage property for the family that owns it.",
  },
  {
    name: "electricity-bill-lakeside-sector-7.pdf",
    title: "Electricity bill, Lakeside Sector 7",
    docType: "utility_bill",
    status: "executed",
    folder: "F-documents",
    daysAgo: 190,
    rows: [
      ["Account holder", "Layla Haddad"],
      ["Address", "Villa 7, Lakeside Sector, Emirates Hills"],
    ],
    text: "The bill for the last month was paid in full.",
  },
  {
    owner: "ZQ-DANIEL-CREEK",
    name: "passport-daniel-okafor.pdf",
    title: "Passport, Daniel Okafor",
    docType: "passport",
    status: "executed",
    folder: "F-documents",
    daysAgo: 60,
    rows: [
      ["Name", "Daniel Okafor"],
      ["Passport No", "B50218834"],
    ],
    text: "A copy for the House’s file. It opens no border.",
  },
  {
    owner: "ZQ-DANIEL-CREEK",
    name: "tenancy-contract-harbour-steps-1406.pdf",
    title: "Tenancy contract, Harbour Steps 1406",
    docType: "tenancy_contract",
    status: "executed",
    folder: "F-documents",
    daysAgo: 60,
    rows: [
      ["Building Name", "Harbour Steps"],
      ["Unit No", "1406"],
      ["Tenant", "Daniel Okafor"],
    ],
    text: "The tenant lives in the home himself.",
  },
];
