/** Keeps what the member is writing to the concierge: its text, attachments and chips. */
export const CONCIERGE_DRAFT = "zq_concierge_draft";
