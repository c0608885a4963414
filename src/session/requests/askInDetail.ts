import { askHouse, HouseRefusal } from "./askHouse";
import { asList, asRecord, asText, firstText } from "./replyFields";

/** What a refusal's detail says that is no sentence: the errors in a form, one by one, or a record with its words. */
function detailText(detail: unknown): string {
  const said = asList(detail).map((each) => firstText(asRecord(each), "msg", "message"));
  if (said.length > 0) return said.filter(Boolean).join("; ");
  return firstText(asRecord(detail), "message", "detail", "error") || asText(detail);
}

/** Asks the House where a refusal may say in detail which entries it couldn't take. */
export async function askInDetail(path: string, request: Parameters<typeof askHouse>[1]): Promise<unknown> {
  try {
    return await askHouse(path, request);
  } catch (failure) {
    if (!(failure instanceof HouseRefusal)) throw failure;
    const words = detailText(failure.reply.detail).trim();
    throw words ? new HouseRefusal(words, failure.status, failure.reply, words) : failure;
  }
}
