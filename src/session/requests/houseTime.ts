/** How far the House's clock is ahead of the device's, as its latest answer has it. */
let ahead = 0;

/** An answer that doesn't say when it was given, as one from another site may not, changes nothing. */
export function noteHouseTime({ headers }: Response): void {
  const said = Date.parse(headers.get("Date") ?? "");
  if (said) ahead = said - Date.now();
}

/** What the House's clock said when the device's had this time; a device's own may be wrong by hours. */
export const houseTimeOf = (deviceTime: number): number => deviceTime + ahead;
