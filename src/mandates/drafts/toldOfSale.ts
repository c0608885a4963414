import { areDifferent, namesAnother } from "../../chat/intents/homeWish";
import { wholeWords } from "../../chat/intents/wholeWords";
import { asRecord, asText, type ReplyRecord } from "../../session/requests/replyFields";
import { hasSaleWording, homeNamedIn, saleFacts } from "./disposalIntent";

const PLACE = ["community", "building", "unit_no", "plot_no", "title_deed_ref"];

/** How the property that a member wants to sell now stands to the one of a draft. */
export function compared(draft: ReplyRecord, said: ReplyRecord, text = ""): "same" | "other" | "unclear" {
  const named = PLACE.filter((name) => draft[name] && said[name]);
  const isOtherKind = Boolean(said.asset_class && draft.asset_class) && said.asset_class !== draft.asset_class;
  if (named.some((name) => areDifferent(asText(draft[name]), asText(said[name]))) || namesAnother(text)) return "other";
  if (named.length > 0 || (said.asset_class && !isOtherKind)) return "same";
  // "My home" is residential, too. As long as nothing else is known of it, it may be the villa that is named now.
  const mayBeAny = draft.asset_class === "residential" && !draft.community && !draft.asking_price_aed;
  return isOtherKind && !mayBeAny ? "other" : "unclear";
}

const CORRECTS = wholeWords`not? | sorry | actually | instead | make it | lower | change`;

/** Whether a text tells of another home than the one that a draft sells, and corrects nothing of it. */
export function tellsOfOther(draft: ReplyRecord, text: string): boolean {
  // Any home may be a villa.
  const known = draft.asset_class === "residential" ? { ...draft, asset_class: "" } : draft;
  return !CORRECTS.test(text) && compared(known, asRecord(homeNamedIn(text)), text) === "other";
}

/**
 * What a text changes of the home that a draft sells. It fills what is empty. What stands there gives way to a word that
 * says more or corrects it, and to a price alone.
 */
export function toldOfSale(draft: ReplyRecord, text = ""): ReplyRecord {
  const said = asRecord(saleFacts(text));
  const isOrder = hasSaleWording(text);
  if (!isOrder && tellsOfOther(draft, text)) return {};
  const isSure = isOrder || CORRECTS.test(text) || Object.values(said).join("") === said.expectation_aed;
  // Two prices are the member's own.
  const hasTwoPrices = (draft.asking_price_aed ?? draft.expectation_aed) !== draft.expectation_aed;

  const changes = ([name, value]: [string, unknown]) => {
    const [kept, now] = [String(draft[name] ?? ""), String(value)];
    const saysMore = /[a-z]/i.test(kept) && (kept === "residential" || now.toLowerCase().includes(kept.toLowerCase()));
    return now !== "" && !(name === "expectation_aed" && hasTwoPrices) && (!kept || isSure || saysMore);
  };
  return Object.fromEntries(Object.entries(said).filter(changes));
}
