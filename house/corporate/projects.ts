import { asList, asRecord, asText, firstText, isRecord, type ReplyRecord } from "../../src/session/replyFields";
import type { Seat } from "../accounts";
import { jsonRecords, type Kept } from "../jsonRecords";
import { movesOf } from "../moves";
import { tell } from "../notifications/notifications";
import { Refusal } from "../refusal";
import type { House } from "../sessions";
import type { Store } from "../store";

/** What a member wants built, sourced, established or invested in by the Private Office. */
export interface Project {
  status: "draft" | "discarded" | "submitted" | "accepted" | "declined";
  /** The client's record of it, kept as it was sent. */
  blueprint: ReplyRecord;
  /** The conversation that led to it. */
  messages: ReplyRecord[];
  /** Counts the member's saves: the draft that was saved last is their current one. */
  saved: number;
}

type Owner = Pick<Seat, "account_id">;

const records = jsonRecords<Project>("project", "CP-1001");

const existing = (store: Store, seat: Owner) => records.of(store, seat).filter(({ status }) => status !== "discarded");

/** The member's drafts, the one that they saved last first. */
export const draftsOf = (store: Store, seat: Owner) =>
  existing(store, seat)
    .filter(({ status }) => status === "draft")
    .sort((one, other) => other.saved - one.saved);

export function requireProject(store: Store, seat: Owner, id: string): Kept<Project> {
  const project = existing(store, seat).find((each) => each.id === id);
  if (!project) throw new Refusal(404, "That project is no longer there.");
  return project;
}

export function requireDraft(store: Store, seat: Owner, id: string): Kept<Project> {
  const project = requireProject(store, seat, id);
  if (project.status !== "draft") throw new Refusal(409, `That project is already ${project.status}.`);
  return project;
}

const nextSave = (store: Store, seat: Owner) => 1 + Math.max(0, ...records.of(store, seat).map(({ saved }) => saved));

/** Keeps a brief as a draft: the given one, if the member has it, else a new one. What was submitted stays as it is. */
export function saveDraft(store: Store, seat: Owner, given: ReplyRecord): Kept<Project> {
  const { blueprint } = given;
  if (!isRecord(blueprint)) throw new Refusal(422, "A draft needs its blueprint.");
  const known = given.create_new !== true && existing(store, seat).find(({ id }) => id === given.draft_id);
  if (known && known.status !== "draft") return known;
  const saved = nextSave(store, seat);
  const said = Array.isArray(given.messages) && { messages: asList(given.messages).map(asRecord) };
  if (known) return records.change(store, known.id, { blueprint, saved, ...said });
  const { account_id } = seat;
  return records.create(store, { account_id, status: "draft", blueprint, saved, messages: [], ...said });
}

export const changeProject = (store: Store, id: string, changes: Partial<Project>) =>
  records.change(store, id, changes);

export function changeDraft(store: Store, seat: Owner, id: string, members: ReplyRecord): void {
  const { blueprint } = requireDraft(store, seat, id);
  records.change(store, id, { blueprint: { ...blueprint, ...members }, saved: nextSave(store, seat) });
}

const titleOf = ({ blueprint }: Project) => asText(blueprint.title) || "Untitled Mandate";

/** A project as its member's lists show it. */
export function listedProject(project: Kept<Project>) {
  const { id, status, blueprint } = project;
  const [objective, budget] = [asText(blueprint.objective), asText(blueprint.budget)];
  const category = firstText(blueprint, "category", "division");
  return { id, title: titleOf(project), objective, status, category, budget, fields: { blueprint } };
}

/** Everything that the member has begun or submitted. */
export const corporateMandatesOf = (store: Store, seat: Owner) => existing(store, seat).map(listedProject);

const decision = (to: "accepted" | "declined", title: string) => ({
  from: ["submitted"] as const,
  to,
  effect: (house: House, project: Kept<Project>) =>
    tell(house, project.account_id, {
      title,
      body: titleOf(project),
      event_type: `corporate_project.${to}`,
      category: "capital_portfolio",
      target_panel_id: "corporate_services",
      entity_type: "corporate_mandate",
      entity_id: project.id,
    }),
});

export const projectMoves = movesOf({
  path: "projects",
  title: "Private Office projects",
  records,
  entry: (project) => {
    if (project.status === "draft" || project.status === "discarded") return undefined;
    const { objective, category, budget } = listedProject(project);
    return { title: `${project.id} · ${titleOf(project)}`, line: category, facts: { objective, budget } };
  },
  moves: {
    accept: decision("accepted", "The Private Office takes on your project"),
    decline: decision("declined", "The Private Office can't take on your project"),
  },
});
