/** A conversation of the House's mailbox. */
export interface WorkspaceMailThread {
  subject: string;
  /** For the model. */
  excerpt: string;
  messages: { ts: string; from: string; to: string; body: string }[];
}
