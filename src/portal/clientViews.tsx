import type { ReactNode } from "react";
import { setPageViews } from "../workspace/panels/pageViews";
import { ClientConcierge } from "./concierge/ClientConcierge";
import { PANELS } from "./panels/panelList";

/** The terminal's views, by key. All but the conversation load when they are first shown. */
export const CLIENT_VIEWS: Readonly<Record<string, () => ReactNode>> = {
  concierge: () => <ClientConcierge />,
};

setPageViews(Object.keys(PANELS), Object.keys(CLIENT_VIEWS));
