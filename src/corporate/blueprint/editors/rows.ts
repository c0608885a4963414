/** The rows with another one in a place. */
export const replaced = <Row>(rows: readonly Row[], at: number, row: Row): Row[] =>
  rows.map((before, place) => (place === at ? row : before));

export const without = <Row>(rows: readonly Row[], at: number): Row[] => rows.filter((_, place) => place !== at);
