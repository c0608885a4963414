/** What the gate calls a seat's role. Other pages have names of their own for the same roles. */
export const GATE_ROLE_LABELS: Readonly<Record<string, string>> = {
  staff: "The Desk",
  mlro: "The Desk — Compliance",
  client: "Private Client",
  broker: "Broker Partner",
  investor: "Limited Partner",
  developer: "Developer Partner",
  admin: "The Desk",
  agent: "Zorv Qent Agent",
};

/** A role without a label is shown as it is. */
export function gateRoleLabel(role: string): string {
  return Object.hasOwn(GATE_ROLE_LABELS, role) ? (GATE_ROLE_LABELS[role] ?? role) : role;
}

/** Who the House admits, and how. */
export const ADMITTED_SEATS = [
  { label: "The Desk", who: "House staff and compliance" },
  { label: "Private Client", who: "By invitation from the Desk" },
  { label: "Broker Partner", who: "Licensed brokerage" },
  { label: "Developer Partner", who: "Developer sales office" },
  { label: "Zorv Qent Agent", who: "House-appointed agent" },
  { label: "Capital — Limited Partner", who: "Investors and family offices" },
] as const;

/** The portals to choose from where the access gate is switched off. */
export const OPEN_GATE_PORTALS = [
  { value: "desk", label: "The Desk" },
  { value: "client", label: "Private Clients" },
  { value: "broker", label: "Partner Desk — Brokers, Developers, Agents" },
  { value: "capital", label: "Capital — Limited Partners" },
] as const;
