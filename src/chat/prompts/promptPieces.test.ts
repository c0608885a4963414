import { describe, expect, it } from "vitest";
import { dateContext } from "./houseClock";
import {
  CORPORATE_SERVICES_RULES,
  ROLE_CALIBRATION_RULES,
  roleCalibrationPrompt,
  UNMET_DEMAND_RULES,
} from "./roleCalibration";
import { viewRules } from "./workingDataRules";

describe("the House clock", () => {
  it.each([
    ["2026-12-20T08:00:00Z", "Sunday 20 December 2026", "December 2026"],
    ["2026-12-31T19:59:59Z", "Thursday 31 December 2026", "December 2026"],
    ["2026-12-31T22:30:00Z", "Friday 1 January 2027", "January 2027"],
    ["2027-01-31T20:00:00Z", "Monday 1 February 2027", "February 2027"],
  ])("at %s it is %s in the House", (moment, day, month) => {
    const today = `\n\nHOUSE CLOCK: today is ${day} (Asia/Dubai). ${month} is the current month;`;
    expect(dateContext(new Date(moment)).slice(0, today.length)).toBe(today);
  });
});

describe("the rules on working data", () => {
  it("lists the datasets in their order", () => {
    expect(viewRules({ mandates: "my open mandates — brief, class", clients: "my book" })).toContain(
      '- Available datasets:\n  · "mandates" — my open mandates — brief, class\n  · "clients" — my book\n- ',
    );
  });

  it.each([[{}], [null], [undefined]])("are left out for %o", (datasets) => {
    expect(viewRules(datasets)).toBe("");
  });
});

describe("role calibration", () => {
  const { client, agent, admin, real_estate_desk, corporate_services_desk } = ROLE_CALIBRATION_RULES;

  it.each([
    [undefined, undefined, client],
    ["", "corporate", client],
    [" Agent ", "corporate", agent],
    ["partner", "real_estate", client],
    ["constructor", "real_estate", client],
    ["MLRO ", "Corporate", corporate_services_desk],
    ["staff", "real_estate", real_estate_desk],
    ["desk", "something else", real_estate_desk],
    ["real_estate_desk", "corporate", corporate_services_desk],
    ["corporate_services_desk", "real_estate", corporate_services_desk],
    ["admin", "corporate", `${admin}\nActive Desk Mode: CORPORATE (${corporate_services_desk})`],
    ["zorv_qent_admin", null, `${admin}\nActive Desk Mode: REAL ESTATE (${real_estate_desk})`],
  ])("suits role %o in mode %o", (role, mode, text) => {
    expect(roleCalibrationPrompt(role, mode)).toBe(
      `\n\nRole Calibration:\n- ${text}\n${CORPORATE_SERVICES_RULES}\n${UNMET_DEMAND_RULES}`,
    );
  });
});
