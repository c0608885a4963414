interface Choice {
  key: string;
  label: string;
}

/** How freely the Desk may act for a client. */
export const AUTONOMY_LEVELS: readonly (Choice & { meaning: string })[] = [
  {
    key: "confirm",
    label: "Confirm everything",
    meaning: "The Desk asks you before every step, however small.",
  },
  {
    key: "standard",
    label: "Standard",
    meaning: "The Desk moves your matters forward; you approve offers, funds and signatures.",
  },
  {
    key: "full",
    label: "Wide latitude under your ceiling",
    meaning: "The Desk may progress matters below your ceiling and keep you informed.",
  },
];

/** How the House can reach a client. */
export const CONTACT_CHANNELS: readonly Choice[] = [
  { key: "whatsapp", label: "WhatsApp" },
  { key: "email", label: "Email" },
  { key: "sms", label: "SMS" },
];

/** The channels once one of them is switched: off where it was, or on at the end. */
export const switchedChannels = (channels: readonly string[], channel: string): string[] =>
  channels.includes(channel) ? channels.filter((each) => each !== channel) : [...channels, channel];
