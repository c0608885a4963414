import { isSamePlace, namesAnother } from "../../chat/intents/homeWish";
import { wholeWords } from "../../chat/intents/wholeWords";
import { asRecord, asText, type ReplyRecord } from "../../session/requests/replyFields";
import { AUXILIARY } from "../../ui/formats/closedClasses";
import {
  disposalFacts,
  hasSaleWording,
  saleFacts,
  saysOnlyFacts,
  saysOnlyPrice,
  tellsOfHome,
  toldIn,
} from "./disposalIntent";

const NUMBERS = ["unit_no", "plot_no", "title_deed_ref"];

/** How the property that a member wants to sell now stands to the one of a draft. */
export function compared(draft: ReplyRecord, said: ReplyRecord, text = ""): "same" | "other" | "unclear" {
  const named = ["community", "building", ...NUMBERS].flatMap((name) => {
    const [kept, now] = [asText(draft[name]), asText(said[name])] as const;
    if (!kept || !now) return [];
    // Unit 12 isn't unit 120.
    return NUMBERS.includes(name) ? kept.toLowerCase() === now.toLowerCase() : isSamePlace(kept, now);
  });
  const isOtherKind = Boolean(said.asset_class && draft.asset_class) && said.asset_class !== draft.asset_class;
  if (named.includes(false) || namesAnother(text)) return "other";
  if (named.length > 0 || (said.asset_class && !isOtherKind)) return "same";
  // "My home" is residential, too. As long as nothing else is known of it, it may be the villa that is named now.
  const mayBeAny = draft.asset_class === "residential" && !draft.community && !draft.asking_price_aed;
  return isOtherKind && !mayBeAny ? "other" : "unclear";
}

const CORRECTS = wholeWords`not? | sorry | actually | instead | make it | lower | change`;
/** "In Marina prices are higher" and "close to the Palm" tell of other places. */
const ELSEWHERE = new RegExp(
  String.raw`^(?!\W*(?:and )?it).*\b(?:${AUXILIARY})\b.*|\b(?:near|next|close|opposite|beside|behind|from|than)\b.*`,
  "i",
);

/**
 * What a text changes of the home that a draft sells. It fills what is empty. What stands there gives way to a word that
 * says more or corrects it, and to a price alone, and only where their clause says nothing else.
 */
export function toldOfSale(draft: ReplyRecord, text = ""): ReplyRecord {
  const tells = tellsOfHome(text);
  const isOrder = !tells && hasSaleWording(text);
  const corrects = (tells || isOrder) && CORRECTS.test(text);
  const clauses = toldIn(text);
  const factsOf = (told: readonly string[]) => asRecord(disposalFacts(told.join(""), "Sell it for "));
  const sure = factsOf(clauses.filter(saysOnlyFacts));
  const said = tells
    ? factsOf(clauses.map((clause) => (saysOnlyFacts(clause) ? clause : clause.replace(ELSEWHERE, ""))))
    : asRecord(saleFacts(text));
  // Any home may be a villa.
  const known = draft.asset_class === "residential" ? { ...draft, asset_class: "" } : draft;
  if (tells && !corrects && compared(known, said) === "other") return {};

  const changes = ([name, value]: [string, unknown]) => {
    const isPrice = name === "expectation_aed";
    const [kept, now] = [String((isPrice && draft.asking_price_aed) || draft[name] || ""), String(value)];
    if (!now || !kept) return now !== "";
    // Two prices are the member's own.
    if (isPrice) return kept === draft.expectation_aed && (isOrder || corrects || (tells && saysOnlyPrice(text)));
    const saysMore = kept === "residential" || (/[a-z]/i.test(kept) && now.toLowerCase().includes(kept.toLowerCase()));
    return sure[name] === value && (corrects || saysMore);
  };
  return Object.fromEntries(Object.entries(said).filter(changes));
}
