/*
 * Holds the data that the Desk's book starts with, and the rules on which gates a deal must clear.
 * Records point at one another by plain id strings: a message names its thread, a thread its
 * client and perhaps its deal, a mail or note its deal. Nothing here checks those links, so an id
 * has to be changed everywhere at once. A push is kept twice, in the item's `pushed` list and in
 * `pushedFeed` under the client, and the two must agree, as they do for INV-91 and CL-001.
 */
import type { ChatMessage } from "../../chat/memory/chatMessage";
import { REAL_ESTATE_GREETING } from "../state/conciergeThreads";
import { makeLedgerEvent, SEED_TIME } from "../state/ledger";
import type { BookRecord, DemoClient, DeskDeal } from "./bookRecords";

/**
 * One day in milliseconds. Times in the seed are written as `SEED_TIME` less an age, such as `4 *
 * DAY` or 6_000_000 for 100 minutes, so the records keep their order and distance if `SEED_TIME`
 * moves.
 */
const DAY = 86_400_000;

/** Who signs for the House in its book. */
export const DESK_OFFICER_NAME = "Nadia Farouk";
/**
 * The bare names are kept apart from the signatures below, because messages and mails use a name
 * within other text.
 */
export const MLRO_OFFICER_NAME = "Jonas Weber";
/**
 * The form in which an officer signs cleared gates and ledger events: role first, then name.
 */
export const DESK_OFFICER = `Desk · ${DESK_OFFICER_NAME}`;
export const MLRO_OFFICER = `MLRO · ${MLRO_OFFICER_NAME}`;

/**
 * `ceiling` is a number that the client register formats as money, while `budget` is free text
 * that may hold several sums. `interests` are matched against the class of an item of supply, so
 * they must use the class words known there. CL-003 is the one client still under KYC review,
 * which keeps that state visible on the pages.
 */
export const DEMO_CLIENTS: readonly DemoClient[] = [
  {
    id: "CL-001",
    name: "N. Rahimi",
    tier: "II",
    ceiling: 5_000_000,
    kyc: "VERIFIED",
    interests: ["land", "property"],
    budget: "AED 300k · AED 12M",
    joined: "2026-03",
  },
  {
    id: "CL-002",
    name: "S. Lindqvist",
    tier: "III",
    ceiling: 25_000_000,
    kyc: "VERIFIED",
    interests: ["property", "development"],
    budget: "AED 30M",
    joined: "2025-11",
  },
  {
    id: "CL-003",
    name: "P. Moreau",
    tier: "I",
    ceiling: 800_000,
    kyc: "REVIEW",
    interests: ["development", "land"],
    budget: "AED 900k",
    joined: "2026-06",
  },
];

/**
 * `as const` keeps the tuple's length in the type, so `property[0]` below is known to exist. The
 * first entry is the asset of the seeded deal ZQ-2207; putting another before it would give that
 * deal a different asset.
 */
export const DEMO_ASSETS = {
  property: [
    {
      id: "p1",
      title: "Waterfront Villa · Jumeirah Bay",
      spec: "5BR · 8,400 sqft · private berth · vacant on transfer",
      ref: "Market ~AED 9.4–10.2M",
      verdict: "Secured below market",
      conf: "HIGH",
      prov: "VERIFIED",
      note: "Off-market. The House holds a purchase position at a documented discount.",
      loc: "Dubai, UAE",
    },
    {
      id: "p2",
      title: "Sky Penthouse · Downtown",
      spec: "4BR · 6,100 sqft · full Burj view · Oqood",
      ref: "Market ~AED 7.1–7.8M",
      verdict: "Assignment opportunity",
      conf: "MEDIUM",
      prov: "VERIFIED",
      note: "Off-plan assignment past 40% threshold. Developer NOC pre-cleared.",
      loc: "Dubai, UAE",
    },
  ],
} as const;

/**
 * One list serves both "development" and "offplan", so the two classes cannot come to differ in
 * what they ask for.
 */
const OFFPLAN_GATES = ["KYC / MLRO sign-off", "SPA reviewed & signed", "Funds to developer escrow", "Oqood registered"];

/** What must be cleared before a deal settles, by asset class. */
const SETTLEMENT_GATES = {
  land: ["KYC / MLRO sign-off", "Funds escrowed", "Master-developer consent", "Plot registered · title → buyer"],
  property: [
    "KYC / MLRO sign-off (both sides)",
    "Buyer funds escrowed — irrevocable",
    "Leg-2 NOC in hand",
    "Leg 1 registered · title → ZQ",
    "Leg 2 registered · clean title → buyer",
  ],
  development: OFFPLAN_GATES,
  offplan: OFFPLAN_GATES,
} as const;

/** Whatever has no gates of its own is settled like land, as its costs are. */
export const gatesOf = (cls: string): readonly string[] =>
  Object.hasOwn(SETTLEMENT_GATES, cls) ? SETTLEMENT_GATES[cls as keyof typeof SETTLEMENT_GATES] : SETTLEMENT_GATES.land;

/**
 * Names the same two classes that share `OFFPLAN_GATES`. A further off-plan class has to be added
 * both here and to `SETTLEMENT_GATES`; without an entry there, `gatesOf` would give it the gates
 * of land.
 */
export const isOffplanClass = (cls: string): boolean => cls === "development" || cls === "offplan";

/**
 * Builds a client's general thread, with an id such as "TH-G-CL-001". The thread carries no text
 * itself: messages are listed apart and find it by that id, so the pattern and the ids written out
 * in `messages` must stay the same.
 */
const general = (client: string) => ({
  id: `TH-G-${client}`,
  clientId: client,
  kind: "general" as const,
  surface: "client-concierge" as const,
  unread: 0,
  title: "Welcome to the House",
  createdTs: SEED_TIME - DAY,
});
/**
 * Like the general thread, but with "TH-S-" in its id and no title of its own. `supportLine`
 * builds the same id again, so a changed prefix has to change in both, or the opening lines lose
 * their thread.
 */
const support = (client: string) => ({
  id: `TH-S-${client}`,
  clientId: client,
  kind: "support" as const,
  surface: "client-concierge" as const,
  unread: 0,
  title: null,
  createdTs: SEED_TIME - DAY,
});
/**
 * The opening message of a client's support thread, dated at the moment the thread was created.
 * The message id is passed in, as it does not follow from the client, and must differ from all
 * others in `messages`.
 */
const supportLine = (id: string, client: string) => ({
  id,
  threadId: `TH-S-${client}`,
  who: "agent" as const,
  text: "This is your live line to the House — questions, assistance, and a named human whenever you wish. For a new acquisition, speak to the Concierge.",
  ts: SEED_TIME - DAY,
});

/**
 * The one seeded deal, whose figures have to agree. The quote's first line is the acquisition, and
 * `dealMargin` counts each later line as pass-through, so the order matters: 340,000 + 9,500 +
 * 14,000 + 12,000 = 375,500, and 8,875,500 − 375,500 − 7,900,000 leaves 600,000. The total is
 * written out, not summed, so a changed line needs a changed total. `basisCost` repeats the last
 * offer. Gates 0 and 1 are cleared, signed by the MLRO and the Desk; from index 2 on the signer is
 * null. `opened` is plain text, not derived from `openedTs`.
 */
const VILLA: DeskDeal = {
  id: "ZQ-2207",
  clientId: "CL-002",
  cls: "property",
  asset: DEMO_ASSETS.property[0],
  state: "in_execution",
  structure: "PRINCIPAL · SIMULTANEOUS CLOSING",
  basisCost: 7_900_000,
  agreedAmount: 7_900_000,
  offers: [
    { dir: "out", amount: 7_600_000, note: "Opening — supported by 4 comps, vacant-on-transfer" },
    { dir: "in", amount: 8_150_000, note: "Seller counter via broker" },
    { dir: "out", amount: 7_900_000, note: "Final position — accepted same day" },
  ],
  quote: {
    status: "accepted",
    lines: [
      ["Property acquisition (secured position)", 8_500_000],
      ["DLD transfer fee — acquisition leg (4%)", 340_000],
      ["Developer NOC & trustee", 9_500],
      ["Conveyancing & survey", 14_000],
      ["Escrow — title-linked (release on clean title)", 12_000],
    ],
    total: 8_875_500,
  },
  gates: SETTLEMENT_GATES.property.map((name, at) => ({
    name,
    cleared: at < 2,
    by: [MLRO_OFFICER, DESK_OFFICER][at] ?? null,
  })),
  opened: "02 JUL",
  openedTs: SEED_TIME - 4 * DAY,
};

/** The book as every page of the Desk starts it. */
export const SEED_STORE: BookRecord & { messages: readonly ChatMessage[] } = {
  clients: DEMO_CLIENTS,
  threads: [
    general("CL-001"),
    general("CL-002"),
    general("CL-003"),
    support("CL-001"),
    support("CL-002"),
    support("CL-003"),
    {
      id: "TH-ZQ-2207",
      clientId: "CL-002",
      kind: "deal",
      surface: "client-concierge",
      dealRef: "ZQ-2207",
      unread: 0,
      title: null,
      createdTs: VILLA.openedTs,
    },
  ],
  messages: [
    { id: "ms1", threadId: "TH-G-CL-001", who: "agent", text: REAL_ESTATE_GREETING, ts: SEED_TIME - DAY },
    supportLine("ms0a", "CL-001"),
    supportLine("ms0b", "CL-002"),
    supportLine("ms0c", "CL-003"),
    {
      id: "ms2",
      threadId: "TH-ZQ-2207",
      who: "agent",
      text: "This is your private line for ZQ-2207 · Waterfront Villa, Jumeirah Bay. Ask anything about this acquisition — I hold its full record.",
      ts: SEED_TIME - 6_000_000,
    },
    {
      id: "ms3",
      threadId: "TH-ZQ-2207",
      who: "staff",
      staffName: `${DESK_OFFICER_NAME} · The Desk`,
      text: "Escrow is funded and the Leg-2 NOC is in hand. We are cleared to register both legs — I will confirm the trustee appointment personally.",
      ts: SEED_TIME - 5_200_000,
    },
  ],
  mandates: [
    {
      id: "M-1041",
      clientId: "CL-001",
      brief: "Palm Jumeirah frond plot, build-ready, under AED 22M",
      cls: "land",
      budget: 22_000_000,
      state: "shortlist_ready",
      created: "05 JUL 06:12",
    },
  ],
  deals: [VILLA],
  mail: {
    inbox: [
      {
        id: "MI-1",
        from: "noc@marsa-developers.example",
        subject: "ZQ-2207 · Leg-2 NOC — issued",
        body: "Dear Desk, further to your application, the No Objection Certificate for the onward transfer of Unit V-14, Jumeirah Bay is issued and attached. Valid 30 days. Settlement of service charges confirmed to date. Regards, Developer NOC Office.",
        ts: SEED_TIME - 7_000_000,
        read: false,
        dealRef: "ZQ-2207",
      },
      {
        id: "MI-2",
        from: "listings@frond-brokers.example",
        subject: "Palm frond plot — seller position",
        body: "I have just come off a call with the seller. They will consider a clean, unconditional close this week, but will not go below 19.8M without a same-day trustee appointment. What is the Desk's position? Karim, Frond Brokers",
        ts: SEED_TIME - 4_200_000,
        read: false,
        dealRef: null,
      },
      {
        id: "MI-3",
        from: "release@gulf-escrow.example",
        subject: "Escrow ref EE-88412 — funds confirmed irrevocable",
        body: "This confirms buyer funds of AED 8,870,000 are held under escrow ref EE-88412, release conditioned on clean title registration per instruction dated 02 Jul. No further action required.",
        ts: SEED_TIME - 3_000_000,
        read: true,
        dealRef: "ZQ-2207",
      },
    ],
    outbox: [
      {
        id: "MO-1",
        to: "noc@marsa-developers.example",
        subject: "ZQ-2207 · Leg-2 NOC application",
        body: `Dear colleagues, please find enclosed our application for the onward transfer NOC on Unit V-14. The trustee appointment follows the same day. ${DESK_OFFICER_NAME}, The Desk`,
        ts: SEED_TIME - 90_000_000,
        dealRef: null,
      },
    ],
  },
  notes: [
    {
      id: "N-1",
      title: "Meraas NOC turnaround",
      body: "Second same-week issuance — Meraas reliably under 48h when service charges are pre-cleared. Mark community as fast-NOC for simultaneous closings.",
      ts: SEED_TIME - DAY,
      dealRef: "ZQ-2207",
    },
  ],
  tasks: [
    { id: "TK-1", text: "Book trustee appointment — ZQ-2207 both legs", done: false, pri: "high" },
    { id: "TK-2", text: "Chase survey slot for the Palm frond plot (INV-91)", done: false, pri: "med" },
    { id: "TK-3", text: "Quarterly re-valuation run — portfolio assets", done: true, pri: "low" },
  ],
  inventory: [
    {
      id: "INV-88",
      kind: "PROJECT ALLOCATION",
      title: "Marsa Tower · 12-unit launch allocation",
      cls: "property",
      basis: "Developer channel · launch pricing −11%",
      units: 12,
      status: "MATCHING",
      pushed: [],
    },
    {
      id: "INV-91",
      kind: "SINGLE ASSET",
      title: "Frond Plot · Palm Jumeirah · 13,200 sqft",
      cls: "land",
      basis: "Secured below market −8%",
      units: 1,
      status: "LIVE",
      pushed: ["CL-001"],
    },
  ],
  events: [
    makeLedgerEvent("SYSTEM", "deal.settled", "ZQ-2141 · JGE fairway plot · settled AED 12,400,000", 2 * DAY),
    makeLedgerEvent(DESK_OFFICER, "noc.secured", "ZQ-2207 · Leg-2 NOC received — Meraas", 7_200_000),
    makeLedgerEvent(MLRO_OFFICER, "gate.cleared", "ZQ-2207 · KYC/MLRO both sides — clear", 6_900_000),
    makeLedgerEvent("SYSTEM", "escrow.funded", "ZQ-2207 · AED 8.87M committed — irrevocable", 5_400_000),
    makeLedgerEvent("Matching", "item.pushed", "INV-91 → CL-001 · score 0.94", 3_600_000),
    makeLedgerEvent("CL-001", "mandate.created", "M-1041 · Palm frond plot under AED 22M", 3_000_000),
  ],
  escalated: [],
  pushedFeed: { "CL-001": ["INV-91"] },
};
