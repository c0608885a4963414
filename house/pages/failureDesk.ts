import type { DeskPart } from "../domain";
import { html, type Markup } from "../markup";
import { nextFailures, readOrderedFailure } from "../orderedFailures";
import type { House } from "../sessions";
import { action, check, field } from "./deskParts";

function orderedFailures(house: House): Markup {
  const failures = nextFailures(house);
  if (failures.length === 0) return html`<p class="quiet">Every request is answered as usual.</p>`;
  return html`<ul>${failures.map(
    ({ path, path_alone, method, status, detail, delay_ms, break_off, cut_line, after_work, times }) => html`<li>
<h3 class="mono">${method} ${path}${path_alone ? "" : " …"}</h3>
<p>${[
      `next ${times === 1 ? "request" : `${times} requests`}`,
      after_work && "once the House has done it",
      delay_ms > 0 && `waits ${delay_ms} ms`,
      cut_line ? "cuts the line" : break_off ? "breaks off" : status > 0 && `answers ${status}`,
      !cut_line && !break_off && typeof detail === "string" && detail,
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
${check("Cut the line: browsers send the request again by themselves", "cut_line")}
${check("Only after the House has done what it was asked", "after_work")}
${check("Not for the paths below this one", "path_alone")}
<div class="actions"><button class="button small">Refuse next</button></div></form>`;

/*
 * POST /refuse-next               {path, path_alone?, method?, status?, detail?, delay_ms?, break_off?, cut_line?,
 *                                 after_work?, times?}: what meets the next request(s) for a path below "/api" or under
 *                                 it; without a status it is only delayed. See orderedFailures.ts
 * POST /refuse-next/withdraw      forgets what is still ordered
 */
export const failureDesk: DeskPart = {
  sections: [{ id: "failures", title: "Refused requests", present: orderedFailures, form: () => failureForm }],
  requests: ({ anyone }, house) => {
    anyone.post("/refuse-next", ({ given }) => {
      nextFailures(house).push(readOrderedFailure(given));
      return {};
    });

    anyone.post("/refuse-next/withdraw", () => {
      nextFailures(house).length = 0;
      return {};
    });
  },
};
