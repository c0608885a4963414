/*
 * Lets the Desk send any notification to a client. The form posts its fields to /notifications,
 * where the client is looked up, readNotification turns the loose fields into what tell accepts,
 * and tell writes the record that rings the bell. Missing or unknown values fall back to plain
 * defaults; a missing title alone is refused here.
 */
import { asRecord, asText, firstText, type ReplyRecord } from "../../src/session/requests/replyFields";
import { requireClient } from "../clients/clientRecords";
import type { DeskPart } from "../domain";
import { html } from "../markup";
import { check, clientField, field, words } from "../pages/deskParts";
import { Refusal } from "../refusal";
import type { House } from "../sessions";
import { CATEGORIES, type Notification, tell } from "./notifications";

/**
 * The names of the fields are the keys that readNotification looks up, so the two have to change
 * together. The request also takes some that have no field here, such as deep_link and dedup_key.
 */
const form = ({
  store,
}: House) => html`<form class="fields" data-post="/notifications" data-done="It rings the client’s bell.">
${clientField(store)}
${field("What moved", "title", html`required`)}
<label class="field wide"><span>In plain terms</span><textarea class="control area" name="body" rows="2"></textarea></label>
<label class="field"><span>Category</span><select class="control select" name="category">${CATEGORIES.map(
  (category) => html`<option value="${category}">${words(category)}</option>`,
)}</select></label>
${field("Event, such as “viewing.moved”", "event_type")}
${field("Panel that it leads to, such as “deals”", "target_panel_id")}
${field("Record there", "entity_id")}
${field("Answers, such as “Confirm, Decline”", "answers")}
${check("It asks them to act", "action_required")}
${check("It is critical", "critical")}
<div class="actions"><button class="button small">Send the notification</button></div></form>`;

/** "Confirm, Decline" as the actions of a card. */
function cardOf(answers: string): Notification["action_card"] {
  // Empty parts fall away, so "Confirm,, Decline" gives two labels and an empty field none.
  const labels = answers.split(",").flatMap((label) => label.trim() || []);
  // The id is what the bell sends back as the answer: "Call me back" becomes "call_me_back".
  const actions = labels.map((label) => ({ id: label.toLowerCase().replaceAll(" ", "_"), label }));
  // No card at all rather than an empty one: the bell offers "acknowledge" for a required action
  // only where the card is missing.
  return actions.length > 0 ? { actions, data: {} } : undefined;
}

function readNotification(given: ReplyRecord): Parameters<typeof tell>[2] {
  // Trimmed before the check, so that a title of mere spaces is refused as well.
  const title = asText(given.title).trim();
  if (!title) throw new Refusal(400, "Say what moved.");
  // These are copied only when they hold text, so that an empty field leaves its key out of the
  // record.
  const texts = ["target_panel_id", "deep_link", "entity_id", "entity_type", "dedup_key"] as const;
  return {
    title,
    body: asText(given.body).trim(),
    event_type: firstText(given, "event_type") || "house.notice",
    category: CATEGORIES.find((category) => category === given.category) ?? "compliance_admin",
    severity: given.critical === true ? "critical" : "normal",
    action_required: given.action_required === true,
    action_card: cardOf(asText(given.answers)),
    metadata: asRecord(given.metadata),
    target_panel_filters: asRecord(given.target_panel_filters),
    ...Object.fromEntries(texts.flatMap((name) => (asText(given[name]) ? [[name, asText(given[name]).trim()]] : []))),
  };
}

/*
 * POST /notifications     {client: <ref>, title, body?, category?, event_type?, target_panel_id?, …}: any notification
 */
export const notificationDesk: DeskPart = {
  sections: [
    {
      id: "notifications",
      title: "Notifications",
      present: () => html`<p class="quiet">Every decision about something of a client’s rings their bell as well.</p>`,
      form,
    },
  ],
  requests: ({ anyone }, house) => {
    anyone.post("/notifications", ({ given }) => {
      const { account_id } = requireClient(house.store, asText(given.client));
      // The fields are read before tell is called, so a refused title writes nothing and rings no
      // bell.
      tell(house, account_id, readNotification(given));
      return {};
    });
  },
};
