/** The panels that every conversation with the House shares, whoever holds it. */
export const SHARED_CAPABILITY_PANELS = [
  "shared_files",
  "shared_meetings",
  "shared_mailbox",
  "shared_chat_files",
] as const;
export type SharedPanel = (typeof SHARED_CAPABILITY_PANELS)[number];
