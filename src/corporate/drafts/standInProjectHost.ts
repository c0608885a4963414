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
  notDiscarded: (reason) => `Unable to discard draft. ${reason}`.trim(),
  confirmsDiscard: true,
  show: () => {},
  say: () => {},
  fail: () => {},
  ...more,
});
