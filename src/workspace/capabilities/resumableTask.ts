import { type HouseMode, readHouseMode } from "../../session/houseMode";
import { isRecord, parsedJson, parsedRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { lastingStorage } from "../../shell/browserStorage";
import { raise } from "../../shell/houseEvents";
import type { CapabilityActor } from "./capabilityActor";

/** Something that the member left half done and can go on with. */
export interface ResumableTask extends ReplyRecord {
  id?: string;
  draft_id?: string;
  label?: string;
  step?: number;
  total_steps?: number;
  /** The message that goes on with it. */
  prompt?: string;
  /** The desk where the task was begun, and its `prompt` is understood. Older tasks don't say. */
  desk?: HouseMode;
}

declare module "../../shell/houseEvents" {
  interface HouseEvents {
    /** Null for a task that is done with. */
    "zq:resumable-task": { task?: ResumableTask | null; key?: string; actorRole?: string; actorSub?: string };
  }
}

/** Where a member's task is kept. */
export const taskKeyOf = (role: string, sub: string) => `zq_resumable_task_${role}_${sub}`;

/** Where the newest one was kept since the page was opened. */
let newestKey = "";

/** Keeps the task for the member's next visit, and tells whoever shows it. */
export function keepResumableTask(given: ResumableTask, { actorRole, storageSub }: CapabilityActor): void {
  const task = { ...given, desk: readHouseMode() };
  const key = taskKeyOf(actorRole, storageSub);
  newestKey = key;
  lastingStorage.write(key, JSON.stringify(task));
  raise("zq:resumable-task", { task, key, actorRole, actorSub: storageSub });
}

/** What a task waits for: a card to be confirmed. It goes when the member dismisses that one. */
interface TaskTie {
  /** The card's key. */
  card: string;
  /** The papers that came with it. */
  docs: unknown;
  /** Where the card stands; archived, the conversation takes the task along. */
  conversation?: string;
}

/** Ties the newest task to its card. */
export function tieResumableTask(tie: TaskTie): void {
  const task = parsedJson(lastingStorage.read(newestKey));
  if (isRecord(task)) lastingStorage.write(newestKey, JSON.stringify({ ...task, ...tie }));
}

export function dropResumableTask(dedupKey: string, { actorRole, storageSub }: CapabilityActor): void {
  const key = taskKeyOf(actorRole, storageSub);
  if (parsedRecord(lastingStorage.read(key)).card !== dedupKey) return;
  lastingStorage.remove(key);
  raise("zq:resumable-task", { task: null, key, actorRole, actorSub: storageSub });
}
