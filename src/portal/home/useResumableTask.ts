/*
 * Finds the half-finished workflow in lasting storage, keeps a copy in state and hands it to the
 * board together with a way to drop it. The storage keys come from the member's role and id; when
 * they change, the copy is read anew. House events replace or clear the copy in between. A task
 * whose sale has ended is hidden at once and then removed from storage.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { saleOfListing } from "../../mandates/drafts/listingIntake";
import { clientDisposals } from "../../mandates/records/clientLists";
import { mandateState, recordedIn } from "../../mandates/records/recordedMandates";
import { useHouseRecords } from "../../session/loading/houseRecords";
import {
  asList,
  asNumber,
  asRecord,
  asText,
  firstId,
  firstText,
  isRecord,
  parsedJson,
} from "../../session/requests/replyFields";
import { record } from "../../session/requests/replyRecords";
import { isSame } from "../../session/requests/sameFields";
import { decodeTokenPayload, readStoredMember } from "../../session/sessionStore";
import { lastingStorage } from "../../shell/browserStorage";
import { useHouseEvent } from "../../shell/useHouseEvent";
import { resolveCapabilityActor } from "../../workspace/capabilities/capabilityActor";
import { taskKeyOf } from "../../workspace/capabilities/resumableTask";
import { archivedThread } from "../state/conciergeThreads";

interface TaskOwner {
  key: string;
  sub: string;
  role: string;
}

/** Where the board's member keeps the workflow that they left half done. */
export function resumableTaskKey(token: string, actorRole = ""): TaskOwner {
  const member = asRecord(readStoredMember());
  // The stored member comes before the token, which is decoded only when the member has no id.
  // These fallbacks shape the storage key, so changing their order would lose sight of tasks
  // already kept.
  const known = firstId(member, "sub", "account_id", "id", "ref");
  const claims = known ? {} : decodeTokenPayload(token);
  const sub = known || firstId(claims, "sub") || "anon";
  const role = actorRole || firstText(member, "role") || firstText(claims, "role") || "unknown";
  return { key: taskKeyOf(role, sub), sub, role };
}

const readTask = record({
  id: asText,
  card: asText,
  docs: asList,
  conversation: asText,
  // A task without figures counts as step 1 of 3.
  step: (value) => asNumber(value) ?? 1,
  total_steps: (value) => asNumber(value) ?? 3,
  label: (value) => asText(value) || "Draft Multi-Step Operation",
  prompt: asText,
  desk: asText,
});
export type HeldTask = ReturnType<typeof readTask>;

/**
 * The first key that holds a readable record wins; missing or malformed entries are passed over.
 */
const heldAt = (keys: readonly string[]): HeldTask | null => {
  const stored = keys.map((key) => parsedJson(lastingStorage.read(key))).find(isRecord);
  return stored ? readTask(stored) : null;
};

/** Whether a sale has ended: it was withdrawn, or archived with its conversation before it was submitted. */
function useIsOver(task: HeldTask | null, clientId = ""): boolean {
  // Without a task the fields are read from an empty record, so the hooks below still run in the
  // same order.
  const { id, card, docs, conversation } = task ?? readTask({});
  const { answer: sales } = useHouseRecords(clientDisposals, ((card || id) && clientId) || null);
  // The card must be non-empty to count, or a task without one could match a sale that has none
  // either.
  const known = recordedIn(sales ?? []).find((sale) => sale.id === id || (card && sale.dedup_key === card));
  const sale = known ?? saleOfListing(sales, { docs });
  // The archive is consulted only once the sales are known and none of them matches; a sale that
  // was found decides by its own state alone.
  const { answer: isArchived = false } = useHouseRecords(archivedThread, (sales && !sale && conversation) || null);
  return sale ? mandateState("disposal", sale.record) === "withdrawn" : isArchived;
}

/** The workflow that the member can go on with, and what drops it. */
export function useResumableTask(
  token: string,
  actorRole = "",
  clientId = "",
): [task: HeldTask | null, drop: () => void] {
  const own = resumableTaskKey(token, actorRole);
  // The workflows keep it under the session's own name for the member, which the stored one needn't have.
  const { actorRole: keeperRole, storageSub } = resolveCapabilityActor(token);
  const keys = [own.key, taskKeyOf(keeperRole, storageSub)];
  const owners = keys.join(" ");
  const [held, setHeld] = useState(() => ({ owners, task: heldAt(keys) }));
  // Set during rendering, so React renders again before showing the former owner's task.
  if (held.owners !== owners) setHeld({ owners, task: heldAt(keys) });

  // An undefined task changes nothing, while null clears the copy. An event naming another member
  // is ignored; one naming nobody is accepted.
  useHouseEvent("zq:resumable-task", ({ task, actorSub }) => {
    if (task === undefined || (actorSub && actorSub !== own.sub && actorSub !== storageSub)) return;
    setHeld({ owners, task: task && readTask(task) });
  });
  useHouseEvent("zq:clear-active-context", () => {
    // A task that is still in storage outlives the clearing.
    if (!heldAt(keys)) setHeld({ owners, task: null });
  });

  const drop = () => {
    // Older pages kept it under the last two.
    for (const key of [...keys, `zq_resumable_task_${actorRole || "default"}`, "zq_resumable_task"]) {
      lastingStorage.remove(key);
    }
    setHeld({ owners, task: null });
  };
  const isOver = useIsOver(held.task, clientId);
  // Sees the latest keys and copy without making the effect depend on them.
  const dropEnded = useEffectEvent(() => {
    // Another window may have kept a newer one since.
    if (isSame(heldAt(keys), held.task)) drop();
  });
  useEffect(() => {
    if (isOver) dropEnded();
  }, [isOver]);
  // Hides an ended task already in this render, before the effect has removed it.
  return [isOver ? null : held.task, drop];
}
