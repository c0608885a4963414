import { formatUtcMinute } from "../../ui/formats/houseTime";

/** Who wrote a letter, by its `direction`; of any other the sender's own name is shown. */
export const HOUSE_MAIL_DIRECTION_LABELS: Readonly<Record<string, string>> = {
  you: "FROM YOUR ADDRESS",
  you_via_house: "YOUR REPLY · VIA ZORV QENT",
  house: "THE HOUSE",
  unverified_house: "UNVERIFIED SENDER",
};

/** How a linked mailbox stands. Any other status is amber and has no label. */
export const MAILBOX_STATUS_LABELS: Readonly<Record<string, { label: string; tone: string }>> = {
  connected: { label: "CONNECTED", tone: "gold" },
  needs_reconnect: { label: "NEEDS RECONNECT", tone: "amber" },
  revoked: { label: "REVOKED BY THE HOUSE", tone: "red" },
  paused: { label: "PAUSED", tone: "amber" },
};

/** The ports of a mail server, the usual one first. */
export const IMAP_PORTS = [993, 143] as const;
export const SMTP_PORTS = [465, 587] as const;
export const MAIL_PORT_SECURITY = { 993: "TLS", 143: "STARTTLS", 465: "TLS", 587: "STARTTLS" } as const;

export const formatMailboxTime = (isoTime: string) => (isoTime ? formatUtcMinute(isoTime) : "—");
