/*
 * Puts orders in an officer's words to `answerOfficer` and `amend`, and reads the replies with the
 * parser from `src`. The first test builds the whole prompt for each order and expects the
 * blueprint back with that one change. The second feeds the brief from each reply into the next
 * order, so its steps depend on one another and can't change places.
 */
import { expect, test } from "vitest";
import { corporateAmendmentPrompt, corporatePricingPrompt } from "../../src/chat/corporatePrompts/officerPrompts";
import { parseCorporateResponse } from "../../src/corporate/reply/parseCorporateResponse";
import { amend, answerOfficer } from "./officerReplies";

/**
 * Fields that a test has no use for are empty. The phase is there so that "Remove the drawing
 * phase" can find Design, whose title doesn't hold the word.
 */
const milestone = (title: string, phase = "") => ({
  title,
  phase,
  timeline: "",
  deliverable: "",
  status: "pending",
  detail: "",
});
const FLEET = { title: "Fleet ERP", scope: "Vans", milestones: [milestone("Design", "Drawing"), milestone("Launch")] };

const WANTED = ["A shop for spare parts", "Routes for 40 vans"];

// Each row pairs an order with the part of the blueprint it should change. `toMatchObject`
// compares the length of arrays too, so a list with Launch alone also proves that Design is gone.
// The last row is no order at all, and its words join the requirements.
test.each([
  ["Change the timeline to nine months", { timeline: "nine months" }],
  [
    "Add a milestone: pilot in one depot",
    { milestones: [{ title: "Design" }, { title: "Launch" }, { title: "Pilot in one depot" }] },
  ],
  ["Make the timeline nine months.", { timeline: "nine months" }],
  ["Add training for drivers to the deliverables", { deliverables: ["Training for drivers"] }],
  ["Remove the milestone Design", { milestones: [{ title: "Launch" }] }],
  ["Remove the shop", { confirmed_requirements: ["Routes for 40 vans"] }],
  ["Remove the drawing phase", { milestones: [{ title: "Launch" }] }],
  ["Please drop the launch.", { milestones: [{ title: "Design" }] }],
  ["The drivers speak Urdu", { confirmed_requirements: [...WANTED, "The drivers speak Urdu"] }],
])("an officer gets the blueprint back whole, with the change they asked for: %s", (content, change) => {
  const messages = [{ role: "user", content }];
  const blueprint = { ...FLEET, deliverables: [], confirmed_requirements: WANTED };
  const { text } = answerOfficer({ system: corporateAmendmentPrompt("", blueprint, "Daniel"), messages });
  expect(parseCorporateResponse(text).brief).toMatchObject({ title: "Fleet ERP", scope: "Vans", ...change });
  // Under the pricing prompt the same words bring advice instead: the parser finds no brief in it
  // and shows the text unaltered.
  const advice = answerOfficer({ system: corporatePricingPrompt("", blueprint, [], "AED"), messages }).text;
  expect(parseCorporateResponse(advice)).toMatchObject({ visible: advice, brief: null });
});

test("what is taken out is named and gone from the page, and what isn't there changes nothing", () => {
  // "First pilot" holds the word "first" but isn't the first milestone. "Remove the first
  // milestone" must take neither it nor Design, and says that no entry matches.
  const milestones = [...FLEET.milestones, milestone("First pilot")];
  // Two of these three entries mention a shop. The first "Remove the shop" takes "A shop for spare
  // parts", though it stands second, and the next one takes the entry beside the vans.
  const confirmed_requirements = ["Vans, with a shop beside", ...WANTED];
  const before = { ...FLEET, milestones, budget: "AED 2 million", confirmed_requirements };
  let previousBrief = parseCorporateResponse(amend(before, "Change the timeline to March").text).brief;
  // Sends an order against the last brief and keeps the one that comes back, or the last if there
  // is none. The count and the budget it returns are therefore those after the order.
  const say = (userText: string) => {
    const { visible, brief } = parseCorporateResponse(amend({ ...previousBrief }, userText).text, {
      userText,
      previousBrief,
      allowBlueprintGeneration: true,
    });
    previousBrief = brief ?? previousBrief;
    return [visible, previousBrief?.confirmed_requirements.length, previousBrief?.budget];
  };
  expect(say("Remove the shop")).toEqual([
    expect.stringMatching(/^I have taken “A shop for spare parts” out/),
    2,
    "AED 2 million",
  ]);
  expect(say("Remove the first milestone")[0]).toContain("No entry has “first milestone” in it.");
  expect(say("Remove the hangar")).toEqual([expect.stringContaining("“hangar”"), 2, "AED 2 million"]);
  expect(say("Remove the shop")).toEqual([expect.stringContaining("“Vans, with a shop beside”"), 1, "AED 2 million"]);
  // Emptying a field takes a fuller order. The routes are the last requirement left, so the short
  // order only quotes the full one and the count stays at 1; the full one brings it to 0. The
  // budget below goes the same way.
  const last = "Update the confirmed requirements: remove the routes";
  expect(say("Remove the routes")).toEqual([expect.stringContaining(`“${last}”`), 1, "AED 2 million"]);
  expect(say(last)).toEqual([expect.stringContaining("“Routes for 40 vans”"), 0, "AED 2 million"]);
  const budget = "Update the budget: remove the budget";
  expect(say("Remove the budget.")).toEqual([expect.stringContaining(`“${budget}”`), 0, "AED 2 million"]);
  expect(say(budget)).toEqual([expect.stringContaining("taken the budget out"), 0, ""]);
});
