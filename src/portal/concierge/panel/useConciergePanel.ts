import { useCallback, useLayoutEffect, useRef, useState } from "react";
import { useHouseEvent } from "../../../shell/useHouseEvent";
import { setListingsChatFilter } from "../../../workspace/panels/listingsChatFilter";
import { dispatchPanelFilter } from "../../../workspace/panels/panelFilterEvents";
import type { OpenPanelRequest } from "../../../workspace/panels/panelRequest";
import { resolveWorkspacePanel } from "../../../workspace/panels/panelResolver";
import type { PanelCommand, PanelWish } from "../../../workspace/splitView/panelCommand";
import type { PanelContext } from "../../../workspace/splitView/panelContext";

/** The panel of the client's seat that a request means. */
function wishOf(request: OpenPanelRequest): PanelWish {
  const panel = resolveWorkspacePanel({ role: "client", detail: request });
  if (!panel) return { type: "custom", key: "notices", title: request.title || "House Notices" };
  if (panel.type === "doc-search") return panel;
  return { ...panel, entityQuery: panel.query ?? request.query };
}

/** The panel beside the conversation: what it was asked for, whether it is open, and what it tells the model. */
export function useConciergePanel(onOpen: () => void) {
  const [command, setCommand] = useState<PanelCommand | null>(null);
  const [open, setOpen] = useState(false);
  const openNow = useRef(open);
  useLayoutEffect(() => {
    openNow.current = open;
  }, [open]);
  const [context, setContext] = useState<PanelContext | null>(null);

  const show = useCallback(
    (wish: PanelWish) => {
      setCommand((last) => ({ ...wish, seq: Math.max(Date.now(), (last?.seq ?? 0) + 1) }) as PanelCommand);
      setOpen(true);
      onOpen();
    },
    [onOpen],
  );
  useHouseEvent("zq:open-panel", (request) => {
    const wish = wishOf(request);
    const isBare = wish.type === "custom" && wish.key === "zqlistings" && !wish.filters && !wish.query;
    if (isBare) {
      // Asked for as a whole, the listings forget what the conversation had narrowed them to.
      setListingsChatFilter(null);
      dispatchPanelFilter({ clear: true, replace: true, filters: {} });
    }
    show(isBare ? { ...wish, clear: true, replace: true, filters: {}, panelFilters: {} } : wish);
  });

  return {
    command,
    open,
    /** The same for whoever asks later. */
    isOpen: useCallback(() => openNow.current, []),
    show,
    /** Opens or closes it as it stands. */
    toggle: () => {
      setOpen(!open);
      if (!open) onOpen();
    },
    close: useCallback(() => setOpen(false), []),
    context: open ? context : null,
    setContext,
  };
}
