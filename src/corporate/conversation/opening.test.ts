/*
 * Checks what opens a corporate conversation: the greeting, by the member's role, seat and name,
 * and the country that is told to the House, by the browser's languages.
 */
import { afterEach, expect, it, vi } from "vitest";
import { standInHouse } from "../../session/standInHouse";
import { corporateGreeting } from "./corporateGreeting";
import { postCorporateLocale } from "./postCorporateLocale";

afterEach(() => void vi.unstubAllGlobals());

it.each([
  [{ role: " Broker ", seat: "7" }, "Seat 7 — Private Office is open. Introduce a client mandate"],
  [{ role: "agent", seat: "Seat A" }, "Seat A — Private Office is open. Introduce"],
  [{ role: "developer", seat: "7" }, "Private Office is open. Scope a development SPV"],
  [{ role: "capital" }, "Private Office & Investment Mandates is open."],
  [{ role: "mlro" }, "Private Office is ready."],
  [{ memberName: " Layla " }, "Welcome to ZORV QENT Private Office, Layla. Share what you are planning — Veyra Flash"],
  [{ role: "client", name: " " }, "Welcome to ZORV QENT Private Office. Share what you are planning"],
])("greets %j by their seat", (member, opening) => {
  // Only as much of the greeting is compared as the row gives, so its later sentences can change
  // without touching this table.
  expect(corporateGreeting(member).slice(0, opening.length)).toBe(opening);
});

// "de_x" is no valid language tag and makes Intl.Locale throw, "es-419" has a number for its
// region, and "en-us" is read as "US". Where no language names a country, no request may be sent.
it.each([
  ["en", ["en", "fr-CH"], "CH"],
  ["de_x", ["es-419", "en-us"], "US"],
  ["en", ["en"], undefined],
])("tells the House the country of a browser in %s and %j: %s", async (language, languages, country) => {
  vi.stubGlobal("navigator", { language, languages });
  const sent = standInHouse({ "POST /corporate/locale": { status: 500 } });
  await postCorporateLocale("https://house.example");
  expect(sent).toEqual(country ? [{ route: "POST /corporate/locale", body: { country } }] : []);
});
