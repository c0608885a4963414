import { listSeats } from "../accounts";
import { html, type Markup } from "../markup";
import type { Store } from "../store";

/* What sections of the Desk's page are made of. Its forms send their fields as JSON to the path in `data-post`. */

export const time = (iso: string) => html`<time datetime="${iso}">${iso.slice(0, 16).replace("T", " ")} UTC</time>`;
export const words = (value: string) => value.replaceAll("_", " ");

/** One button that sends one request; `done` is said once it has succeeded. */
export const action = (label: string, post: string, done: string, { body = {}, look = "" } = {}) =>
  html`<form data-post="${post}" data-done="${done}" data-body="${JSON.stringify(body)}">
<button class="button small ${look}" id="${post}">${label}</button></form>`;

export const field = (label: string, name: string, attributes: Markup = html``) =>
  html`<label class="field"><span>${label}</span><input class="control" name="${name}" autocomplete="off" ${attributes}></label>`;

/** A button that first opens the fields of what is written with its request. */
export const writtenAction = (
  label: string,
  post: string,
  done: string,
  { asks = {} }: { asks?: Record<string, string> },
) =>
  html`<details><summary class="button small" id="${post}">${label}</summary>
<form class="fields" data-post="${post}" data-done="${done}">${Object.entries(asks).map(([name, asked]) =>
    field(asked, name, name.endsWith("_at") ? html`type="datetime-local" required` : undefined),
  )}<div class="actions"><button class="button small">Send</button></div></form></details>`;

export const check = (label: string, name: string) =>
  html`<label class="check"><input type="checkbox" name="${name}"><span>${label}</span></label>`;

/** Which client it is for. */
export const clientField = (store: Store) =>
  html`<label class="field"><span>Client</span><select class="control select" name="client">${listSeats(store)
    .filter(({ role }) => role === "client")
    .map(({ ref, name }) => html`<option value="${ref}">${name} · ${ref}</option>`)}</select></label>`;
