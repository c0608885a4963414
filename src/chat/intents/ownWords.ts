const SALUTATION =
  /^[^\S\n]*(?:dear|hi|hello|hey|good \w+|salaa?m),?(?<to>(?:[^\S\n]+[\p{L}.'’-]+){1,5})[^\S\n]*[,!.:–-]*\s*\n/gimu;
const TITLE = /^(?:my|mr|mrs|ms|miss|dr|sheikha?)$/i;
const FORWARDED =
  /^(?:-{2,} ?(?:forwarded|original) message|begin forwarded message|from: .+\n(?:date|sent|to|subject): )[\s\S]*/im;
/** "[07/12/26, 10:14] Omar: I want to sell", as phones copy a chat. */
const CHAT_LINE = /^\[?\d{1,2}[./]\d{1,2}[./]\d{2,4},? \d{1,2}:\d{2}.*$/gm;

const namesIn = (text: string): string[] => text.toLowerCase().match(/\p{L}+/gu) ?? [];

/**
 * What a member says themself. A letter to them ("Dear Daniel, …"), a forwarded mail or a chat that they paste speaks
 * for whoever wrote it, and its "please call me" is no order of theirs.
 */
export function ownWords(text: string, memberName: string): string {
  const own = namesIn(memberName);
  const letter = [...text.matchAll(SALUTATION)].find(({ groups }) => {
    const to = namesIn(groups?.to ?? "").filter((word) => !TITLE.test(word));
    return to.length > 0 && to.every((word) => own.includes(word));
  });
  return text.slice(0, letter?.index).replace(FORWARDED, "").replace(CHAT_LINE, "").trim();
}
