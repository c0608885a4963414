import type { ReactNode } from "react";
import { lazyView } from "../ui/lazyView";
import { setPageViews } from "../workspace/panels/pageViews";
import { ClientConcierge } from "./concierge/ClientConcierge";
import { PANELS } from "./panels/panelList";
import { ViewPage } from "./ViewPage";

const TerminalAccount = lazyView(async () => (await import("./client/TerminalAccount")).TerminalAccount);
const TerminalNotices = lazyView(async () => (await import("./client/TerminalNotices")).TerminalNotices);

/** The terminal's views, by key. All but the conversation load when they are first shown. */
export const CLIENT_VIEWS: Readonly<Record<string, () => ReactNode>> = {
  concierge: () => <ClientConcierge />,
  account: () => (
    <ViewPage key="account">
      {({ tab, record, seq }) => <TerminalAccount focusSection={tab} highlightDocId={record} openSeq={seq} />}
    </ViewPage>
  ),
  notices: () => <ViewPage key="notices">{() => <TerminalNotices />}</ViewPage>,
};

setPageViews(Object.keys(PANELS), Object.keys(CLIENT_VIEWS));
