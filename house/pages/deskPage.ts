import { findMember, findSeat } from "../accounts";
import { html, type Markup } from "../markup";
import type { Moves } from "../moves";
import { readMails } from "../outbox";
import type { House } from "../sessions";
import { action, time, words, writtenAction } from "./deskParts";
import { failureDesk } from "./failureDesk";
import { housePage } from "./housePage";
import { timeDesk } from "./timeDesk";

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
${mail.code && html`<span class="sent" translate="no">${mail.code}</span>`}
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
      (asks ? writtenAction : action)(
        words(name),
        `/${path}/${id}/${name}`,
        to ? `${title} is ${words(to)} now.` : `${title}: done.`,
        { asks },
      ),
    )}</div></li>`;
  })}</ul>`;
}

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
${house.domains
  .flatMap(({ moves = [] }) => moves)
  .map((moves) => section(moves.path, moves.title, movedRecords(house, moves)))}
</div>
<div class="column">
${[...house.domains.flatMap(({ desk = [] }) => desk), timeDesk, failureDesk]
  .flatMap(({ sections = [] }) => sections)
  .map(({ id, title, present, form }) => section(id, title, present(house), form?.(house)))}
</div></div>
<p id="notice" role="status"></p>
</main>`,
  });
}
