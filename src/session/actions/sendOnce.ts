import { changeKeptText, readKeptText } from "../keptText/useKeptText";
import { HouseRefusal } from "../requests/askHouse";
import { parsedRecord } from "../requests/replyFields";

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

/**
 * Sends what must not be there twice. After no answer the same content goes out only once the House doesn't have it.
 * That it was sent is kept like the words themselves, which are still in their field after a reload.
 */
export async function sendOnce<Reply, Before>(content: string, sending: Sending<Reply, Before>): Promise<Reply> {
  const place = `zq_unanswered ${content}`;
  const forget = () => changeKeptText(place, "");
  const sent = readKeptText(place);
  if (sent) {
    try {
      const reply = await sending.arrived(parsedRecord(sent).before as Before);
      forget();
      if (reply !== undefined) return reply;
    } catch (failure) {
      if (!(failure instanceof HouseRefusal)) forget();
      throw failure;
    }
  }
  // The page may go before the answer comes.
  changeKeptText(place, JSON.stringify({ before: sending.before }));
  try {
    const reply = await sending.send();
    forget();
    return reply;
  } catch (failure) {
    if (!(failure instanceof HouseRefusal && failure.isUnanswered)) forget();
    throw failure;
  }
}
