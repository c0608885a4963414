import { asText } from "../../session/requests/replyFields";

export const AUDIENCE_ROLES = ["house", "developer", "broker", "agent", "client", "investor"] as const;
/** Who looks at a property; "house" stands for every seat of the House's own people. */
export type InventoryAudience = (typeof AUDIENCE_ROLES)[number];

const OTHER_NAMES: Readonly<Record<string, InventoryAudience>> = {
  desk: "house",
  staff: "house",
  admin: "house",
  mlro: "house",
  brokerage: "broker",
  partner: "broker",
  capital: "investor",
};

/** The audience of a seat's role or a portal's name. Whoever isn't known sees what a client may. */
export function normalizeInventoryAudience(value?: unknown): InventoryAudience {
  const name = asText(value).trim().toLowerCase();
  const other = Object.hasOwn(OTHER_NAMES, name) ? OTHER_NAMES[name] : undefined;
  return other ?? AUDIENCE_ROLES.find((role) => role === name) ?? "client";
}
