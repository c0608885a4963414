import { areas } from "../../places/areas";

const SHORTEST = 5;

/** Whether one letter more, less, changed or swapped with the next makes one word of the other. */
function isOneLetterOff(written: string, meant: string): boolean {
  if (written === meant || Math.abs(written.length - meant.length) > 1) return false;
  let from = 0;
  while (written[from] === meant[from]) from += 1;
  const [rest, right] = [written.slice(from), meant.slice(from)];
  return (
    rest.slice(1) === right ||
    rest === right.slice(1) ||
    rest.slice(1) === right.slice(1) ||
    (rest[0] === right[1] && rest[1] === right[0] && rest.slice(2) === right.slice(2))
  );
}

const kinds = ["apartment", "penthouse", "villa", "townhouse", "studio"].flatMap((kind) => [kind, `${kind}s`]);
/** What members call homes and communities, and how they begin to ask for them. */
const names = ["looking", ...kinds, ...areas.flatMap(({ aliases }) => aliases)].filter(
  ({ length }) => length >= SHORTEST,
);
const known = new Set(names);

/** A message in which one wrong letter does no harm to a kind of home or a place: "a vila in dubai hils". */
export function corrected(message: string): string {
  const pieces = message.replace(/\bnear by\b/gi, "nearby").split(/([^\p{L}]+)/u);
  for (let size = 5; size > 0; size -= 2) {
    for (let at = 0; at + size <= pieces.length; at += 2) {
      const written = pieces
        .slice(at, at + size)
        .join("")
        .toLowerCase();
      // People rarely mistake the first letter, and "the calm" is no palm.
      const isOther = pieces[at + size - 1] !== "" && !known.has(written);
      const meant = isOther && names.find((name) => name[0] === written[0] && isOneLetterOff(written, name));
      if (meant) pieces.splice(at, size, meant);
    }
  }
  return pieces.join("");
}
