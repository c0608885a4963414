/*
 * Gives the Desk its section on platform terms: a table of the current versions, the members'
 * answers below it, and a form that publishes the next versions. The form posts to the route
 * registered here, and both that route and the section work on the same store, so a section
 * presented after publishing reads the new state.
 */
import { asText } from "../../../src/session/requests/replyFields";
import type { DeskPart } from "../../domain";
import { html, type Markup } from "../../markup";
import { time } from "../../pages/deskParts";
import type { House } from "../../sessions";
import { publishNextVersions, readCurrentTerms, readTermsAnswers } from "./agreementRecords";

function terms({ store }: House): Markup {
  // Read afresh on each call, so nothing is cached between two views.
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

/**
 * Built once when the module loads, which works because nothing in it depends on the house or the
 * member.
 */
const publishForm = html`<form class="fields" data-post="/terms/publish" data-done="New terms are in force for every seat.">
<h3 class="wide">Publish the next version</h3>
<label class="field wide"><span>What changes</span><textarea class="control area" name="change" rows="2"></textarea></label>
<div class="actions"><button class="button small">Publish new terms</button></div></form>`;

/*
 * GET  /terms/answers             {answers: [{kind: "declined" | "amendment", text, name, ref, terms_id, answered_at}]}
 * POST /terms/publish             {change?}: the next version of every agreement; each seat must accept it
 */
export const termsDesk: DeskPart = {
  sections: [{ id: "terms", title: "Platform terms", present: terms, form: () => publishForm }],
  requests: ({ anyone }, { store }) => {
    anyone.get("/terms/answers", () => ({ answers: readTermsAnswers(store) }));

    anyone.post("/terms/publish", ({ given }) => {
      // Trimming turns a change made only of spaces into an empty string before it is stored.
      publishNextVersions(store, asText(given.change).trim());
      return {};
    });
  },
};
