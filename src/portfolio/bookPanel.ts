import { raise } from "../shell/houseEvents";
import type { WorkspaceTab } from "./workspace/workspaceTabs";

/** The client's book, under the name that the conversation and the header have for it. */
export const RE_INTELLIGENCE = { id: "re_intelligence", title: "Real Estate Intelligence & Management" };

/** Shows the book beside the conversation, on the tab that is meant. */
export const openBookPanel = (subTab?: WorkspaceTab) =>
  raise("zq:open-panel", { ...RE_INTELLIGENCE, ...(subTab && { subTab }) });
