const SALUTATION =
  /^[^\S\n]*(?:dear|hi|hello|hey|good \w+|salaa?m),?(?<to>(?:[^\S\n]+[\p{L}.'’-]+){1,5}?)[^\S\n]*(?:[,!.:–-]*\s*\n|[,!:]\s)/gimu;
const TITLE = /^(?:my|mr|mrs|ms|miss|dr|sheikha?|valued)$/i;
/** "Dear owner" is whoever has a home. */
const ANY_MEMBER = ["owner", "homeowner", "landlord", "resident", "investor", "client", "customer"];
const FORWARDED =
  /^(?:-{2,} ?(?:forwarded|original) message|begin forwarded message|from: .+\n(?:(?:date|sent|to|cc): .*\n){0,4}subject:)/im;
const CLOSING =
  /^[^\S\n]*(?:(?:kind|best|warm|many) )?(?:regards|wishes|thanks|thank you|sincerely|yours \w+|best|cheers)[,.!]?[^\S\n]*$/im;
/** "[07/12/26, 10:14] Omar: I want to sell", as phones copy a chat. A time alone is the member's. */
const CHAT_LINE = /^\[?\d{1,2}[./]\d{1,2}[./]\d{2,4},? \d{1,2}:\d{2}[^\]\n-]*(?:\]| -) [^:\n]+: .*$/gm;

const namesIn = (text: string): string[] => text.toLowerCase().match(/\p{L}+/gu) ?? [];

/** What stands apart below "Kind regards, Hassan" is the member's again. */
function belowLetter(letter: string): string {
  const parts = letter.split(/\n\s*\n/);
  const last = parts.findLastIndex((part) => CLOSING.test(part));
  if (last < 0) return "";
  const isNameApart = CLOSING.test(parts[last]?.split("\n").at(-1) ?? "");
  const below = parts.slice(last + (isNameApart ? 2 : 1));
  return below.filter((part) => !/^\s*p\.? ?s\b/i.test(part)).join("\n\n");
}

/**
 * What a member says themself. A letter to them ("Dear Daniel, …"), a forwarded mail or a chat that they paste speaks
 * for whoever wrote it, and its "please call me" is no order of theirs.
 */
export function ownWords(text: string, memberName: string): string {
  const own = [...namesIn(memberName), ...ANY_MEMBER];
  const letter = [...text.matchAll(SALUTATION)].find(({ groups }) => {
    const to = namesIn(groups?.to ?? "").filter((word) => !TITLE.test(word));
    return to.length > 0 && to.every((word) => own.includes(word));
  });
  const begins = Math.min(letter?.index ?? text.length, FORWARDED.exec(text)?.index ?? text.length);
  return `${text.slice(0, begins)}\n${belowLetter(text.slice(begins))}`.replace(CHAT_LINE, "").trim();
}
