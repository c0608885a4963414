const AMBER = ["declined", "closed", "cancelled"];

const toneWith =
  (...green: string[]) =>
  (status: string): string => {
    if (green.includes(status)) return "green";
    return AMBER.includes(status) ? "amber" : "dim";
  };

/** The colour of a status in the corporate books. */
export const corporateStatusTone = toneWith("accepted", "active", "done", "sent");

/** The same for an opportunity and the member's access to it, where nothing that is only sent counts as settled. */
export const opportunityStatusTone = toneWith("accepted", "active", "done");
