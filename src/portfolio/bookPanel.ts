import { raise } from "../shell/houseEvents";

/** The client's book, under the name that the conversation and the header have for it. */
export const RE_INTELLIGENCE = { id: "re_intelligence", title: "Real Estate Intelligence & Management" };

/** Shows the book beside the conversation, on the tab that is meant; the lab also begins with a home. */
export const openBookPanel = (subTab?: string, home?: string) =>
  raise("zq:open-panel", {
    ...RE_INTELLIGENCE,
    ...(subTab && { subTab }),
    ...(home && { entity_id: home }),
  });
