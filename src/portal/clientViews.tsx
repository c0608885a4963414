import type { ReactNode } from "react";
import { setPageViews } from "../workspace/panels/pageViews";
import { ClientConcierge } from "./concierge/ClientConcierge";
import { PANEL_KEYS, PLACES } from "./places";
import { ViewPage } from "./ViewPage";

/** The terminal's views, by key: the conversation, and every place that can stand in its place. */
export const CLIENT_VIEWS: Readonly<Record<string, () => ReactNode>> = {
  concierge: () => <ClientConcierge />,
  ...Object.fromEntries(
    PLACES.flatMap((place) => (place.view ? [[place.view, () => <ViewPage key={place.view} place={place} />]] : [])),
  ),
};

setPageViews(PANEL_KEYS, Object.keys(CLIENT_VIEWS));
