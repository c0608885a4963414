/** How far a sticky expression reaches from `position`; `position` itself when it doesn't match there. */
export function skipMatch(expression: RegExp, text: string, position: number): number {
  expression.lastIndex = position;
  return expression.test(text) ? expression.lastIndex : position;
}
