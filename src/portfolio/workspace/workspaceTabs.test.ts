import { expect, test } from "vitest";
import { aimOf, type WorkspaceRequest } from "./workspaceTabs";

test.each<[WorkspaceRequest, object]>([
  [{}, {}],
  [{ initialTab: " Cashflows " }, { tab: "tenancy" }],
  [{ initialTab: "SELL" }, { tab: "house_deals" }],
  [{ initialTab: "portfolio" }, {}],
  [
    { initialTab: "lab", initialEntityId: "prp-1001" },
    { tab: "lab", holding: "prp-1001" },
  ],
  [
    { initialTab: "lab", initialEntityId: "Quay 9" },
    { tab: "lab", compared: "Quay 9" },
  ],
  [
    { initialTab: "hold_or_sell", initialEntityId: "PRP-1001" },
    { tab: "lab", compared: "PRP-1001" },
  ],
  [{ initialEntityId: "cprop-7" }, { holding: "cprop-7" }],
  [{ initialEntityId: "DR-1001" }, { tab: "house_deals" }],
  [{ initialEntityId: "DR-1001", initialTab: "overview" }, { tab: "overview" }],
  [{ focusAction: "deed_followup" }, { tab: "house_deals" }],
])("%j leads to %j", (request, aim) => {
  expect(aimOf(request)).toEqual(aim);
});
