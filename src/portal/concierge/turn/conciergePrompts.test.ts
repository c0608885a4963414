/*
 * Pins the wording and order of what the model is told at both desks. The first two groups read
 * single lines out of holdingsContextLines, by their position in its text. The third builds whole
 * prompts from one shared turn and checks which headings they hold, in order. The last sets up a
 * terminal store and asks panelToldWith whether the open document is still told. A change of
 * wording in the prompts is meant to show up here.
 */
import { describe, expect, it } from "vitest";
import { readPortfolio } from "../../../mandates/records/offplanHoldings";
import type { HouseMode } from "../../../session/houseMode";
import { asRecord } from "../../../session/requests/replyFields";
import type { ChatAttachment } from "../../../vault/attachmentRecords";
import { changeConcierge, createTerminalStore } from "../../state/terminalStore";
import type { ClientHoldings } from "../state/clientHoldings";
import { corporateConciergePrompt } from "./corporateConciergePrompt";
import { holdingsContextLines } from "./holdingsContextLines";
import type { PromptedTurn } from "./promptedTurn";
import { realEstateConciergePrompt } from "./realEstateConciergePrompt";
import { panelToldWith } from "./systemPrompt";
import type { ThreadReference } from "./threadFilings";

const HOLDINGS_LOADING: ClientHoldings = { offplan: "loading", rooms: "loading", disposals: "loading" };

/**
 * Positions count from 1, so the first contract is P1 and the first room DR-1.
 */
const times = <Item>(count: number, item: (position: number) => Item) =>
  Array.from({ length: count }, (_, position) => item(position + 1));

/**
 * Without a count, contract_count is undefined, and the line has to fall back on the number of
 * contracts given.
 */
const offplanOf = (contracts: object[], count?: number) =>
  readPortfolio({ contracts, totals: { contract_count: count } });

describe("the line on off-plan contracts", () => {
  // The off-plan line is the third of the text, at index 2; a line added above it would break this
  // whole group.
  const line = (offplan: ClientHoldings["offplan"]) =>
    holdingsContextLines({ ...HOLDINGS_LOADING, offplan }).split("\n")[2] ?? "";

  it.each<[string, ClientHoldings["offplan"], string]>([
    ["loading", "loading", ": loading — say so if asked."],
    ["unreadable", "unreadable", ": could not be read right now — say so if asked."],
    ["empty", offplanOf([]), " (0 total contracts): none recorded on the client off-plan ledger."],
  ])("says when it is %s", (_case, offplan, said) => {
    expect(line(offplan)).toBe(`Client off-plan portfolio${said}`);
  });

  // Two reasons for "truncated": 20 contracts given are cut to 12, while 5 given of a counted 30
  // are all shown but still fall short of the total. With no count, the 5 given are the total.
  it.each([
    [20, 20, 12, "showing 12 of 20 total contracts (truncated)"],
    [5, 30, 5, "showing 5 of 30 total contracts (truncated)"],
    [5, undefined, 5, "5 total contracts"],
  ])("lists %o of %o contracts as %o", (given, counted, shown, phrase) => {
    const text = line(
      offplanOf(
        times(given, (id) => ({ project_name: `P${id}` })),
        counted,
      ),
    );
    expect(text).toContain(`(${phrase}): P1 [`);
    // Contracts are parted by "; ", so the number of pieces is the number of contracts shown. This
    // holds only while no contract's own text contains that separator.
    expect(text.split("; ")).toHaveLength(shown);
  });

  // Progress of 0 is a known value: it must read "verified progress 0%", not "unverified", and the
  // reason for the missing valuation moves on to the comparables.
  const known = { construction_progress_pct: 0, purchase_price_aed: 900 };
  const unavailable = "stage-adjusted valuation unavailable";
  // The cases climb from nothing known to everything known. Either a current or a ready-equivalent
  // value turns the reason into a pending refresh, but only the current one is told, as
  // unadjusted. Once there is a stage-adjusted value of 980, the 950 no longer appears beside it.
  it.each([
    [{}, `unit —, SPA AED 0, verified progress unverified, ${unavailable} (requires verified construction progress)`],
    [known, `SPA AED 900, verified progress 0%, ${unavailable} (requires current-quarter registered DLD comps)`],
    [
      { ...known, current_valuation_aed: 950 },
      `${unavailable} (pending valuation snapshot refresh at current progress), unadjusted comps valuation AED 950)`,
    ],
    [
      { ...known, ready_equivalent_value_aed: 990 },
      `${unavailable} (pending valuation snapshot refresh at current progress))`,
    ],
    [
      {
        ...{ unit_number: "1204", verified_progress_pct: 42.5, stage_adjusted_valuation_aed: 980, escrow_account: 77 },
        ...{
          current_valuation_aed: 950,
          next_milestone: { milestone_name: "Topping out", amount_aed: 9, due_date: "2027-01-25" },
        },
      },
      "(unit 1204, SPA AED 0, verified progress 42.5%, stage-adjusted valuation AED 980, escrow 77, next instalment to pay: Topping out (upcoming, AED 9, due 2027-01-25))",
    ],
  ])("tells of %o only what is known", (contract, said) => {
    expect(line(offplanOf([contract]))).toContain(said);
  });
});

describe("the line on holdings", () => {
  const room = (id: number, status = "signed") => ({ id: `DR-${id}`, status });
  const flat = { id: "DP-1", status: "listed", unit_no: "7", community: "Dubai Marina", beds: "2", size_sqft: 1200 };
  const acquisition = "DR-1 [area: Dubai, signed acquisition (terms signed — not settled title)]";
  const sale = "unit 7 [area: Dubai Marina, 2BR, 1200 sqft, disposal listed]";

  // A room still in qualification and disposals that were withdrawn or declined count as nothing,
  // so the total stays 0. When one of the two lists is loading or unreadable, the line says so
  // instead of passing it off as empty.
  it.each<[string, Pick<ClientHoldings, "rooms" | "disposals">, string]>([
    ["nothing", { rooms: [], disposals: [] }, " (0 total): none recorded on the client holdings ledger."],
    [
      "nothing that counts",
      {
        rooms: [room(1, "qualification")],
        disposals: [
          { ...flat, status: "withdrawn" },
          { ...flat, status: "declined" },
        ],
      },
      " (0 total): none recorded on the client holdings ledger.",
    ],
    ["both", { rooms: [room(1)], disposals: [flat] }, ` (2 total; areas & attributes): ${acquisition}; ${sale}.`],
    [
      "what is there when the rest isn't",
      { rooms: "loading", disposals: [flat] },
      ` (1 total; areas & attributes): ${sale} [signed acquisitions loading — say so if asked].`,
    ],
    [
      "why there is nothing",
      { rooms: "unreadable", disposals: "loading" },
      ": signed acquisitions could not be read right now — say so if asked; disposals loading — say so if asked.",
    ],
  ])("tells %s", (_case, held, said) => {
    // The holdings line is the fourth, right after the off-plan one.
    const [, , , line] = holdingsContextLines({ offplan: "loading", ...held }).split("\n");
    expect(line).toBe(`Client property holdings & signed acquisitions${said}`);
  });

  it("leaves what the homes are worth together, and all that is due, to the portfolio", () => {
    const told = holdingsContextLines({ offplan: "loading", rooms: [room(1)], disposals: [flat] });
    // The pattern allows no full stop in between, so both halves must stand in the same sentence.
    expect(told).toMatch(/Only the portfolio tells [^.]* worth together and all that falls due/);
  });

  it("says how much of a long list it leaves out", () => {
    const held = { offplan: "loading", rooms: times(14, room), disposals: [flat] } as const;
    // Of 14 acquisitions 12 are shown, and the single disposal is too: 13 of 15.
    expect(holdingsContextLines(held)).toContain(
      "(showing 13 of 15 total holdings — truncated (12/14 signed acquisitions, 1/1 disposals); areas & attributes)",
    );
  });
});

describe("what the model is told", () => {
  // 20:00 UTC on 31 January is midnight in Dubai, four hours ahead, so the prompt has to say 1
  // February. A clock left on UTC would fail the check.
  const turn: PromptedTurn = {
    clientName: "Layla",
    standing: "verified Tier 2",
    attachedKinds: [],
    notes: "\nFILED",
    openPanel: { title: "Lease" },
    now: new Date("2027-01-31T20:00:00Z"),
  };
  // Finds the known headings at the start of a line, in the order of the prompt. A block that is
  // missing, repeated or moved changes the list.
  const headings = (prompt: string) =>
    [
      ...prompt.matchAll(
        /^(HOUSE CLOCK|House conduct|Market data|Charts|Question cards|ROUTE|Working data|Client off|The member has)/gm,
      ),
    ].map(([, heading]) => heading);

  it("at the real-estate desk ends with what the client holds and reads", () => {
    const prompt = realEstateConciergePrompt({ ...turn, holdings: HOLDINGS_LOADING });
    expect(prompt).toContain("\n\nThe client is Layla (verified Tier 2).\nMulti-format documents");
    expect(prompt).toContain("media_vault_ids.\nFILED\n\nSourcing scope");
    expect(prompt).toContain("today is Monday 1 February 2027");
    expect(headings(prompt)).toEqual([
      ...["HOUSE CLOCK", "House conduct", "Market data", "Charts", "Question cards", "ROUTE", "Working data"],
      ...["Client off", "The member has"],
    ]);
    const attached = realEstateConciergePrompt({
      ...turn,
      attachedKinds: ["pdf", "image"],
      holdings: HOLDINGS_LOADING,
    });
    expect(attached).toContain("(verified Tier 2).\nThe client attached 2 item(s) (pdf, image). Examine them.");
  });

  it("at the Private Office speaks of the blueprint, never of the property market", () => {
    const corporate = {
      knowledge: "Approved.",
      book: { quotes: [asRecord({ id: "CQ-7" })] },
      brief: { title: "Ledger" },
    };
    const prompt = corporateConciergePrompt({ ...turn, ...corporate, attachedKinds: ["pdf"] });
    for (const told of [
      "\n\nApproved.",
      "CQ-7",
      '"Ledger"',
      "The member is a private client (Layla, verified Tier 2).",
    ]) {
      expect(prompt).toContain(told);
    }
    expect(prompt).toContain("\n\nThe member attached 1 item(s). Examine them");
    // The list has no "Market data", "Charts" or "Client off", which is how the test shows that
    // the property blocks stay out. "Question cards" comes before the clock because the persona,
    // which opens this prompt, brings it.
    expect(headings(prompt)).toEqual([
      ...["Question cards", "HOUSE CLOCK", "House conduct", "ROUTE", "Working data", "The member has"],
    ]);
  });
});

describe("the document that lies open", () => {
  const attachment = { kind: "file", name: "Deed.txt", file: new File(["x"], "Deed.txt") } as const;
  // Gives the title of the panel as the model would hear of it, or undefined when the panel is
  // held back. Every call has a store of its own, so no case sees the panel of another.
  const told = (
    houseMode: HouseMode,
    kind: "vault" | "map",
    attachments: readonly ChatAttachment[],
    atHand: readonly ThreadReference[] = [],
  ) => {
    const store = createTerminalStore({ houseMode });
    const context = { kind, name: "", title: "Lease", excerpt: "" };
    changeConcierge(store, { panel: { open: true, command: null, pressedAt: 0, context, kind: "" } });
    return panelToldWith({ attachments, references: null }, atHand, store.get())?.title;
  };

  it("gives way to those that come with the message, but not at the Private Office", () => {
    // At the real-estate desk an open vault document is dropped for a new attachment and equally
    // for a reference already at hand. A map isn't a document and stays, and so does a vault
    // document at the Private Office.
    expect(told("real_estate", "vault", [])).toBe("Lease");
    expect(told("real_estate", "vault", [attachment])).toBeUndefined();
    expect(told("real_estate", "vault", [], [{ kind: "vault", id: "d1", title: "Deed", badge: "" }])).toBeUndefined();
    expect(told("real_estate", "map", [attachment])).toBe("Lease");
    expect(told("corporate", "vault", [attachment])).toBe("Lease");
  });
});
