/** The seats of the Private Office, by the role, the surface or the label that names them. */
const PRIVATE_OFFICE_SEATS: Readonly<Record<string, readonly string[]>> = {
  "PRIVATE CLIENT · PRIVATE OFFICE": [
    "client",
    "client_corporate",
    "client-corporate",
    "client-corporate-concierge",
    "private client · corporate",
    "private client · corporate services",
    "private client · private office",
  ],
  "CAPITAL · PRIVATE OFFICE": [
    "investor",
    "investor_corporate",
    "investor-corporate",
    "capital-corporate",
    "capital · corporate",
    "capital · corporate services",
    "capital · private office",
  ],
  "PARTNER · PRIVATE OFFICE": [
    "broker",
    "broker_corporate",
    "broker-corporate",
    "partner · corporate",
    "partner · corporate services",
    "partner · private office",
  ],
  "DEVELOPER · PRIVATE OFFICE": [
    "developer",
    "developer_corporate",
    "developer-corporate",
    "developer · corporate",
    "developer · corporate services",
    "developer · private office",
  ],
  "THE QENT · PRIVATE OFFICE": [
    "desk",
    "staff",
    "admin",
    "mlro",
    "desk_corporate",
    "desk-corporate",
    "corporate desk",
    "the qent · corporate",
    "the qent · corporate desk",
    "the qent · corporate services",
    "the qent · private office",
    "private office",
  ],
};

/**
 * Turns the table round, from each key to its seat. The keys are lower case, so lookups must lower
 * theirs first; a key listed under two seats would go to the later one. A Map finds only what was
 * put in, so a label such as "constructor" stays unknown.
 */
const PRIVATE_OFFICE_SEAT_LABELS: ReadonlyMap<string, string> = new Map(
  Object.entries(PRIVATE_OFFICE_SEATS).flatMap(([label, keys]) => keys.map((key) => [key, label] as const)),
);

/** Labels that say nothing of the seat at the Private Office: its role does. */
const PLAIN_LABELS = ["", "CORPORATE SERVICES", "INVESTOR · CORPORATE", "PARTNER DESK", "DEVELOPER STUDIO"];

/**
 * Used only when there is no label. Roles that aren't listed, such as "staff", become "THE QENT
 * DESK".
 */
const REAL_ESTATE_SEAT_LABELS: ReadonlyMap<string, string> = new Map([
  ["client", "PRIVATE CLIENT"],
  ["investor", "CAPITAL · INVESTOR PORTAL"],
  ["developer", "DEVELOPER STUDIO"],
  ["broker", "PARTNER DESK"],
  ["agent", "AGENT DESK"],
]);

/** How the home board names the member's seat. */
export function seatLabel(roleLabel = "", actorRole = "", surface = "", isPrivateOffice = false): string {
  const label = roleLabel.trim();
  const role = actorRole.toLowerCase();
  if (!isPrivateOffice) {
    // A given label wins over the role here: "capital_desk" becomes "CAPITAL · DESK".
    return label ? label.replaceAll("_", " · ").toUpperCase() : (REAL_ESTATE_SEAT_LABELS.get(role) ?? "THE QENT DESK");
  }
  // The label is tried before the surface, and either one beats the role: "Family Desk" is no key,
  // so the surface "client-corporate-concierge" names a private client even for an investor.
  const known = [label, surface].map((key) => PRIVATE_OFFICE_SEAT_LABELS.get(key.toLowerCase())).find(Boolean);
  if (known) return known;
  // An underscore marks an identifier, not wording fit to show. "family_desk" of a developer thus
  // gives way to the role and reads "DEVELOPER · PRIVATE OFFICE", while "Family Desk" is shown in
  // capitals.
  const isPlain = PLAIN_LABELS.includes(label) || label.includes("_");
  return isPlain ? (PRIVATE_OFFICE_SEAT_LABELS.get(role) ?? "THE QENT · PRIVATE OFFICE") : label.toUpperCase();
}
