/*
 * Gives the Desk its side of the mail: answering members' letters, writing to a client first, and
 * confirming the address that a client writes from. Answers and new letters both pass through one
 * function, which stores the House's letter and then notifies the member. An answer keeps the
 * thread and subject of the letter it replies to, whereas a letter from the form begins a thread
 * of its own.
 */
import { asText } from "../../src/session/requests/replyFields";
import { requireClient } from "../clients/clientRecords";
import type { DeskPart } from "../domain";
import { html } from "../markup";
import { movesOf } from "../moves";
import { tell } from "../notifications/notifications";
import { clientField, field } from "../pages/deskParts";
import { Refusal } from "../refusal";
import type { House } from "../sessions";
import { newId } from "../store";
import { confirmAddress, HOUSE_SENDER, type Letter, letters } from "./letters";

/** The House's own letter, which the member reads and hears of. */
function write(house: House, account_id: string, letter: Pick<Letter, "thread" | "subject" | "body">): void {
  // Checked before anything is stored, so a blank text leaves neither a letter nor a notification.
  if (!letter.body.trim()) throw new Refusal(400, "Write what the member reads.");
  letters.create(house.store, {
    ...letter,
    account_id,
    direction: "house",
    from: HOUSE_SENDER,
    attachments: [],
    status: "sent",
  });
  // Comes after the letter is stored, so what the notification points to exists. The thread id is
  // both the filter for the email panel and the entity.
  tell(house, account_id, {
    title: "The House has written to you",
    body: letter.subject,
    event_type: "mail.received",
    category: "compliance_admin",
    target_panel_id: "email",
    target_panel_filters: { thread_id: letter.thread },
    entity_type: "mail_thread",
    entity_id: letter.thread,
  });
}

export const mailMoves = movesOf({
  path: "mail",
  title: "Mail from members",
  records: letters,
  // Both "you" and "you_via_house" begin with "you", so members' letters get an entry; "house" and
  // "unverified_house" give undefined.
  entry: ({ direction, subject, from, body }) =>
    direction.startsWith("you")
      ? { title: subject, line: `${from.name} · ${from.address}`, facts: { body } }
      : undefined,
  moves: {
    answer: {
      from: ["open"],
      to: "answered",
      asks: { reply: "Answer" },
      // The reply goes to the account that the answered letter belongs to. A blank one makes write
      // throw here.
      effect: (house, { account_id, thread, subject }, given) =>
        write(house, account_id, { thread, subject, body: asText(given.reply) }),
    },
  },
});

/**
 * Each form's data-post names one of the two requests handled below, and its field names are the
 * keys read there.
 */
const form = ({
  store,
}: House) => html`<form class="fields" data-post="/letters" data-done="The letter is with the client.">
${clientField(store)}
${field("Subject", "subject", html`required`)}
<label class="field wide"><span>Letter</span><textarea class="control area" name="body" rows="3"></textarea></label>
<div class="actions"><button class="button small">Send the letter</button></div></form>
<form class="fields" data-post="/mail-addresses" data-done="Their correspondence is in their terminal now.">
${clientField(store)}
<div class="actions"><button class="button small">Confirm their email address</button></div></form>`;

/*
 * POST /letters           {client: <ref>, subject, body}: the House writes to a client
 * POST /mail-addresses    {client: <ref>}: from now on their mail with the House is in their terminal
 */
export const mailDesk: DeskPart = {
  sections: [
    {
      id: "letters",
      title: "Mail to members",
      present: () =>
        html`<p class="quiet">A client reads their mail with the House once their address is confirmed.</p>`,
      form,
    },
  ],
  // Both requests find the client first, so an unknown one stops them before anything is written.
  requests: ({ anyone }, house) => {
    anyone.post("/letters", ({ given }) => {
      const { account_id } = requireClient(house.store, asText(given.client));
      // A subject that is blank after trimming becomes "From the House"; the body has no such
      // default and is refused when blank.
      const subject = asText(given.subject).trim() || "From the House";
      write(house, account_id, { thread: newId("thread"), subject, body: asText(given.body) });
      return {};
    });
    anyone.post("/mail-addresses", ({ given }) => {
      const client = requireClient(house.store, asText(given.client));
      // Stored before the member is told, because the notification invites them to mail that the
      // terminal withholds until then.
      confirmAddress(house.store, client);
      tell(house, client.account_id, {
        title: "Your mail with the House is in your terminal",
        body: "The Desk has confirmed your email address.",
        event_type: "mail.confirmed",
        category: "compliance_admin",
        target_panel_id: "email",
      });
      return {};
    });
  },
};
