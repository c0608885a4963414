import { type Notification, tell } from "../notifications/notifications";
import type { House } from "../sessions";

/** Tells a member what became of something that they asked about a home. */
export const tellOfHome = (
  house: House,
  { account_id, ref }: { account_id: string; ref: string },
  news: Pick<Notification, "title" | "body" | "event_type" | "category"> & Partial<Notification>,
) =>
  tell(house, account_id, {
    ...news,
    ...(ref && {
      target_panel_id: "zqlistings",
      target_panel_filters: { ref },
      entity_type: "listing",
      entity_id: ref,
    }),
  });
