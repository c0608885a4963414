/*
 * Checks which lines the panel answers by itself and which go on to the House. Panel states are
 * built from `firstState`, and `read` makes the context from them before it asks `readPanelLine`,
 * so both modules are tried together. The large table compares receipts only; the smaller tests
 * after it look at the filters, at the answer to a question card and at the text for the model.
 */
import { expect, test } from "vitest";
import { answerToText } from "../../../chat/questions/questionAnswers";
import { firstState, type SplitViewState } from "../splitViewState";
import { readPanelLine } from "./panelChatCommands";
import { buildPanelChatContext, firstLineState } from "./panelChatContext";

/**
 * Has `ref` but no `id`, and its price already formatted, so the context takes "AED 38,500,000" as
 * it stands.
 */
const villa = { ref: "ZQ-1", title: "Frond K 14", community: "Palm Jumeirah", priceFormatted: "AED 38,500,000" };
/**
 * Every key but "notes" gets the title "Listings", so the receipts for "portfolio" and
 * "invitations" would say Listings too. `more` is spread last and can replace anything before it.
 */
const custom = (key: string, more: Partial<SplitViewState> = {}): SplitViewState => ({
  ...firstState,
  mode: "custom",
  customKey: { type: "custom", seq: 1, key, title: key === "notes" ? "Notes" : "Listings" },
  ...more,
});
/**
 * The labels try both directions of the match: "villa" is found within "Villa in JVC", while "the
 * loft in the marina" holds the whole of "Loft".
 */
const rows = [
  { id: 1, title: "Villa in JVC" },
  { id: 2, title: "Loft" },
];
const table: SplitViewState = { ...firstState, mode: "table", table: { title: "Leads", columns: [], rows } };
/**
 * `unfiltered` keeps a table from taking filters, so "Filter by Marina" gets a receipt in Leads
 * and none here.
 */
const mandates: SplitViewState = { ...table, table: { title: "Mandates", columns: [], rows, unfiltered: true } };
/**
 * A field may be editable and still not be set, since no row is open; `opened` adds the row that
 * "set budget to 5m" needs.
 */
const editable: SplitViewState = { ...table, table: { title: "Leads", columns: [], rows, editable: ["budget"] } };
/**
 * The row has only an `id`, which gives no title, so the receipt falls back to the table's name:
 * "in Leads".
 */
const opened: SplitViewState = { ...editable, tableSel: { key: "1", row: { id: 2 }, draft: null } };

/**
 * Starts from `firstLineState` each time, so no case sees what an earlier one picked or filtered.
 * The rows go to `readPanelLine` alone, where the open command looks for its match.
 */
const read = (line: string, state: SplitViewState) =>
  readPanelLine(line, {
    context: buildPanelChatContext(state, firstLineState),
    state,
    rows: state.table?.rows,
  });

// An undefined receipt means that the line is left to the House. Many cases come in pairs that
// differ only in the panel: a viewing is booked from the listings but not from "portfolio",
// whereas floor plans and intelligence open in any dossier. Refusals are cut before orders are
// read, so "villas, but not in JVC" filters by "villas"; a value for a field is read from the
// uncut line and keeps "not over 5m".
test.each<[line: string, state: SplitViewState, receipt: string | undefined]>([
  ["Show floor plans", custom("zqlistings", { activeProperty: villa }), "Switched Frond K 14 to the Floor Plans view."],
  ["switch to the specs", custom("zqlistings", { activeProperty: villa }), "Switched Frond K 14 tab to SPECS."],
  ["please enquire about the school fees", custom("notes"), undefined],
  ["Show the overview", custom("zqlistings", { activeProperty: villa }), "Switched Frond K 14 tab to OVERVIEW."],
  [
    "Compare this property",
    custom("zqlistings", { activeProperty: villa }),
    "Added Frond K 14 to the property comparison tray.",
  ],
  [
    "Analyse this property",
    custom("zqlistings", { activeProperty: villa }),
    "Switched Frond K 14 to the Qent Intelligence & Valuation view.",
  ],
  ["Analyse this property", custom("invitations", { activeProperty: villa }), undefined],
  [
    "Show Qent Intelligence",
    custom("portfolio", { activeProperty: villa }),
    "Switched Frond K 14 to the Qent Intelligence & Valuation view.",
  ],
  ["Analyse this property for my brother", custom("zqlistings", { activeProperty: villa }), undefined],
  ["Should I make an offer", custom("zqlistings", { activeProperty: villa }), undefined],
  ["Does the layout work for a family of five?", custom("zqlistings", { activeProperty: villa }), undefined],
  ["Save this property", custom("zqlistings"), undefined],
  ["Book a viewing", custom("zqlistings"), undefined],
  ["Book a viewing", custom("portfolio", { activeProperty: villa }), undefined],
  ["Compare this property", custom("invitations", { activeProperty: villa }), undefined],
  [
    "Show floor plans",
    custom("invitations", { activeProperty: villa }),
    "Switched Frond K 14 to the Floor Plans view.",
  ],
  ["Show all villas in Palm Jumeirah", custom("zqlistings"), 'Filtered Listings by "villas in Palm Jumeirah".'],
  [
    "Show me all listings in JVC",
    custom("zqlistings", { activeProperty: villa }),
    'Filtered Listings by "listings in JVC".',
  ],
  ["Show me all listings", custom("zqlistings", { activeProperty: villa }), "Returned to Listings inventory list."],
  ["Show all villas in Palm Jumeirah", custom("notes"), undefined],
  ["Show all villas, but not in JVC", custom("zqlistings"), 'Filtered Listings by "villas".'],
  ["Filter by no apartments", custom("zqlistings"), undefined],
  ["Filter out apartments", custom("zqlistings"), undefined],
  ["Show all but apartments", custom("zqlistings"), undefined],
  ["Show all my documents", custom("zqlistings"), undefined],
  ["I wont make an offer", custom("zqlistings", { activeProperty: villa }), undefined],
  ["Show all", custom("zqlistings"), "Cleared active filters in Listings. Showing all records."],
  ["Clear all filters", custom("zqlistings"), "Cleared active filters in Listings. Showing all records."],
  ["Remove all filters", custom("zqlistings"), "Cleared active filters in Listings. Showing all records."],
  ["Clear all notes", custom("zqlistings"), undefined],
  ["Show all", custom("notes"), undefined],
  ["Filter by Marina", custom("zqlistings"), 'Filtered Listings by "Marina".'],
  ["Filter by Marina", custom("notes"), undefined],
  ["Filter by Marina", table, 'Filtered Leads by "Marina".'],
  ["Filter by Marina", mandates, undefined],
  ["set budget to 5m", opened, 'Updated budget to "5m" in Leads.'],
  ["set budget to not over 5m", opened, 'Updated budget to "not over 5m" in Leads.'],
  ["set budget to 5m", editable, undefined],
  ["set owner to Daniel", opened, undefined],
  ["open villa", table, 'Opened "Villa in JVC" in Leads.'],
  ["open the loft in the marina", table, 'Opened "Loft" in Leads.'],
  ["open the door", table, undefined],
])("%j is answered with a receipt only where something happens", (line, state, receipt) => {
  // `readPanelLine` gives null for the House's lines, and the optional chaining turns that into
  // the undefined of the table.
  expect(read(line, state)?.receipt).toBe(receipt);
});

// Here the filters themselves count, not the receipt: "no more than" is a ceiling and must survive
// the cutting of refusals, while "not in JVC" must not keep the villas from being found.
test.each([
  ["Filter by no more than 40 million", { max_price_aed: 40_000_000 }],
  ["Show all villas, but not in JVC", { property_type: "villa" }],
])("%j asks for %j", (line, filters) => {
  // Compares only the parts named, so `term` and `replace` are left open.
  expect(read(line, custom("zqlistings"))?.command).toMatchObject({ kind: "filter", filters });
});

test("the answer to a question card is the House's, whatever its options say", () => {
  // The option is worded like an order on purpose, and a home is open in the listings below, where
  // such an order has its place.
  const request = { questions: [{ id: "q", question: "Next?", options: ["Book a viewing"] }] };
  const answers = [{ question_id: "q", selected_options: ["Book a viewing"], free_text: "" }];
  const line = answerToText(request as unknown as Parameters<typeof answerToText>[0], answers, "r1");
  expect(read(line, custom("zqlistings", { activeProperty: villa }))).toBeNull();
});

test("the model hears what is on screen, with only what is known of it", () => {
  // The standing lies on the record itself, without `institutional_intel`, and only the valuation
  // is given. The rest of the Intel part must therefore show the words for what is unknown: 0
  // comps, "insufficient_evidence" and "unavailable".
  const state = custom("zqlistings", { activeProperty: { ...villa, valuation_status: "model_estimate" } });
  expect(buildPanelChatContext(state, firstLineState).contextPrefix).toBe(
    '[Context: Panel "Listings" (zqlistings) | Listing "Frond K 14" (AED 38,500,000, Palm Jumeirah) | Tab: overview | Intel: valuation=model_estimate (0 comps), yield=insufficient_evidence, location=unavailable]',
  );
  // With no record in view, the listing, the tab and the intel all drop out together.
  expect(buildPanelChatContext(custom("notes"), firstLineState).contextPrefix).toBe('[Context: Panel "Notes" (notes)]');
});
