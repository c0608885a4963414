/*
 * Gives the Desk its membership part: the demo members with their credentials, the switch of the
 * access gate, and a form that sends invitations. The sections render markup from the present
 * state of the store, and their buttons and form post to the routes declared in `requests`. Those
 * routes change the state through the session and invitation functions and answer with the
 * outcome.
 */
import { asText, type ReplyRecord } from "../../src/session/requests/replyFields";
import { findSeatByCode, isNature, seatRoles } from "../accounts";
import type { DeskPart } from "../domain";
import { html, type Markup } from "../markup";
import { action, check, field, words } from "../pages/deskParts";
import { Refusal } from "../refusal";
import { endAllSessions, type House, isAccessGateOff, switchAccessGate } from "../sessions";
import { type DemoMember, demoMembers } from "./demoMembers";
import { type Invitation, sendInvitation } from "./membershipLinks";
import { readEmail } from "./membershipRoutes";

function demoMember({ store }: House, { name, email, about, password, authenticatorKey, seats }: DemoMember): Markup {
  // Members without a password or an authenticator key get no empty row for it.
  const secrets = Object.entries({ Password: password, "Authenticator key": authenticatorKey }).filter(
    ([, text]) => text,
  );
  // The code printed for a seat comes from the demo data and may be out of date. It is looked up
  // in the store at each rendering; where it no longer finds a seat, the note about a newer code
  // stands in place of the organisation.
  return html`<li>
<div class="line"><h3>${name}</h3><span class="quiet">${about}</span></div>
<span class="mono">${email}</span>
<dl>${seats.map(
    ({ role, organisation, accessCode }) =>
      html`<dt>${role}</dt><dd><span class="secret" translate="no">${accessCode}</span> ${
        findSeatByCode(store, accessCode) ? organisation : "(replaced by a newer code)"
      }</dd>`,
  )}${secrets.map(([secret, text]) => html`<dt>${secret}</dt><dd><span class="secret" translate="no">${text}</span></dd>`)}</dl></li>`;
}

/**
 * Built once, when the module loads, since it depends on no state. The options come from the keys
 * of `seatRoles`, so a nature added there shows up here too.
 */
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

/**
 * The button offers the opposite of the present state. With the gate off, `off` is true: the label
 * reads "Switch the gate on", the body is `{ on: true }`, and the message tells the state after
 * the switch.
 */
function accessSwitches({ store }: House): Markup {
  const off = isAccessGateOff(store);
  return html`<p class="quiet">The access gate is ${off ? "off: anyone enters without a code" : "on"}.</p>
<div class="actions">
${action(off ? "Switch the gate on" : "Switch the gate off", "/gate", `The access gate is ${off ? "on" : "off"}.`, { body: { on: off } })}
${action("End all sessions", "/sessions/end-all", "Everyone is signed out.", { look: "danger" })}</div>`;
}

/**
 * Turns the posted fields into an invitation or throws a refusal, before any link is made or mail
 * queued.
 */
function readInvitation(given: ReplyRecord): Invitation {
  const { nature } = given;
  // This check also narrows `nature` from an unknown value to the type that the invitation needs.
  if (!isNature(nature)) throw new Refusal(400, "Please choose the nature of their business.");
  const text = (field: string) => asText(given[field]).trim();
  return {
    name: text("name"),
    email: readEmail(given),
    nature,
    org: text("org"),
    referral: given.referral === true,
    invited_by: text("invited_by"),
    invited_by_org: text("invited_by_org"),
  };
}

/*
 * GET  /members                   {members: [{name, email, about, password?, authenticatorKey?, seats: [{accessCode, …}]}]}
 * POST /invitations               {email, nature, name?, org?, referral?, invited_by?, invited_by_org?}: {link}
 * POST /gate                      {on: boolean}: the access gate
 * POST /sessions/end-all          {ended}: how many sessions
 */
export const membershipDesk: DeskPart = {
  sections: [
    {
      id: "members",
      title: "Demo members",
      present: (house) => html`<ul>${demoMembers.map((member) => demoMember(house, member))}</ul>`,
    },
    { id: "access", title: "Access", present: accessSwitches },
    {
      id: "invitations",
      title: "Invitations",
      present: () => html`<p class="quiet">What was sent is in the outbox.</p>`,
      form: () => invitationForm,
    },
  ],
  requests: ({ anyone }, { store }) => {
    anyone.get("/members", () => ({ members: demoMembers }));

    anyone.post("/invitations", ({ given }) => ({ link: sendInvitation(store, readInvitation(given)) }));

    anyone.post("/gate", ({ given: { on } }) => {
      // A text such as "false" would count as true below and switch the gate on, so anything but a
      // boolean is refused.
      if (typeof on !== "boolean") throw new Refusal(400, 'Say whether the gate is "on": true or false.');
      switchAccessGate(store, on ? "on" : "off");
      // The answer is read back from the store instead of repeating what was asked.
      return { on: !isAccessGateOff(store) };
    });

    anyone.post("/sessions/end-all", () => ({ ended: endAllSessions(store) }));
  },
};
