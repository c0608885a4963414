import { isoNow, newId, type Store } from "./store";

export interface Mail {
  id: string;
  /** The address. */
  recipient: string;
  subject: string;
  text: string;
  /** The one link of the mail, "" without one. */
  link: string;
  /** The one code of the mail, "" without one. */
  code: string;
  sent_at: string;
}

export function outboxTables(store: Store): void {
  store.createTables(`
    create table if not exists outbox (
      id text primary key, recipient text not null, subject text not null, text text not null,
      link text not null, code text not null, sent_at text not null);
  `);
}

/** Keeps a mail that the House would have sent; `link` and `code` are shown below the text. */
export function queueMail(
  store: Store,
  {
    to,
    subject,
    text,
    link = "",
    code = "",
  }: { to: string; subject: string; text: string; link?: string; code?: string },
): void {
  store.insert("outbox", { id: newId("mail"), recipient: to, subject, text, link, code, sent_at: isoNow() });
}

/** The mails to one address, or all of them; the newest first. */
export function readMails(store: Store, recipient = ""): Mail[] {
  return store.all(
    "select id, recipient, subject, text, link, code, sent_at from outbox where ? in ('', recipient) order by rowid desc",
    recipient.trim().toLowerCase(),
  );
}
