import { type CorporateBook, newestOf } from "../../chat/corporatePrompts/corporateBookContext";
import { houseRecords } from "../../session/loading/houseRecords";
import { askHouse } from "../../session/requests/askHouse";
import { asList, asRecord, firstId, isRecord, type ReplyRecord } from "../../session/requests/replyFields";

/** The signed-in member's lists have one key. */
export const OWN_OFFICE = "own";

/** Its rows are whole, for each screen reads other members of them. */
async function readList(path: string, name: string, signal: AbortSignal): Promise<readonly ReplyRecord[]> {
  const reply = await askHouse(`/corporate/${path}`, { signal });
  // What can't be read is not the same as none.
  if (!isRecord(reply)) throw new Error();
  return asList(reply[name]).map(asRecord);
}

const listOfOffice = (name: string) => houseRecords((_own, signal) => readList(name, name, signal));

/** The lists that replies are grounded in, too. */
const toldLists = {
  /** All that the member has begun or submitted. */
  mandates: listOfOffice("mandates"),
  proposals: listOfOffice("proposals"),
  quotes: listOfOffice("quotes"),
  /** What is to be paid, of all quotations. */
  payments: listOfOffice("payments"),
  projects: listOfOffice("projects"),
};

/** What the Private Office has under way for the member: screens and replies read the same. */
export const corporateBooks = {
  ...toldLists,
  /** Investments that the House shows to the member. */
  opportunities: listOfOffice("opportunities"),
};

/** A project's milestones, by its id. */
export const projectMilestones = houseRecords((projectId, signal) =>
  readList(`projects/${encodeURIComponent(projectId)}/milestones`, "milestones", signal),
);

/** What the member may read of an opportunity, by its id. */
export const dataRooms = houseRecords((opportunityId, signal) =>
  readList(`opportunities/${encodeURIComponent(opportunityId)}/data-room`, "documents", signal),
);

const projectIds = () =>
  (corporateBooks.projects.known(OWN_OFFICE).answer ?? []).flatMap((project) => firstId(project, "id") || []);

/** The projects whose milestones a reply tells. */
const toldProjects = () => newestOf(projectIds());

const NOTHING = () => {};

/** Has all that replies tell of it read and kept up to date until the returned function is called. */
export function followCorporateBooks(): () => void {
  const stops = new Map<string, () => void>();
  const followMilestones = () => {
    for (const id of toldProjects()) {
      if (!stops.has(id)) stops.set(id, projectMilestones.follow(id, NOTHING));
    }
  };
  const lists = Object.values(toldLists).map((records) => records.follow(OWN_OFFICE, followMilestones));
  followMilestones();
  return () => {
    for (const stop of [...lists, ...stops.values()]) stop();
  };
}

/** After the member or the House has moved something: whatever is on screen is read again. */
export async function refreshCorporateBooks(): Promise<void> {
  const lists = Object.values(corporateBooks).map((records) => records.refresh(OWN_OFFICE));
  await Promise.all([...lists, ...projectIds().map(projectMilestones.refresh)]);
}

/** All of it as far as it is known, for a reply to be grounded in. */
export function knownCorporateBook(): CorporateBook {
  const known = Object.entries(toldLists).map(([name, records]) => [name, records.known(OWN_OFFICE).answer]);
  const milestones = toldProjects().map((id) => [id, projectMilestones.known(id).answer]);
  return { ...Object.fromEntries(known), milestones: Object.fromEntries(milestones) };
}
