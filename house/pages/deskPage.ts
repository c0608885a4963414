import { findMember, findSeat, findSeatByCode, listSeats, seatRoles } from "../accounts";
import { endings, orderedEnding } from "../conversations/operations/operations";
import { isPrivateOfficeOpen } from "../corporate/corporateBooks";
import { html, type Markup } from "../markup";
import { readCurrentTerms, readTermsAnswers } from "../membership/agreements/agreementRecords";
import { type DemoMember, demoMembers } from "../membership/demoMembers";
import type { Moves } from "../moves";
import { readMails } from "../outbox";
import { type House, isAccessGateOff } from "../sessions";
import { housePage } from "./housePage";

const SHOWN_MAILS = 50;

const style = `
body { padding: 24px 20px 64px; }
.page { width: min(1180px, 100%); margin: 0 auto; display: grid; gap: 20px; }
.top { display: flex; flex-wrap: wrap; align-items: baseline; gap: 8px 24px; padding-bottom: 4px; }
h1 { margin: 0; font: 500 22px/1.2 var(--zq-head); letter-spacing: 0.08em; color: var(--zq-gold-hi); }
.top p, .quiet { margin: 0; color: var(--zq-mut); }
.columns { display: grid; gap: 20px; align-items: start; }
@media (min-width: 1000px) { .columns { grid-template-columns: 1.15fr 1fr; } }
.column { display: grid; gap: 20px; min-width: 0; }
h2 { margin: 0; font: 500 var(--zq-size-label) / 1.4 var(--zq-mono); letter-spacing: 0.22em; text-transform: uppercase; color: var(--zq-gold); }
h3 { margin: 0; font: 500 var(--zq-size-text) / 1.45 var(--zq-ui); color: var(--zq-bone); }
ul { margin: 0; padding: 0; list-style: none; }
li { display: grid; gap: 6px; padding: 14px 0; border-top: 1px solid var(--zq-line-soft); }
li:first-child { border-top: 0; padding-top: 0; } li:last-child { padding-bottom: 0; }
li p { margin: 0; color: var(--zq-mut); white-space: pre-line; }
.line { display: flex; flex-wrap: wrap; justify-content: space-between; gap: 2px 16px; }
time, .mono { font-family: var(--zq-mono); font-size: 11px; color: var(--zq-dim); }
.address { font-family: var(--zq-mono); font-size: 11px; color: var(--zq-gold); overflow-wrap: anywhere; text-underline-offset: 3px; text-decoration-color: var(--zq-gold-dim); }
.address:hover { color: var(--zq-gold-hi); }
.sent { font: 500 17px/1.4 var(--zq-mono); letter-spacing: 0.14em; color: var(--zq-bone); user-select: all; }
dl { margin: 0; display: grid; grid-template-columns: 112px 1fr; gap: 2px 16px; font-size: var(--zq-size-small); }
dt { color: var(--zq-dim); } dd { margin: 0; color: var(--zq-mut); overflow-wrap: anywhere; }
.secret { font-family: var(--zq-mono); color: var(--zq-bone); user-select: all; margin-right: 8px; }
.actions { display: flex; flex-wrap: wrap; gap: 8px; }
details[open] { flex-basis: 100%; } summary { width: fit-content; list-style: none; }
.present { display: grid; gap: 16px; }
.present:focus { outline: none; }
#outbox { max-height: 640px; margin-right: -12px; padding-right: 12px; overflow-y: auto; scrollbar-width: thin; scrollbar-color: var(--zq-gold-dim) transparent; }
form.fields { margin-top: 16px; padding-top: 16px; border-top: 1px solid var(--zq-line); display: grid; gap: 14px; grid-template-columns: repeat(auto-fit, minmax(170px, 1fr)); }
form.fields > :is(.actions, .check, .wide) { grid-column: 1 / -1; }
.field > span { font-size: var(--zq-size-small); color: var(--zq-mut); }
.control { min-height: 38px; }
table { width: 100%; border-collapse: collapse; font-size: var(--zq-size-small); }
th { text-align: left; font-weight: 400; color: var(--zq-dim); }
th, td { padding: 7px 12px 7px 0; border-bottom: 1px solid var(--zq-line-soft); vertical-align: top; }
td .quiet { display: block; }
tr:last-child td { border-bottom: 0; }
.scroll { overflow-x: auto; }
#notice { position: sticky; bottom: 16px; justify-self: center; margin: 0; padding: 10px 18px; background: var(--zq-panel2); border: 1px solid var(--zq-gold-dim); border-radius: 2px; }
#notice:empty { display: none; }
#notice.failed { color: var(--zq-red-text); border-color: var(--zq-red); }
`;

// Sections marked data-fresh are replaced after every action and whenever the page is looked at again; forms keep what
// was typed.
const script = `
const notice = document.querySelector("#notice");
const say = (text, failed = false) => {
  notice.className = failed ? "failed" : "";
  notice.textContent = text;
};
async function refresh() {
  const reply = await fetch("/");
  const page = new DOMParser().parseFromString(await reply.text(), "text/html");
  for (const section of document.querySelectorAll("[data-fresh]")) {
    const fresh = page.getElementById(section.id);
    if (!fresh || fresh.innerHTML === section.innerHTML || section.querySelector("details[open]")) continue;
    const held = section.contains(document.activeElement) ? document.activeElement.id : null;
    section.innerHTML = fresh.innerHTML;
    if (held !== null) (document.getElementById(held) || section).focus();
  }
}
document.addEventListener("submit", async (event) => {
  event.preventDefault();
  const form = event.target;
  if (form.dataset.busy) return;
  form.dataset.busy = "yes";
  const fields = Object.fromEntries(new FormData(form));
  for (const box of form.querySelectorAll("[type=checkbox]")) fields[box.name] = box.checked;
  if (form.dataset.body) Object.assign(fields, JSON.parse(form.dataset.body));
  try {
    const reply = await fetch(form.dataset.post, {
      method: "POST",
      headers: { "Content-Type": "application/json" },
      body: JSON.stringify(fields),
    });
    const { detail } = reply.ok ? {} : await reply.json();
    say(reply.ok ? form.dataset.done : detail, !reply.ok);
    if (reply.ok) {
      form.reset();
      form.closest("details")?.removeAttribute("open");
    }
    await refresh();
  } catch {
    say("The House does not answer. Is it still running?", true);
  }
  delete form.dataset.busy;
});
document.addEventListener("visibilitychange", () => {
  if (!document.hidden) refresh().catch(() => {});
});
`;

const time = (iso: string) => html`<time datetime="${iso}">${iso.slice(0, 16).replace("T", " ")} UTC</time>`;
const words = (value: string) => value.replaceAll("_", " ");

/** One button that sends one request; `done` is said once it has succeeded. */
const action = (label: string, post: string, done: string, { body = {}, look = "" } = {}) =>
  html`<form data-post="${post}" data-done="${done}" data-body="${JSON.stringify(body)}">
<button class="button small ${look}" id="${post}">${label}</button></form>`;

const field = (label: string, name: string, attributes: Markup = html``) =>
  html`<label class="field"><span>${label}</span><input class="control" name="${name}" autocomplete="off" ${attributes}></label>`;

/** A button that first opens the fields of what is written with its request. */
const writtenAction = (label: string, post: string, done: string, { asks = {} }: { asks?: Record<string, string> }) =>
  html`<details><summary class="button small" id="${post}">${label}</summary>
<form class="fields" data-post="${post}" data-done="${done}">${Object.entries(asks).map(([name, asked]) =>
    field(asked, name, name.endsWith("_at") ? html`type="datetime-local" required` : undefined),
  )}<div class="actions"><button class="button small">Send</button></div></form></details>`;

const check = (label: string, name: string) =>
  html`<label class="check"><input type="checkbox" name="${name}"><span>${label}</span></label>`;

/** What stands at present, and a form that changes it. */
const section = (id: string, title: string, present: Markup, form?: Markup) =>
  html`<section class="section" aria-labelledby="${id}-title">
<div class="header"><h2 id="${id}-title">${title}</h2></div>
<div class="padded body"><div class="present" id="${id}" tabindex="-1" data-fresh>${present}</div>${form}</div></section>`;

function outbox({ store }: House): Markup {
  const mails = readMails(store);
  if (mails.length === 0) return html`<p class="quiet">Nothing has been sent yet.</p>`;
  return html`<ul>${mails.slice(0, SHOWN_MAILS).map(
    (mail) => html`<li>
<div class="line"><h3>${mail.subject}</h3>${time(mail.sent_at)}</div>
<span class="mono">${mail.recipient}</span>
<p>${mail.text}</p>
${mail.code && html`<span class="sent">${mail.code}</span>`}
${mail.link && html`<a class="address" href="${mail.link}" target="_blank" rel="noopener">${mail.link}</a>`}</li>`,
  )}</ul>${mails.length > SHOWN_MAILS && html`<p class="quiet">Older messages are at /outbox.</p>`}`;
}

function movedRecords({ store }: House, { path, list }: Moves): Markup {
  const records = list(store);
  if (records.length === 0) return html`<p class="quiet">There are none.</p>`;
  return html`<ul>${records.map(({ record, entry: { title, line, facts = {} }, open }) => {
    const { id, account_id, status, created_at } = record;
    const seat = findSeat(store, account_id);
    const whose = seat && findMember(store, seat.member_id)?.name;
    const stated = Object.entries(facts).filter(([, text]) => text);
    return html`<li>
<div class="line"><h3>${title}</h3>${created_at && time(created_at)}</div>
<span class="mono">${[whose, words(line), words(status)].filter(Boolean).join(" · ")}</span>
${stated.length > 0 && html`<dl>${stated.map(([fact, text]) => html`<dt>${words(fact)}</dt><dd>${text}</dd>`)}</dl>`}
<div class="actions">${open.map(({ name, to, asks }) =>
      (asks ? writtenAction : action)(words(name), `/${path}/${id}/${name}`, `${title} is ${words(to)} now.`, { asks }),
    )}</div></li>`;
  })}</ul>`;
}

function demoMember({ store }: House, { name, email, about, password, authenticatorKey, seats }: DemoMember): Markup {
  const secrets = Object.entries({ Password: password, "Authenticator key": authenticatorKey }).filter(
    ([, text]) => text,
  );
  return html`<li>
<div class="line"><h3>${name}</h3><span class="quiet">${about}</span></div>
<span class="mono">${email}</span>
<dl>${seats.map(
    ({ role, organisation, accessCode }) =>
      html`<dt>${role}</dt><dd><span class="secret">${accessCode}</span> ${
        findSeatByCode(store, accessCode) ? organisation : "(replaced by a newer code)"
      }</dd>`,
  )}${secrets.map(([secret, text]) => html`<dt>${secret}</dt><dd><span class="secret">${text}</span></dd>`)}</dl></li>`;
}

const invitationForm = html`<form class="fields" data-post="/invitations" data-done="The invitation is in the outbox.">
<h3 class="wide">Invite someone</h3>
${field("Name", "name")}
${field("E-mail address", "email", html`type="email" required`)}
<label class="field"><span>Nature of business</span><select class="control select" name="nature">${Object.keys(
  seatRoles,
).map((nature) => html`<option value="${nature}">${words(nature)}</option>`)}</select></label>
${field("Organisation", "org")}
${field("Invited by", "invited_by")}
${field("of", "invited_by_org")}
${check("A member’s referral: it ends as a request to the Desk", "referral")}
<div class="actions"><button class="button small">Send the invitation</button></div></form>`;

const noticeForm = ({
  store,
}: House) => html`<form class="fields" data-post="/notices" data-done="The client reads it among the notices.">
<label class="field"><span>Client</span><select class="control select" name="client">${listSeats(store)
  .filter(({ role }) => role === "client")
  .map(({ ref, name }) => html`<option value="${ref}">${name} · ${ref}</option>`)}</select></label>
${field("What moved", "title", html`required`)}
<label class="field wide"><span>In plain terms</span><textarea class="control area" name="body" rows="2"></textarea></label>
${check("It asks them to act", "action")}
<div class="actions"><button class="button small">Write the notice</button></div></form>`;

function terms({ store }: House): Markup {
  const answers = readTermsAnswers(store);
  return html`<table><tr><th>Seat</th><th>Version</th><th>Accepted by</th></tr>${readCurrentTerms(store).map(
    ({ role, version, accepted }) =>
      html`<tr><td>${role}</td><td>${version}</td><td>${accepted} ${accepted === 1 ? "seat" : "seats"}</td></tr>`,
  )}</table>
${
  answers.length > 0 &&
  html`<ul>${answers.map(
    ({ name, ref, kind, text, terms_id, answered_at }) => html`<li>
<div class="line"><h3>${name} ${kind === "declined" ? "declined" : "asks for an amendment"}</h3>${time(answered_at)}</div>
<span class="mono">${ref} · ${terms_id}</span>${text && html`<p>${text}</p>`}</li>`,
  )}</ul>`
}`;
}

const publishForm = html`<form class="fields" data-post="/terms/publish" data-done="New terms are in force for every seat.">
<h3 class="wide">Publish the next version</h3>
<label class="field wide"><span>What changes</span><textarea class="control area" name="change" rows="2"></textarea></label>
<div class="actions"><button class="button small">Publish new terms</button></div></form>`;

function accessSwitches({ store }: House): Markup {
  const off = isAccessGateOff(store);
  const open = isPrivateOfficeOpen(store);
  return html`<p class="quiet">The access gate is ${off ? "off: anyone enters without a code" : "on"}. The Private Office is ${
    open ? "open to members" : "closed"
  }.</p>
<div class="actions">
${action(off ? "Switch the gate on" : "Switch the gate off", "/gate", `The access gate is ${off ? "on" : "off"}.`, { body: { on: off } })}
${action(open ? "Close the Private Office" : "Open the Private Office", "/private-office", `The Private Office is ${open ? "closed" : "open"}.`, { body: { on: !open } })}
${action("End all sessions", "/sessions/end-all", "Everyone is signed out.", { look: "danger" })}</div>`;
}

function orderedFailures({ nextFailures }: House): Markup {
  if (nextFailures.length === 0) return html`<p class="quiet">Every request is answered as usual.</p>`;
  return html`<ul>${nextFailures.map(
    ({ path, path_alone, method, status, detail, delay_ms, break_off, after_work, times }) => html`<li>
<h3 class="mono">${method} ${path}${path_alone ? "" : " …"}</h3>
<p>${[
      `next ${times === 1 ? "request" : `${times} requests`}`,
      after_work && "once the House has done it",
      delay_ms > 0 && `waits ${delay_ms} ms`,
      break_off ? "breaks off" : status > 0 && `answers ${status}`,
      !break_off && typeof detail === "string" && detail,
    ]
      .filter(Boolean)
      .join(" · ")}</p></li>`,
  )}</ul>${action("Withdraw all", "/refuse-next/withdraw", "Every request is answered as usual.")}`;
}

const failureForm = html`<form class="fields" data-post="/refuse-next" data-done="It meets the next request for that path.">
<h3 class="wide">Refuse or delay the next request</h3>
${field("Path", "path", html`required placeholder="/auth/me"`)}
${field("Status (none: only delay)", "status", html`type="number" min="400" max="599" value="503"`)}
${field("Delay in milliseconds", "delay_ms", html`type="number" min="0" value="0"`)}
${field("Requests", "times", html`type="number" min="1" value="1"`)}
<label class="field wide"><span>What the member reads</span><input class="control" name="detail"></label>
${check("Break off the connection without an answer", "break_off")}
${check("Only after the House has done what it was asked", "after_work")}
${check("Not for the paths below this one", "path_alone")}
<div class="actions"><button class="button small">Refuse next</button></div></form>`;

const endingForm = html`<form class="fields" data-post="/operations/next" data-done="The next operation will end so.">
<label class="field"><span>The next one that a member confirms</span><select class="control select" name="status">
<option value="">succeeds</option>${Object.keys(endings).map(
  (ending) => html`<option value="${ending}">${ending === "running" ? "keeps running" : `is ${ending}`}</option>`,
)}</select></label>
<div class="actions"><button class="button small">Order it</button></div></form>`;

const nextOperation = ({ store }: House) =>
  html`<p class="quiet">The next mandate that a member confirms ${
    orderedEnding(store) ? `will be ${orderedEnding(store)}` : "is recorded"
  }.</p>`;

export function deskPage(house: House): string {
  return housePage({
    title: "The Desk · local House",
    style,
    script,
    body: html`<main class="page">
<header class="top"><h1>The Desk</h1><p>Here you play the House for this machine. It is no part of the product.</p></header>
<div class="columns">
<div class="column">
${section("outbox", "Outbox", outbox(house))}
${house.moves.map((moves) => section(moves.path, moves.title, movedRecords(house, moves)))}
${section("notices", "Notices", html`<p class="quiet">Every decision about something of a client’s is told to them as well.</p>`, noticeForm(house))}
${section("invitations", "Invitations", html`<p class="quiet">What was sent is in the outbox.</p>`, invitationForm)}
${section("terms", "Platform terms", terms(house), publishForm)}
</div>
<div class="column">
${section("members", "Demo members", html`<ul>${demoMembers.map((member) => demoMember(house, member))}</ul>`)}
${section("access", "Access", accessSwitches(house))}
${section("next-operation", "Next operation", nextOperation(house), endingForm)}
${section("failures", "Refused requests", orderedFailures(house), failureForm)}
</div></div>
<p id="notice" role="status"></p>
</main>`,
  });
}
