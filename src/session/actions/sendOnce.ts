import { HouseRefusal } from "../requests/askHouse";
import { registerSessionCacheCleaner } from "../sessionCaches";

/** What was sent without an answer, by its content, each with how things stood before. */
const unanswered = new Map<string, unknown>();
registerSessionCacheCleaner(() => unanswered.clear());

interface Sending<Reply, Before> {
  /** How things stand as it is sent. */
  before: Before;
  send: () => Promise<Reply>;
  /**
   * Reads whether the House has it already; undefined when not. Where nobody can tell it fails with a sentence for the
   * member, whose next press sends it.
   */
  arrived: (before: Before) => Promise<Reply | undefined>;
}

/** Sends what must not be there twice. After no answer the same content goes out only once the House doesn't have it. */
export async function sendOnce<Reply, Before>(content: string, sending: Sending<Reply, Before>): Promise<Reply> {
  if (unanswered.has(content)) {
    try {
      const reply = await sending.arrived(unanswered.get(content) as Before);
      unanswered.delete(content);
      if (reply !== undefined) return reply;
    } catch (failure) {
      if (!(failure instanceof HouseRefusal)) unanswered.delete(content);
      throw failure;
    }
  }
  try {
    return await sending.send();
  } catch (failure) {
    if (failure instanceof HouseRefusal && !failure.status) unanswered.set(content, sending.before);
    throw failure;
  }
}
