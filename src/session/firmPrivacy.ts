import { askHouse } from "./askHouse";
import { asRecord } from "./replyFields";

/** Whether the member's firm lets its people keep things to themselves. Fails when the House doesn't say. */
export async function mayKeepPrivate(signal?: AbortSignal): Promise<boolean> {
  const { org } = asRecord(await askHouse("/auth/me", { signal }));
  return asRecord(org).allow_private === true;
}
