import {
  asList,
  asRecord,
  asText,
  firstText,
  isRecord,
  type ReplyRecord,
} from "../../src/session/requests/replyFields";
import type { Seat } from "../accounts";
import { jsonRecords, type Kept } from "../jsonRecords";
import { Refusal } from "../refusal";
import { newId, type Store } from "../store";

export interface Milestone {
  id: string;
  title: string;
  due?: string;
  status: "pending" | "done";
}

/** What a member wants built, sourced, established or invested in by the Private Office, from draft to last payment. */
export interface Project {
  status: "draft" | "discarded" | "submitted" | "accepted" | "declined";
  /** The client's record of it, kept as it was sent. */
  blueprint: ReplyRecord;
  /** The conversation that led to it. */
  messages: ReplyRecord[];
  /** Counts the member's saves: the draft that was saved last is their current one. */
  saved: number;
  /** Once one is done or the plan has changed; until then they are the blueprint's. */
  milestones?: Milestone[];
}

type Owner = Pick<Seat, "account_id">;

export const projects = jsonRecords<Project>("project", "CP-1001");

/** Everything that the member has begun or submitted. */
export const projectsOf = (store: Store, seat: Owner) =>
  projects.of(store, seat).filter(({ status }) => status !== "discarded");

/** The member's drafts, the one that they saved last first. */
export const draftsOf = (store: Store, seat: Owner) =>
  projectsOf(store, seat)
    .filter(({ status }) => status === "draft")
    .sort((one, other) => other.saved - one.saved);

export function requireProject(store: Store, seat: Owner, id: string): Kept<Project> {
  const project = projectsOf(store, seat).find((each) => each.id === id);
  if (!project) throw new Refusal(404, "That project is no longer there.");
  return project;
}

export function requireDraft(store: Store, seat: Owner, id: string): Kept<Project> {
  const project = requireProject(store, seat, id);
  if (project.status !== "draft") throw new Refusal(409, `That project is already ${project.status}.`);
  return project;
}

const nextSave = (store: Store, seat: Owner) => 1 + Math.max(0, ...projects.of(store, seat).map(({ saved }) => saved));

/** Keeps a brief as a draft: the given one, if the member has it, else a new one. What was submitted stays as it is. */
export function saveDraft(store: Store, seat: Owner, given: ReplyRecord): Kept<Project> {
  const { blueprint } = given;
  if (!isRecord(blueprint)) throw new Refusal(422, "A draft needs its blueprint.");
  const known = given.create_new !== true && projectsOf(store, seat).find(({ id }) => id === given.draft_id);
  if (known && known.status !== "draft") return known;
  const saved = nextSave(store, seat);
  const said = Array.isArray(given.messages) && { messages: asList(given.messages).map(asRecord) };
  if (known) return projects.change(store, known.id, { blueprint, saved, ...said });
  const { account_id } = seat;
  return projects.create(store, { account_id, status: "draft", blueprint, saved, messages: [], ...said });
}

export function changeDraft(store: Store, seat: Owner, id: string, members: ReplyRecord): void {
  const { blueprint } = requireDraft(store, seat, id);
  projects.change(store, id, { blueprint: { ...blueprint, ...members }, saved: nextSave(store, seat) });
}

export const titleOf = ({ blueprint }: Pick<Project, "blueprint">) => asText(blueprint.title) || "Untitled Mandate";

/** A project as its member's lists show it. */
export function listedProject(project: Kept<Project>) {
  const { id, status, blueprint } = project;
  const [objective, budget] = [asText(blueprint.objective), asText(blueprint.budget)];
  const category = firstText(blueprint, "category", "division");
  return { id, title: titleOf(project), objective, status, category, budget, fields: { blueprint } };
}

export const corporateMandatesOf = (store: Store, seat: Owner) => projectsOf(store, seat).map(listedProject);

const isSubmitted = ({ status }: Project) => status !== "draft" && status !== "discarded";

/** What the House has in hand for all its members. */
export const submittedByAll = (store: Store) => projects.all(store).filter(isSubmitted);

/** What it has in hand for one: everything they have submitted. */
export const submittedOf = (store: Store, seat: Owner) =>
  projects
    .of(store, seat)
    .filter(isSubmitted)
    .map((project) => ({ id: project.id, title: titleOf(project), status: project.status }));

/** "3 weeks" says how long it takes, not by when it is done. */
const SPAN = /^\W*\d[\d\s–-]*(?:day|week|month|year)s?\W*$/i;

const plannedMilestones = ({ id, blueprint }: Pick<Kept<Project>, "id" | "blueprint">): Milestone[] =>
  asList(blueprint.milestones)
    .map(asRecord)
    .map((milestone, index) => ({
      id: `${id}-M${index + 1}`,
      title: firstText(milestone, "title", "phase") || `Phase ${index + 1}`,
      due: asText(milestone.timeline).replace(SPAN, "") || undefined,
      status: "pending",
    }));

/** The blueprint's milestones, from the day on which the House takes the project on. */
export const milestonesOf = (project: Kept<Project>): Milestone[] =>
  project.milestones ?? (project.status === "accepted" ? plannedMilestones(project) : []);

/**
 * Lays what the member has agreed to over the blueprint. Of the milestones, those done stay, and so do those that
 * `isAwaited` names, for a payment falls due with them.
 */
export function amendProject(
  store: Store,
  project: Kept<Project>,
  amendment: ReplyRecord,
  isAwaited: (milestoneId: string) => boolean,
): void {
  const { workflow_stage } = project.blueprint;
  const blueprint = { ...project.blueprint, ...amendment, workflow_stage };
  const known = milestonesOf(project);
  if (project.status !== "accepted" || !amendment.milestones) {
    projects.change(store, project.id, { blueprint });
    return;
  }
  const planned = plannedMilestones({ id: project.id, blueprint }).map((milestone) => {
    const same = known.find(({ title }) => title === milestone.title);
    return same ? { ...milestone, id: same.id, status: same.status } : { ...milestone, id: newId("milestone") };
  });
  const isPlanned = ({ id }: Milestone) => planned.some((each) => each.id === id);
  const staying = known.filter((each) => !isPlanned(each) && (each.status === "done" || isAwaited(each.id)));
  projects.change(store, project.id, { blueprint, milestones: [...staying, ...planned] });
}
