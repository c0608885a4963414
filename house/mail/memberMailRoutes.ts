/*
 * Links a member's own mailbox, by consent on a service's page or by entering mail servers, and
 * lets them read and send House letters through it. Consent runs in three steps: a signed-in
 * member gets a link with a token, the page shows what is asked, and the answer spends the token.
 * Reading, sending and syncing need a connected mailbox. Letters go into the same records as those
 * of the terminal, so the Desk sees both kinds.
 */
import { asNumber, asRecord, asText, type ReplyRecord } from "../../src/session/requests/replyFields";
import type { Member, Seat } from "../accounts";
import { html } from "../markup";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import { isoNow, newId, type Store } from "../store";
import { makeToken, readToken, spendToken } from "../tokens";
import { correspondenceOf, HOUSE_ADDRESS, letters } from "./letters";
import { linkMailbox, type MailServer, mailboxOf, memberMailboxes, unlinkMailbox } from "./memberMailboxes";

/**
 * Making, reading and spending a token must all name this same purpose.
 */
const CONSENT = "mailbox consent";
const SERVICES = { google: "Google", microsoft: "Microsoft" } as const;
type Service = keyof typeof SERVICES;
/**
 * Asks for own keys, so an inherited name such as "toString" doesn't pass as a service.
 */
const isService = (value: unknown): value is Service => typeof value === "string" && Object.hasOwn(SERVICES, value);

/** Services that take no password, by their addresses. */
const consentRoutes: readonly [RegExp, Service][] = [
  [/@(gmail|googlemail)\./i, "google"],
  [/@(outlook|hotmail|live)\./i, "microsoft"],
];

const serverOf = (given: unknown): MailServer => {
  const { host, port } = asRecord(given);
  // A port that can't be read becomes 0, which connectServers then refuses along with the other
  // ports it doesn't list.
  return { host: asText(host).trim(), port: asNumber(port) ?? 0 };
};

function requireAddress(given: unknown): string {
  const address = asText(given).trim();
  if (!/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(address)) throw new Refusal(400, "That is not an email address.");
  return address;
}

/**
 * Suggests how to link an address. One of a known service gets that service's name as its route;
 * the others get the "imap" route with guessed servers for the member to check. Nothing is stored
 * or looked up on the network.
 */
function discover(given: ReplyRecord) {
  const address = requireAddress(given.address);
  const service = consentRoutes.find(([own]) => own.test(address))?.[1];
  if (service) {
    const reason = `${SERVICES[service]} asks for your consent on a page of its own; your password stays with you.`;
    return { route: service, reason, complete: true };
  }
  const domain = address.split("@")[1] ?? "";
  // Of a free subdomain nobody publishes anything.
  const complete = domain.split(".").length === 2;
  const host = (name: string) => (complete ? `${name}.${domain}` : "");
  return {
    route: "imap",
    reason: "",
    complete,
    imap: { host: host("imap"), port: 993 },
    smtp: { host: host("smtp"), port: 465 },
    username: address,
  };
}

/** The mail servers of this machine take every password but short ones. */
const SHORTEST_PASSWORD = 8;

function connectServers(store: Store, seat: Seat, given: ReplyRecord): void {
  const address = requireAddress(given.address);
  const [imap, smtp] = [serverOf(given.imap), serverOf(given.smtp)];
  // Both hosts must be filled in, with 993 or 143 for reading and 465 or 587 for sending. This
  // precedes the password check, whose message names the imap host.
  if (!imap.host || !smtp.host || ![993, 143].includes(imap.port) || ![465, 587].includes(smtp.port)) {
    throw new Refusal(400, "Enter both servers and their ports.");
  }
  if (asText(given.password).length < SHORTEST_PASSWORD) {
    throw new Refusal(400, `${imap.host} did not accept that password.`);
  }
  // The password is left out of what is handed on: it has served for the length check and isn't
  // kept.
  linkMailbox(store, seat, { provider: "imap", address, imap: { imap, smtp } });
}

/**
 * One letter with a wanted ref is enough to bring in its whole thread. Letters without a ref match
 * nothing, even when the list of refs holds an empty string.
 */
const matters = (store: Store, seat: Seat, refs: readonly string[]) =>
  correspondenceOf(store, seat).filter(({ letters: written }) => written.some(({ ref }) => ref && refs.includes(ref)));

function requireMailbox(store: Store, seat: Seat) {
  const mailbox = mailboxOf(store, seat);
  // A member without any mailbox is refused here as well, since the status is then undefined.
  if (mailbox?.status !== "connected") throw new Refusal(409, "Connect your mailbox first.");
  return mailbox;
}

/**
 * Stores a letter as written from the linked mailbox, under that mailbox's address rather than the
 * account's. It needs a ref even when it continues a thread.
 */
function sendFromMailbox(store: Store, { seat, member }: { seat: Seat; member: Member }, given: ReplyRecord): void {
  const { address } = requireMailbox(store, seat);
  const [ref, body] = [asText(given.ref), asText(given.body).trim()];
  if (!ref || !body) throw new Refusal(400, "Write what the House should read.");
  // Looked up among the member's own threads. An id that isn't found there starts a new thread,
  // with the given subject or else "About room_1" for the ref "room_1".
  const thread = correspondenceOf(store, seat).find(({ id }) => id === given.threadId);
  letters.create(store, {
    account_id: seat.account_id,
    thread: thread?.id ?? newId("thread"),
    subject: thread?.subject ?? (asText(given.subject).trim() || `About ${ref}`),
    direction: "you",
    from: { name: member.name, address },
    body,
    attachments: [],
    status: "open",
    ref,
  });
}

const servicePage = (title: string, content: ReturnType<typeof html>) => html`<!doctype html><html lang="en-GB"><head>
<meta charset="utf-8"><meta name="viewport" content="width=device-width, initial-scale=1"><title>${title}</title>
<style>body{max-width:26rem;margin:15vh auto;padding:0 1rem;font:16px/1.5 system-ui}a{display:inline-block;margin:1rem 1rem 0 0;padding:.6rem 1.2rem;border:1px solid;color:inherit}</style>
</head><body><h1>${title}</h1>${content}</body></html>`;

/**
 * Built once, when the module loads, as it depends on no request.
 */
const ENDED = servicePage(
  "This request has ended",
  html`<p>Go back to Zorv Qent and connect again.</p><a href="/">Zorv Qent</a>`,
);

/**
 * The path already carries the token; the two links add the answer, which the last consent route
 * reads.
 */
const consentPage = (service: Service, address: string, path: string) =>
  servicePage(
    SERVICES[service],
    html`<p>Zorv Qent would like to read and send the letters between ${address} and the House, and no others.</p>
<a href="${path}/agree">Allow</a><a href="${path}/refuse">Refuse</a>`,
  );

/** A member's own mailbox: linking it, and the letters that went through it. */
export const memberMailRoutes: Routes = ({ members, anyone }, { store }) => {
  members.get("/member-mail/status", ({ seat, member }) => {
    const mailbox = mailboxOf(store, seat);
    const own = correspondenceOf(store, seat);
    return {
      enabled: true,
      configured: true,
      providers: { google: true, microsoft: true, imap: true },
      hosted_available: false,
      hosted_domain: "",
      house_address: HOUSE_ADDRESS,
      account_email: member.email,
      mailbox: mailbox
        ? {
            ...mailbox,
            threads_total: own.length,
            threads_unfiled: own.filter(({ letters: written }) => written.every(({ ref }) => !ref)).length,
            business: { available: false, allowed: false, enabled: false, gmail: false, organise: false },
          }
        : null,
    };
  });
  // The service and the account's address are fixed in the token now, so the later steps, which
  // have no signed-in member, take them from there. The token lasts ten minutes.
  members.post("/member-mail/connect/:provider", ({ seat, member, given, request }) => {
    if (!isService(given.provider)) throw new Refusal(404, "The House doesn't know that service.");
    const data = { provider: given.provider, address: member.email };
    const token = makeToken(store, CONSENT, { subject: seat.account_id, data, minutes: 10 });
    return { url: `${request.headers.origin ?? `http://${request.headers.host}`}/api/member-mail/consent/${token}` };
  });
  anyone.get("/member-mail/consent/:token", ({ given, reply }) => {
    // Reads the token without spending it, because the links on this page still need it. An
    // unknown or ended one gives the closing page with 404.
    const asked = readToken<{ provider: Service; address: string }>(store, CONSENT, asText(given.token));
    const path = `/api/member-mail/consent/${given.token}`;
    const page = asked ? consentPage(asked.data.provider, asked.data.address, path) : ENDED;
    return reply
      .code(asked ? 200 : 404)
      .type("text/html; charset=utf-8")
      .send(page.html);
  });
  anyone.get("/member-mail/consent/:token/:answer", ({ given, reply }) => {
    // Spent whichever answer comes, so a refusal also uses up the link. Any answer but "agree"
    // counts as a refusal, and so does a token that can't be spent.
    const asked = spendToken<{ provider: Service; address: string }>(store, CONSENT, asText(given.token));
    const isGiven = asked && given.answer === "agree";
    // The account comes from the token's subject, since this route is open to anyone and has no
    // seat.
    if (isGiven) linkMailbox(store, { account_id: asked.subject }, asked.data);
    const result = new URLSearchParams(
      isGiven ? { mailbox: "connected" } : { mailbox: "refused", reason: "consent was not given" },
    );
    return reply.redirect(`/?${result}`);
  });
  members.post("/member-mail/sync", ({ seat }) => {
    // Records the time of the sync and fetches nothing; without a connected mailbox requireMailbox
    // throws first.
    memberMailboxes.change(store, requireMailbox(store, seat).id, { last_sync: isoNow() });
    return {};
  });
  members.post("/member-mail/disconnect", ({ seat }) => {
    unlinkMailbox(store, seat);
    return {};
  });
  members.post("/member-mail/imap/discover", ({ given }) => discover(given));
  members.post("/member-mail/imap/connect", ({ seat, given }) => {
    connectServers(store, seat, given);
    return {};
  });
  members.get("/member-mail/threads", ({ seat, given }) => {
    requireMailbox(store, seat);
    // The refs come as one text, such as "room_1,room_2". A text without commas is a list of one.
    return matters(store, seat, asText(given.refs).split(",")).map(({ id, subject, letters: written, lastTs }) => ({
      threadId: id,
      subject,
      count: written.length,
      lastTs,
    }));
  });
  members.get("/member-mail/threads/:id/messages", ({ seat, id }) => {
    requireMailbox(store, seat);
    // Searched within the member's own threads, so an id from another account gives 404. Unlike
    // the terminal's route, this one returns the whole thread at once.
    const thread = correspondenceOf(store, seat).find((each) => each.id === id);
    if (!thread) throw new Refusal(404, "That correspondence is no longer there.");
    return thread.letters.map(({ id: letter, direction, from, created_at: ts, body, bodyHtml, attachments }) => ({
      id: letter,
      direction: direction.startsWith("you") ? "outbound" : "inbound",
      from: from.name || from.address,
      ts,
      body,
      bodyHtml,
      attachments,
    }));
  });
  members.post("/member-mail/send", ({ seat, member, given }) => {
    sendFromMailbox(store, { seat, member }, given);
    return {};
  });
};
