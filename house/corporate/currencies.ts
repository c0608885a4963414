import type { Store } from "../store";

/** What the Private Office quotes in, and where each is paid with. */
const countries: Readonly<Record<string, string>> = {
  AED: "AE",
  USD: "US",
  EUR: "AT BE CY DE EE ES FI FR GR HR IE IT LT LU LV MC MT NL PT SI SK",
  GBP: "GB",
  CHF: "CH LI",
};
export const CURRENCIES = Object.keys(countries);

const placeOf = (accountId: string) => `country of ${accountId}`;

/** Keeps where a member was when they last looked at the Private Office. */
export const keepCountry = (store: Store, accountId: string, country: string) =>
  store.writeSetting(placeOf(accountId), country);

/** The currency of new quotations to a member. */
export function quoteCurrencyFor(store: Store, accountId: string): string {
  const country = store.readSetting(placeOf(accountId));
  return CURRENCIES.find((currency) => country && countries[currency]?.includes(country)) ?? "AED";
}
