/**
 * Chooses the opening line of a conversation by role, trimmed and in lower case, so " Broker " is
 * greeted as a broker. The seat is told to brokers and agents alone, and the name is used only in
 * the general welcome, which also serves a missing or unknown role.
 */
interface GreetedMember {
  role?: string;
  seat?: string;
  name?: string;
  memberName?: string;
}

const PLANS =
  "Share what you are planning — Veyra Flash market desk, Veyra MD longevity dossier, Tolva zero-training vault, Tolva X venture engineering, Family Office structuring, or global procurement — and we will scope it step by step.";

/** How the Private Office opens a conversation, by the member's seat. */
export function corporateGreeting({ role = "", seat = "", name = "", memberName = "" }: GreetedMember = {}): string {
  // A seat that already starts with the word isn't given it twice: "12" and "Seat 12" both become
  // "Seat 12 — ", and an empty seat adds nothing.
  const from = seat ? `${/^seat\b/i.test(seat) ? seat : `Seat ${seat}`} — ` : "";
  switch (role.trim().toLowerCase()) {
    case "broker":
    case "agent":
      return `${from}Private Office is open. Introduce a client mandate, structure an entity or procurement requirement, or scope a sovereign intelligence and engineering engagement.`;
    case "developer":
      return "Private Office is open. Scope a development SPV, proprietary software platform, treasury or procurement mandate, or capital structuring brief.";
    case "investor":
    case "capital":
      return "Private Office & Investment Mandates is open. Scope a co-investment mandate, holding structure, cross-border transaction, or sovereign intelligence brief.";
    case "staff":
    case "mlro":
    case "admin":
    case "desk":
      return "Private Office is ready. Scope a mandate, review project blueprints, or prepare a commercial quotation.";
    default: {
      // A name of blanks falls back to memberName; when both are blank, the comma goes too.
      const member = name.trim() || memberName.trim();
      return `Welcome to ZORV QENT Private Office${member ? `, ${member}` : ""}. ${PLANS}`;
    }
  }
}
