/*
 * Builds a project host with fixed wording and callbacks that do nothing, over which a test lays
 * what it needs; it has no `conversation`, so a desk on it stores the blueprint alone.
 */
import { liveValue } from "../../shell/liveValue";
import type { WorkspaceTab } from "../workspace/WorkspaceTabs";
import type { ProjectHost } from "./projectDesk";

/** Stands in for the view around a project in tests. */
export const standInProjectHost = (more: Partial<ProjectHost> = {}): ProjectHost => ({
  sourceId: "client-concierge",
  dismissedIn: "zq.dismissed.homeCorpDraft",
  form: {
    body: ({ blueprint, messages }) => ({ blueprint, messages }),
    notCreated: (status) => `Draft create failed (${status})`,
    notSaved: (status) => `Blueprint save failed (${status})`,
  },
  trackedUnder: "Corporate",
  notSubmitted: "The House could not record this submission.",
  // The trim is for an empty reason, which would leave a blank at the end.
  notDiscarded: (reason) => `Unable to discard draft. ${reason}`.trim(),
  confirmsDiscard: true,
  tab: liveValue<WorkspaceTab>("build"),
  show: () => {},
  say: () => {},
  fail: () => {},
  ...more,
});
