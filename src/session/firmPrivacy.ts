import { holdPage } from "../shell/leaveReasons";
import { askHouse } from "./requests/askHouse";
import { asRecord, isRecord } from "./requests/replyFields";

/** Whether the member's firm lets its people keep things to themselves; null without a firm. Fails when nobody tells. */
export async function askFirmPrivacy(signal?: AbortSignal): Promise<boolean | null> {
  const { org } = asRecord(await askHouse("/auth/me", { signal }));
  return isRecord(org) ? org.allow_private === true : null;
}

/** Told where a member changes who sees something that papers may have been filed with. */
export const PAPERS_KEEP_READERS = "Documents already in the vault stay open to those they were filed for.";

export const mayKeepPrivate = async (signal?: AbortSignal) => (await askFirmPrivacy(signal)) === true;

/**
 * Who sees a paper that is the member's alone: "private" where their firm allows that, else the firm; undefined without
 * one. When nobody tells, it is private, too: the member can still share it.
 */
export async function readersOfOwn(signal?: AbortSignal): Promise<"private" | "firm" | undefined> {
  const letPageGo = holdPage("A paper leaves once it is known who may see it");
  const isPrivate = await askFirmPrivacy(signal).catch(() => true);
  letPageGo();
  if (isPrivate === null) return undefined;
  return isPrivate ? "private" : "firm";
}

/** The same for an upload, which the House lets the firm see unless it is told otherwise. */
export const ownVisibility = async (signal?: AbortSignal): Promise<"private" | undefined> =>
  (await readersOfOwn(signal)) === "private" ? "private" : undefined;
