import { isDeepStrictEqual } from "node:util";
import type { ReplyRecord } from "../../src/session/requests/replyFields";
import type { Seat } from "../accounts";
import { jsonRecords } from "../jsonRecords";
import type { House } from "../sessions";
import type { Store } from "../store";
import { type Answerable, awaitsAnswer, takeAnswer, tellOfProject } from "./answers";
import { amendProject, projects } from "./projects";
import { payments, requireUnderWay } from "./quotes";

interface Proposal extends Answerable {
  /** Older Houses didn't keep it. */
  project_id?: string;
  title: string;
  body: string;
  /** The project's blueprint as it was sent: the amendment is what differs from it. */
  basis?: ReplyRecord;
  fields: { fee?: string; timeline?: string; blueprint_amendment?: ReplyRecord };
}

export const proposals = jsonRecords<Proposal>("proposal");

/** Shows a proposal to its member. What is sent twice is told once. */
export function sendProposal(house: Pick<House, "store">, id: string): void {
  const { status, account_id, project_id = "", title } = proposals.require(house.store, id);
  if (status !== "draft") return;
  const basis = projects.find(house.store, project_id)?.blueprint;
  proposals.change(house.store, id, { status: "sent", basis });
  tellOfProject(house, account_id, project_id, {
    title: "The House proposes a change to your project",
    body: title,
    event_type: "corporate_proposal.sent",
    ...awaitsAnswer(id),
  });
}

/** An accepted proposal changes the blueprint as it says; what another one has changed since stays. */
export function answerProposal(store: Store, seat: Pick<Seat, "account_id">, id: string, given: ReplyRecord): void {
  store.inTransaction(() => {
    const proposal = takeAnswer(proposals, store, seat, id, given);
    const amendment = proposal?.fields.blueprint_amendment;
    if (proposal?.status !== "accepted" || !proposal.project_id) return;
    const project = requireUnderWay(store, proposal.project_id);
    const awaited = payments.of(store, seat).filter(({ status }) => status === "scheduled");
    if (amendment) {
      const changes = Object.entries(amendment).filter(
        ([field, value]) => !isDeepStrictEqual(value, proposal.basis?.[field]),
      );
      amendProject(store, project, Object.fromEntries(changes), (milestone) =>
        awaited.some((each) => each.milestone_id === milestone),
      );
    }
  });
}
