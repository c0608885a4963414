/** Whether two values say the same as JSON. */
export const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);

/** Nothing is an empty text. Spaces and line breaks don't count: on its way a text may lose some, or get others. */
const lettersOf = (value: unknown) =>
  JSON.stringify(value, (_name, each) => (typeof each === "string" ? each.replace(/\s+/g, "") : (each ?? "")));

/** Whether a record of the House says all that was sent, as far as it has such fields. */
export const holdsAll = (record: object, sent: object): boolean =>
  Object.entries({ ...record }).every(
    ([name, value]) => !(name in sent) || lettersOf(value) === lettersOf(sent[name as keyof typeof sent]),
  );

/** A record as it is at the House by now, with what was edited here since it was `begun`: both windows keep their words. */
export const editedOver = <Fields extends object>(now: Fields, edited: Fields, begun: Fields): Fields =>
  Object.fromEntries(
    Object.entries(edited).map(([name, value]) => {
      const field = name as keyof Fields;
      return [name, isSame(value, begun[field]) ? now[field] : value];
    }),
  ) as Fields;
