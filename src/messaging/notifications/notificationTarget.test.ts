import { expect, test } from "vitest";
import type { ReplyRecord } from "../../session/requests/replyFields";
import { resolveNotificationTarget } from "./notificationTarget";

test.each<[string, ReplyRecord, [string, ReplyRecord] | null]>([
  [
    "the panel that it names, as it stands",
    { target_panel_id: " house_holds ", deep_link: "/deals/7", target_panel_filters: { conversation_id: "c" } },
    ["house_holds", { conversation_id: "c" }],
  ],
  [
    "its link's panel",
    { deep_link: "/Agent_Listings/AGL-7?x=1" },
    ["house_submissions", { queue_mode: "agent", entity_id: "AGL-7" }],
  ],
  ["all that its link names", { deep_link: "deals/a%2Fb/c" }, ["deals", { entity_id: "a/b/c" }]],
  ["an id that can't be decoded", { deep_link: "/deals/100%" }, ["deals", { entity_id: "100%" }]],
  ["its own record rather than the link's", { deep_link: "/deals/7", entity_id: "DR-1" }, ["deals", {}]],
  ["the desk of a submission", { entity_id: "hs-12" }, ["house_submissions", { submission_id: "hs-12" }]],
  [
    "the desk of a listing, in the queue that was chosen",
    { target_panel_filters: { listing_id: "AL-3", queue_mode: "all" } },
    ["house_submissions", { listing_id: "AL-3", queue_mode: "all" }],
  ],
  ["the longer prefix", { entity_id: "CAR-1" }, ["agentcorporate", {}]],
  ["nothing", { entity_id: "ZZ-1" }, null],
  ["nothing by a name that every object has", { entity_id: "ZZ-1", deep_link: "/" }, null],
])("a notification leads to %s", (_to, record, expected) => {
  const target = resolveNotificationTarget(record);
  expect(target && [target.panelId, target.filters]).toEqual(expected);
});
