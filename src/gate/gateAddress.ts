const screens = ["entry", "enter", "recover", "request", "unreachable", "reveal", "confirm_request", "invite"] as const;

export type GateScreen = (typeof screens)[number];

export const isGateScreen = (name: string): name is GateScreen => screens.some((screen) => screen === name);

/** What the gate's address asks for; a text is "" when the address lacks it. */
export interface GateAddress {
  /** Tokens of the links that the House mails. */
  reveal: string;
  confirmRequest: string;
  invite: string;
  magic: string;
  reset: string;
  /** The portal that sent the member here. */
  portalHint: string;
  /** The member has just declined the platform terms. */
  declined: boolean;
  /** Offers to put the gate on the home screen. */
  install: boolean;
  view: string;
  nature: string;
}

export function readGateAddress(query = globalThis.location?.search): GateAddress {
  const parameters = new URLSearchParams(query);
  const text = (name: string) => parameters.get(name) ?? "";
  return {
    reveal: text("reveal"),
    confirmRequest: text("confirm_request"),
    invite: text("invite"),
    magic: text("magic"),
    reset: text("reset"),
    portalHint: text("seat") || text("portal"),
    declined: text("declined") === "1",
    install: text("install") === "1",
    view: text("view"),
    nature: text("nature"),
  };
}

export function firstScreen(address: GateAddress): GateScreen {
  if (address.reveal) return "reveal";
  if (address.confirmRequest) return "confirm_request";
  if (address.invite) return "invite";
  if (address.magic || address.reset || address.declined) return "enter";
  return address.view === "recover" || address.view === "request" ? address.view : "entry";
}
