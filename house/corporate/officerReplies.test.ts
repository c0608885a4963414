import { expect, test } from "vitest";
import { corporateAmendmentPrompt, corporatePricingPrompt } from "../../src/chat/corporatePrompts/officerPrompts";
import { parseCorporateResponse } from "../../src/corporate/reply/parseCorporateResponse";
import { answerOfficer } from "./officerReplies";

const milestone = (title: string) => ({
  title,
  phase: "",
  timeline: "",
  deliverable: "",
  status: "pending",
  detail: "",
});
const FLEET = { title: "Fleet ERP", scope: "Vans", milestones: [milestone("Design"), milestone("Launch")] };

test.each([
  ["Change the timeline to nine months", { timeline: "nine months" }],
  [
    "Add a milestone: pilot in one depot",
    { milestones: [{ title: "Design" }, { title: "Launch" }, { title: "Pilot in one depot" }] },
  ],
  ["Make the timeline nine months.", { timeline: "nine months" }],
  ["Add training for drivers to the deliverables", { deliverables: ["Training for drivers"] }],
  ["Remove the milestone Design", { milestones: [{ title: "Launch" }] }],
  ["The drivers speak Urdu", { confirmed_requirements: ["The drivers speak Urdu"] }],
])("an officer gets the blueprint back whole, with the change they asked for: %s", (content, change) => {
  const messages = [{ role: "user", content }];
  const blueprint = { ...FLEET, deliverables: [], confirmed_requirements: [] };
  const { text } = answerOfficer({ system: corporateAmendmentPrompt("", blueprint, "Daniel"), messages });
  expect(parseCorporateResponse(text).brief).toMatchObject({ title: "Fleet ERP", scope: "Vans", ...change });
  const advice = answerOfficer({ system: corporatePricingPrompt("", blueprint, [], "AED"), messages }).text;
  expect(parseCorporateResponse(advice)).toMatchObject({ visible: advice, brief: null });
});
