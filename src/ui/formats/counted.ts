/** A name with how many there are of it; without a number until that is known. */
export const counted = (name: string, count: number | undefined): string =>
  count === undefined ? name : `${name} (${count})`;
