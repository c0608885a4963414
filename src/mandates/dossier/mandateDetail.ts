/*
 * Reads one mandate in full from the House and turns the reply into what its dossier shows: a
 * state, stages, labelled terms and the client's brief. `loadMandateDossier` keeps the whole reply
 * as `record`, and the terms and the brief are read from that rather than from the typed fields.
 * Saving edits and attaching a document both load the mandate again before they write, because a
 * window may show an older one. They then send a PATCH to the path that the dossier is read under.
 */
import { requireSeen } from "../../session/actions/readAgainAfter";
import { askHouse, HouseRefusal, isMaybeTaken } from "../../session/requests/askHouse";
import { replyFailureText } from "../../session/requests/replyFailure";
import {
  asList,
  asNumber,
  asRecord,
  asText,
  firstText,
  isGiven,
  type ReplyRecord,
} from "../../session/requests/replyFields";
import { asId, asTrue, listOf, record } from "../../session/requests/replyRecords";
import { holdsAll } from "../../session/requests/sameFields";
import type { StepState } from "../../ui/records/Steps";
import { normalizeDisposalDraft } from "../records/mandateNormalisers";
import type { MandateType } from "../records/mandateRecords";
import { summarizeDisposal } from "../records/mandateSummaries";
import { formatAedFigure } from "../records/recordFormats";
import { mandateSummary } from "../requirements/mandateRows";
import { mandatePath, writeToMandate } from "../requirements/mandateStatusRequests";

interface ProgressStage {
  key: string;
  label: string;
  state: StepState;
}

/**
 * Only a real `true` counts, so "true" or 1 leaves a stage upcoming. `completed` goes before
 * `done`: a false there isn't overruled, since `??` passes over null and undefined alone. A stage
 * that is both done and current is done. Where neither `key` nor `stage` gives a text, the
 * position serves as key, "1" for the second stage.
 */
const readStage = (value: unknown, at: number): ProgressStage => {
  const stage = asRecord(value);
  const isDone = (stage.completed ?? stage.done) === true;
  return {
    key: firstText(stage, "key", "stage") || String(at),
    label: asText(stage.label),
    state: isDone ? "done" : stage.current === true ? "current" : "upcoming",
  };
};

/**
 * `MandateDetail` takes its type from this reader, so a field added here shows up there as well.
 * The names are those of the House's reply.
 */
const readDetail = record({
  id: asId,
  created: asText,
  next_step: asText,
  resumable: asTrue,
  pausable: asTrue,
  withdrawable: asTrue,
  documents: listOf(record({ id: asId, name: asText })),
  doc_node_ids: listOf(asId),
  events: listOf(record({ action: asText, note: asText, actor: asText, ts: asText })),
});

/** One mandate in full. */
export type MandateDetail = ReturnType<typeof readDetail> & {
  state: string;
  stages: ProgressStage[];
  /** All that the House says of it: what the summary, the terms and the editor read. */
  record: ReplyRecord;
};

const UNREAD = "Mandate dossier could not be retrieved.";

export async function loadMandateDossier(type: MandateType, id: string, signal?: AbortSignal): Promise<MandateDetail> {
  let reply: unknown;
  try {
    reply = await askHouse(`${mandatePath(type, id)}/detail`, { signal, otherwise: () => UNREAD });
  } catch (failure) {
    // A refusal with a status is put into words for the client. Anything else goes on as it came,
    // so that callers can still tell an aborted request or a lost connection by its type.
    if (!(failure instanceof HouseRefusal && failure.status)) throw failure;
    throw new Error(replyFailureText(failure.reply, UNREAD, ["detail", "message"]));
  }
  const given = asRecord(reply);
  const detail = readDetail(given);
  // A reply can arrive without a refusal and still hold no mandate. Without an id it counts as a
  // failure, told in the reply's own words if it has some.
  if (!detail.id) throw new Error(replyFailureText(given, UNREAD, ["detail", "message"]));
  // Each type reports its progress under its own name, either as a plain list of stages or as a
  // record with `stages` in it. Both are read below.
  const progress = type === "disposal" ? given.disposal_progress : given.sourcing_progress;
  return {
    ...detail,
    state: firstText(given, "lifecycle_state", "status") || "active",
    stages: (Array.isArray(progress) ? progress : asList(asRecord(progress).stages)).map(readStage),
    record: given,
  };
}

/**
 * The fallback is put in capitals too: "either" shows as "EITHER".
 */
const capitals = (value: unknown, otherwise: string) => (asText(value) || otherwise).toUpperCase();
/**
 * Drops every falsy part, which is why callers can pass `given.unit_no && ...` as it stands and
 * get no stray separator.
 */
const joined = (...parts: unknown[]) => parts.filter(Boolean).join(" · ");

interface DetailCell {
  label: string;
  value: string;
  leading?: boolean;
  wide?: boolean;
}

function purchaseCells({ record: given }: MandateDetail): DetailCell[] {
  const { budget_min: least, budget_max: most, beds_min, size_min } = given;
  const progress = asRecord(given.sourcing_progress);
  // A count on the mandate itself goes before the one in its progress, also when it is 0, because
  // `??` moves on only if there is no number at all.
  const matches = asNumber(given.matches_count) ?? asNumber(progress.candidate_matches_count) ?? 0;
  const invited = asList(given.invitations ?? progress.invitations).length;
  // Used below only where `most` is given, since both wordings need it.
  const budget = isGiven(least)
    ? `${formatAedFigure(least)} – ${formatAedFigure(most)}`
    : `Up to ${formatAedFigure(most)}`;
  // Bedrooms need only be given, while a size must be more than 0: a `size_min` of 0 is falsy and
  // `joined` leaves it out.
  const specifications = joined(
    isGiven(beds_min) && `${beds_min}+ BR`,
    asNumber(size_min) && `${asNumber(size_min)?.toLocaleString()}+ sqft`,
    given.view_pref && `View: ${given.view_pref}`,
    given.specifications_summary,
  );
  // Without conditions their cell is left out altogether; the other cells show a substitute text
  // instead.
  const conditions = asText(given.sourcing_conditions);
  return [
    {
      label: "Asset Class & Tenure",
      value: joined(capitals(given.property_type, "Any Asset Class"), capitals(given.tenure, "either")),
    },
    { label: "Preferred Locations", value: asList(given.areas).join(", ") || "UAE-Wide / Flexible" },
    { label: "Capital Budget", value: isGiven(most) ? budget : "Open / Unspecified", leading: true },
    { label: "Specifications", value: specifications || "Standard institutional grade" },
    { label: "Handover Timeline", value: firstText(given, "completion_by", "urgency") || "Flexible" },
    {
      label: "Financing & Payment",
      value: joined(capitals(given.funding, ""), given.payment_plan_pref, given.purpose) || "Cash or Approved Terms",
    },
    {
      label: "Sourcing & Match Progress",
      value: joined(
        `${matches} candidate match${matches === 1 ? "" : "es"}`,
        `${invited} private invitation${invited === 1 ? "" : "s"}`,
      ),
    },
    ...(conditions ? [{ label: "Sourcing Conditions", value: conditions, wide: true }] : []),
  ];
}

function disposalCells({ record: given }: MandateDetail): DetailCell[] {
  // The asking price goes before the expectation. With 0 asked and 2,000,000 expected the cell
  // tells the expectation; with both at 0 `price` is falsy and the cell names the House's
  // valuation.
  const { asking_price_aed: asking, expectation_aed: expected, house_figure_aed: figure } = given;
  // A figure that nobody has named may be 0.
  const price = asNumber(asking)
    ? `Asking ${formatAedFigure(asking)}`
    : asNumber(expected) && `Expectation ${formatAedFigure(expected)}`;
  // A reference that starts with "PENDING:" isn't shown as a deed's number; the cell then says
  // "Deed via Vault", as it does without any reference.
  const deed = asText(given.title_deed_ref);
  return [
    {
      label: "Asset Identification",
      value: joined(
        capitals(given.asset_class, "residential"),
        given.building,
        given.unit_no && `Unit ${given.unit_no}`,
        given.plot_no && `Plot ${given.plot_no}`,
      ),
    },
    { label: "Location / Community", value: asText(given.community) || "—" },
    {
      label: "Ownership & Title Deed",
      value: joined(given.ownership_details, deed && !deed.startsWith("PENDING:") ? `Deed: ${deed}` : "Deed via Vault"),
    },
    { label: "Asking Price & Expectation", value: price || "Subject to House Valuation", leading: true },
    {
      label: "House Valuation",
      value: asNumber(figure)
        ? `${formatAedFigure(figure)} (${asText(given.figure_basis) || "Registered comps"})`
        : "Pending DLD Valuation Review",
    },
    {
      label: "Disposal Timeline & Marketing",
      value: joined(given.disposal_timeline, given.marketing_preferences) || "Discreet House Placement",
    },
  ];
}

/** A mandate's terms, each with its label. */
export const detailCells = (type: MandateType, detail: MandateDetail): DetailCell[] =>
  type === "disposal" ? disposalCells(detail) : purchaseCells(detail);

/** The client's first instructions, in their own words where there are any. */
export function briefOf(type: MandateType, { record: given }: MandateDetail): string {
  if (type === "disposal") {
    const said = firstText(given, "notes", "marketing_preferences");
    // The House's figure is none of their words.
    return said || `Instructed Zorv Qent to market and dispose of ${summarizeDisposal(normalizeDisposalDraft(given))}.`;
  }
  // The first text found wins: the draft's source, the linked mandate's brief, the sourcing
  // conditions, and last a sentence made from the terms.
  const brief = asText(given.draft_source) || asText(asRecord(given.linked_mandate).brief);
  return brief || asText(given.sourcing_conditions) || `Instructed Zorv Qent to source ${mandateSummary(type, given)}.`;
}

/** What can be edited of a mandate, as its form holds it. */
export type MandateEdits = Readonly<Record<string, unknown>>;

/**
 * Only these names are ever sent: an edit under another one is dropped without a word. The group
 * that a name stands in decides how its value is written.
 */
const EDITED = {
  purchase: {
    texts: [
      "property_type",
      "tenure",
      "completion_by",
      "payment_plan_pref",
      "funding",
      "sourcing_conditions",
      "specifications_summary",
    ],
    figures: ["budget_min", "budget_max", "beds_min", "size_min"],
    lists: ["areas"],
  },
  disposal: {
    texts: ["ownership_details", "disposal_timeline", "marketing_preferences", "notes"],
    figures: ["asking_price_aed", "expectation_aed"],
    lists: [],
  },
} as const;

/** A figure as a record has it; of a count, 0 says something: a studio. */
function editedFigure(value: unknown, name: string): number | null {
  // Missing, unreadable and negative values become null. A budget of 0 does too, while 0 bedrooms
  // stay 0; 2.6 is rounded to 3.
  const figure = isGiven(value) ? asNumber(value) : undefined;
  if (figure === undefined || figure < 0) return null;
  return figure > 0 || name === "beds_min" ? Math.round(figure) : null;
}

/**
 * Saves what the client has changed of the record that was `shown`, and answers it with that: another window may have
 * changed the rest since.
 */
export async function saveMandateEdits(
  type: MandateType,
  id: string,
  edits: MandateEdits,
  shown: ReplyRecord,
): Promise<ReplyRecord> {
  const { texts, figures, lists } = EDITED[type];
  // An emptied text of a purchase goes out as null, and others are trimmed; a disposal's text goes
  // out as `asText` gives it.
  const asWritten = (value: unknown) => (type === "disposal" ? asText(value) : asText(value).trim() || null);
  // Asks whether the name is there, not whether it has a value, so that an emptied field is sent
  // as well. Callers must therefore leave out what the client hasn't touched.
  const changed = (names: readonly string[], written: (value: unknown, name: string) => unknown) =>
    names.filter((name) => name in edits).map((name) => [name, written(edits[name], name)]);
  const body = Object.fromEntries([
    ...changed(texts, asWritten),
    ...changed(figures, editedFigure),
    ...changed(lists, asList),
  ]);
  if (Object.keys(body).length === 0) return shown;
  // Must come before the PATCH: whatever is thrown here, by the reading or the comparison, ends
  // the save with nothing written.
  requireSeen((await loadMandateDossier(type, id)).record, shown, body);
  const request = { method: "PATCH", body };
  try {
    await writeToMandate([mandatePath(type, id), request], "Mandate updates could not be saved.");
  } catch (failure) {
    // Perhaps only its answer was lost.
    const now = isMaybeTaken(failure) && (await loadMandateDossier(type, id).catch(() => undefined));
    // The failure is forgotten only if the mandate could be read again and every field that was
    // sent passes the comparison. One that doesn't is enough to throw the first failure, and a
    // failed second reading never replaces it.
    if (!now || !Object.keys(body).every((name) => holdsAll({ [name]: now.record[name] }, body))) throw failure;
  }
  return { ...shown, ...body };
}

/** Links another document of the Vault to a mandate: to its papers as they are by now, for others may have joined them. */
export async function attachVaultDocToMandate(type: MandateType, id: string, documentId: string): Promise<void> {
  const { doc_node_ids: papers } = await loadMandateDossier(type, id);
  // The request carries the whole list, so the papers already linked have to be in it. The set
  // keeps their order and takes no paper twice: "b" added to "a" and "b" changes nothing.
  const request = { method: "PATCH", body: { doc_node_ids: [...new Set([...papers, documentId])] } };
  const otherwise = "Vault document could not be attached.";
  return writeToMandate([mandatePath(type, id), request], otherwise, ["detail"]);
}
