/*
 * Lets the House's own people file the papers of a plot, try out an assessment and register the
 * plot. The upload answers with nodes, which the form sends back as its manifest to the other two
 * routes. Both of these read the form and assess it in the same way, so a plot that can't be
 * assessed isn't registered either. Each route checks the role before it reads what was sent.
 */
import { isHouseRole } from "../../src/session/houseRoles";
import { asList, asRecord, asText, type ReplyRecord } from "../../src/session/requests/replyFields";
import { readUploadForm, type UploadedFile } from "../files/uploadForm";
import { jsonRecords } from "../jsonRecords";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import type { SignedIn } from "../sessions";
import type { Store } from "../store";
import { requireDocument } from "../vault/documents";
import { unpack } from "../vault/filing/archiveRoutes";
import { fileUpload, isWelcome, readVisibility } from "../vault/filing/filing";
import { assessLand, type LandPaper } from "./assessLand";

interface LandOpportunity {
  /** One plot however often its form is sent. */
  draft_session_id: string;
  /**
   * The form's text fields as they were sent; assessLand turns them into numbers.
   */
  plot: ReplyRecord;
  papers: LandPaper[];
}

/** Plots that the House's own people have registered. */
const landOpportunities = jsonRecords<LandOpportunity>("plot", "LO-1001");

const LARGEST = 256 * 1024 * 1024;

/** What a paper proves, as far as its name tells. */
const categories: readonly [category: string, signs: RegExp][] = [
  ["title_deed", /title.?deed/i],
  ["affection_plan", /affection|site.?plan/i],
  ["construction_permit", /permit/i],
  ["zoning_approval", /zoning|land.?use/i],
  ["plot_survey", /survey|demarcation/i],
  ["ownership_authorization", /authori[sz]ation|power.?of.?attorney/i],
  ["cost_schedule", /cost|feasibility|quantities/i],
];
/**
 * The first match wins, so the order above counts: "permit costs.pdf" is a construction permit. A
 * file from an archive is tested with its path, so a folder's name can decide too.
 */
const categoryOf = (name: string) => categories.find(([, signs]) => signs.test(name))?.[0] ?? "other_supporting";

/** The files that were sent, those of an archive one by one. */
async function filesIn({ name, mime, bytes }: UploadedFile) {
  // Only the name's ending tells an archive from a single paper.
  if (!/\.zip$/i.test(name)) return [{ name, mime, bytes }];
  // Entries without bytes or of an unwelcome kind are dropped in silence; the upload is refused
  // only if nothing remains.
  const files = (await unpack(bytes)).flatMap((entry) =>
    entry.bytes && isWelcome(entry.path) ? { name: entry.path, mime: entry.mime, bytes: entry.bytes } : [],
  );
  if (files.length === 0) throw new Refusal(400, `There are no documents in ${name}.`);
  return files;
}

/** A plot as its form describes it, with those of its papers that whoever sends it may read. */
function readPlot(store: Store, { seat }: SignedIn, given: ReplyRecord): LandOpportunity {
  const { land_evidence_manifest, draft_session_id, ...described } = given;
  // Anything but text is dropped, so a ratio sent as the number 4 would count as missing.
  const plot = Object.fromEntries(Object.entries(described).filter(([, value]) => typeof value === "string"));
  // Each paper's name comes from the document itself, looked up for the sender's seat, not from
  // the manifest.
  const papers = asList(land_evidence_manifest)
    .map(asRecord)
    .map(({ node_id, category }) => ({
      category: asText(category),
      name: requireDocument(store, seat, asText(node_id)).name,
    }));
  return { draft_session_id: asText(draft_session_id), plot, papers };
}

/**
 * Leaves out the last argument of assessLand, so the answer says that the plot is not approved.
 */
function requireAssessment({ plot, papers }: LandOpportunity): object {
  const assessment = assessLand(plot, papers);
  if (assessment) return assessment;
  throw new Refusal(422, "Enter the plot’s area, what may be built on it and its asking price.");
}

/** The House's own people register land, and have it assessed before they do. */
export const landRoutes: Routes = ({ members }, { store }) => {
  const requireHouse = ({ seat }: SignedIn) => {
    if (!isHouseRole(seat.role)) throw new Refusal(403, "Only the House’s own people register land here.");
  };

  members.post("/book/land-opportunities/upload-evidence", async (asked) => {
    requireHouse(asked);
    const form = await readUploadForm(asked.request, LARGEST);
    // Only the first file of the form is read; several papers come as an archive.
    const [sent] = form.files;
    if (!sent) throw new Refusal(400, "There is no file in this request.");
    const nodes: object[] = [];
    for (const file of await filesIn(sent)) {
      // A category sent with the form holds for every file of the archive; otherwise each name
      // decides for itself.
      const category = form.text("category") || categoryOf(file.name);
      const filing = { ...file, visibility: readVisibility(store, asked, ""), docType: category };
      const { id, name, size } = await fileUpload(store, asked, filing);
      nodes.push({ node_id: id, name, size, category });
    }
    return { nodes };
  });

  members.post("/book/land-opportunities/assess", (asked) => {
    requireHouse(asked);
    // Answers with the figures and registers nothing.
    return { land_assessment: requireAssessment(readPlot(store, asked, asked.given)) };
  });

  members.post("/book/land-opportunities", (asked) => {
    requireHouse(asked);
    const opportunity = readPlot(store, asked, asked.given);
    // Comes before anything is stored, so a plot that is refused leaves no record.
    const land_assessment = requireAssessment(opportunity);
    const key = opportunity.draft_session_id;
    // Looked up among the plots of this seat. An empty key matches nothing, so a form without one
    // registers a new plot each time.
    const known = key && landOpportunities.of(store, asked.seat).find((each) => each.draft_session_id === key);
    // The account is set only when the plot is first registered. The assessment goes into the
    // answer, not into the record.
    const { id } = known
      ? landOpportunities.change(store, known.id, opportunity)
      : landOpportunities.create(store, { ...opportunity, account_id: asked.seat.account_id });
    return { id, land_assessment };
  });
};
