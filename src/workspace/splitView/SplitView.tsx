/*
 * Holds the state of the workspace panel and joins three sources of change: the host's props,
 * events raised elsewhere in the app, and the member's own moves. Each render first lets the state
 * follow the host, then derives the context, filters and rows from it and hands them to the frame,
 * the body and the chat line. Changes go through `moves` or a state updater, so they build on the
 * latest state. While the panel is open, the host hears what it shows through `onContext`.
 */
import { useEffect, useMemo, useState } from "react";
import { filterListingsByPanelCriteria } from "../../chat/intents/listingMatches";
import type { ReplyRecord } from "../../session/requests/replyFields";
import { raise } from "../../shell/houseEvents";
import { useHouseEvent } from "../../shell/useHouseEvent";
import type { MapViewport } from "../map/mapViewport";
import { isListingsPanelKey } from "../panels/listingPanelKeys";
import { dispatchPanelFilter, hasMatches } from "../panels/panelFilterEvents";
import { type PanelChatBridge, PanelChatLine } from "./chatLine/PanelChatLine";
import { CustomPanel } from "./modes/CustomPanel";
import { NoMatchingListings } from "./modes/NoMatchingListings";
import { PanelBody } from "./modes/PanelBody";
import type { CustomPanelInputs, PanelCommand, PanelCustomViews, SendPanelLine } from "./panelCommand";
import { describePanel, type PanelContext } from "./panelContext";
import { SplitViewFrame } from "./SplitViewFrame";
import {
  applyFilterEvent,
  customFilters,
  firstState,
  followHost,
  goBack,
  goTo,
  type SplitViewState,
  stepBack,
  stepsTaken,
} from "./splitViewState";
import { shownRows } from "./table/tableRows";
import { useOpenedSource } from "./useOpenedSource";

/**
 * Adds the event to the shared list of types, so that `useHouseEvent` knows its detail here. It
 * may come without a detail, hence the optional reading below.
 */
declare module "../../shell/houseEvents" {
  interface HouseEvents {
    /** Closes the panel beside the chat. */
    "zq:panel-close": { reason?: string; panelId?: string } | undefined;
  }
}

export interface SplitViewProps {
  /** A closed panel keeps everything it shows. */
  open: boolean;
  onClose?: () => void;
  command?: PanelCommand | null;
  docked?: boolean;
  customViews?: PanelCustomViews;
  /** Listing filters that the host keeps. */
  panelFilters?: ReplyRecord;
  onContext?: (context: PanelContext | null) => void;
  onChatCommand?: SendPanelLine;
  /** The conversation that goes on in the panel while it covers the screen. */
  chatBridge?: PanelChatBridge;
}

/**
 * One object for all renders, so a host without views doesn't hand over a new one each time.
 */
const NO_VIEWS: PanelCustomViews = {};

/** How a mode of the panel moves it on. */
export interface PanelMoves {
  /** Shows something else, from which BACK leads here. */
  go: (changes: Partial<SplitViewState>) => void;
  /** Changes what is shown, without a step back to it. */
  set: (changes: Partial<SplitViewState> | ((state: SplitViewState) => Partial<SplitViewState>)) => void;
  back: () => void;
  /** Takes back the member's last step, such as the opening of a row. */
  stepBack: () => void;
}

/** The workspace panel beside a conversation. */
export function SplitView(props: SplitViewProps) {
  const { open, onClose, command = null, docked = false, customViews = NO_VIEWS, panelFilters, onChatCommand } = props;
  const { chatBridge } = props;
  const { onContext } = props;
  const [kept, setState] = useState(firstState);
  // Kept here because both the panel's body, which sets it, and the context told to the host need
  // it.
  const [viewport, setViewport] = useState<MapViewport | null>(null);
  // The chat line reports its folding, and the frame changes the body's style by it.
  const [isFootFolded, setFootFolded] = useState(false);
  const state = followHost(kept, { open, command, customViews, panelFilters });
  // Set during the render, so React starts again with the new state before it draws the children.
  // `followHost` has to return the very same object when there is nothing to take over, or this
  // would never settle.
  if (state !== kept) setState(state);

  // Made once. This holds only because each move hands React an updater or a plain value and reads
  // nothing from the render it was made in.
  const moves = useMemo<PanelMoves>(
    () => ({
      go: (changes) => setState((now) => goTo(now, changes)),
      set: (changes) => setState((now) => ({ ...now, ...(typeof changes === "function" ? changes(now) : changes) })),
      back: () => setState(goBack),
      stepBack: () => setState(stepBack),
    }),
    [],
  );
  // Leaves full screen before telling the host, so the panel doesn't come back covering everything
  // when it is opened again.
  const close = () => {
    moves.set({ fullScreen: false });
    onClose?.();
  };

  useHouseEvent("zq:panel-filter", (detail) => setState((now) => applyFilterEvent(now, detail)));
  // A home that is asked for by its reference is there, whatever the search has found.
  const isList = state.mode === "custom" && isListingsPanelKey(state.customKey?.key) && !state.customKey?.entity_id;
  // With the reason "zero_matches", an open table or a single home stays, while a list of listings
  // closes. Any other reason, or none, closes whatever is shown. This calls `onClose` directly, so
  // full screen is kept.
  useHouseEvent("zq:panel-close", (detail) => {
    // Listings that match nothing close only the panel that would show them.
    if (detail?.reason !== "zero_matches" || isList) onClose?.();
  });
  useHouseEvent("zq:active-property-context", (activeProperty) => moves.set({ activeProperty }));
  useHouseEvent("zq:go-chat-home", close);

  const source = useOpenedSource(state);
  const context = useMemo(() => describePanel(state, viewport), [state, viewport]);
  // The context of an opened source goes before that of the panel.
  const reported = open ? (source.context ?? context) : null;
  // Compared as text, since a context built anew with the same contents is another object and
  // would be told to the host again and again.
  const told = JSON.stringify(reported);
  // biome-ignore lint/correctness/useExhaustiveDependencies: told again only when it says something else
  useEffect(() => {
    // A panel that closes tells the host nothing; the host knows that from its own `open`.
    if (open) onContext?.(reported);
  }, [open, told, onContext]);

  const { mode, customKey, table, filters: inForce, filtersCleared } = state;
  // Depends on the few fields it reads and not on the whole state, so going full screen, for
  // example, leaves the filters and the `inputs` built from them as they were.
  const filters = useMemo(
    () => customFilters({ customKey, filters: inForce, filtersCleared }, panelFilters),
    [customKey, inForce, filtersCleared, panelFilters],
  );
  // Null in every mode but a custom one with a key. The title falls back to the key, and the same
  // filters go out under two names.
  const inputs = useMemo<CustomPanelInputs | null>(() => {
    if (mode !== "custom" || !customKey) return null;
    return {
      ...customKey,
      title: customKey.title ?? customKey.key,
      filters,
      panelFilters: filters,
      // The rows come in read-only, so a copy is passed on and the view's own list can't be
      // reordered.
      filterRows: (rows) => filterListingsByPanelCriteria([...rows], filters),
      onChatCommand,
    };
  }, [mode, customKey, filters, onChatCommand]);
  // The panel's own filters are spread last and win: a host's `{ area: "Marina" }` under the
  // panel's `{ area: "Palm" }` gives Palm. Null in other modes.
  const rows = useMemo(
    () => (mode === "table" && table ? shownRows(table, { ...panelFilters, ...inForce }) : null),
    [mode, table, panelFilters, inForce],
  );
  // Only a plain false counts as no match; any other answer leaves the list standing. When it is
  // true, the custom panel gets no inputs and the notice stands in its place, whose button clears
  // the filters by an event.
  const nothingFits = isList && !filtersCleared && hasMatches(filters) === false;

  return (
    <SplitViewFrame
      open={open}
      docked={docked}
      fullScreen={state.fullScreen}
      hasWayBack={state.past.length > 0}
      steps={stepsTaken(state)}
      onStepBack={moves.stepBack}
      rowOpen={mode === "table" && state.tableSel !== null}
      shown={state}
      asked={command?.seq}
      onFullScreen={(fullScreen) => moves.set({ fullScreen })}
      onBack={moves.back}
      onSources={() => moves.go({ mode: "pick" })}
      onHome={() => raise("zq:go-chat-home", { fromSplitView: true })}
      onClose={close}
      foot={
        open && chatBridge && onChatCommand ? (
          <PanelChatLine
            state={state}
            moves={moves}
            rows={rows?.rows}
            fullScreen={state.fullScreen}
            bridge={chatBridge}
            onFold={setFootFolded}
            onSend={onChatCommand}
          />
        ) : null
      }
      isFootFolded={isFootFolded}
    >
      <CustomPanel open={open} inputs={nothingFits ? null : inputs} past={state.past} views={customViews} />
      {nothingFits ? (
        <NoMatchingListings onClear={() => dispatchPanelFilter({ clear: true, replace: true, filters: {} })} />
      ) : null}
      <PanelBody state={state} moves={moves} source={source} rows={rows} viewport={viewport} onViewport={setViewport} />
    </SplitViewFrame>
  );
}
