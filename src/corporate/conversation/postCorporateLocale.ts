import { askHouse } from "../../session/requests/askHouse";

function regionOf(language: string): string | undefined {
  try {
    return new Intl.Locale(language).region;
  } catch {
    return undefined;
  }
}

/** The member's country, by the first of the browser's languages that names one. */
export function browserRegionCode(): string | undefined {
  const { language, languages = [] } = navigator;
  // A region can also be a number, for a part of the world.
  return [language, ...languages].map(regionOf).find((region) => region && /^[A-Z]{2}$/.test(region));
}

/** Tells the House the member's country, which chooses the currency of quotations. Nothing depends on its answer. */
export async function postCorporateLocale(apiBase?: string): Promise<void> {
  const country = browserRegionCode();
  if (country) await askHouse("/corporate/locale", { apiBase, body: { country }, mayBeEmpty: true }).catch(() => {});
}
