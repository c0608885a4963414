/*
 * Chooses what fills the panel from the mode in its state, with the rows of a table going before
 * the mode. The sources stay mounted and are only hidden in other modes, so their typed text and
 * results survive. The other views are mounted when chosen and dropped when left, so what must
 * outlast them is held here or further up.
 */
import { Activity } from "react";
import { useRecordPanes } from "../../../ui/lists/useOpenedRecord";
import { DocumentViewer } from "../../../vault/documents/DocumentViewer";
import type { MapViewport } from "../../map/mapViewport";
import type { PanelMoves } from "../SplitView";
import type { SplitViewState } from "../splitViewState";
import { TableMode } from "../table/TableMode";
import type { ShownRows } from "../table/tableRows";
import { useRowSaves } from "../table/useRowSaves";
import type { OpenedSource } from "../useOpenedSource";
import { MailMode } from "./MailMode";
import { MapMode } from "./MapMode";
import styles from "./PanelBody.module.css";
import { SourcesMode } from "./SourcesMode";
import { WebPageMode } from "./WebPageMode";

export interface PanelModeProps {
  state: SplitViewState;
  moves: PanelMoves;
}

interface PanelBodyProps extends PanelModeProps {
  source: OpenedSource;
  /** The rows of the table on screen. */
  rows: ShownRows | null;
  /**
   * Held above the map, which is unmounted whenever another mode is chosen.
   */
  viewport: MapViewport | null;
  onViewport: (viewport: MapViewport) => void;
}

/** What the panel shows besides the host's own views. The sources step aside as they stand: most ways lead back there. */
export function PanelBody(props: PanelBodyProps) {
  const { state, moves, rows } = props;
  // Called here and not in the table, so that it stays in place while tables come and go.
  const saves = useRowSaves(moves);
  const { list } = useRecordPanes(state.mode === "pick" ? null : state.mode);
  return (
    <>
      <Activity mode={state.mode === "pick" ? "visible" : "hidden"}>
        <SourcesMode state={state} moves={moves} pane={list} />
      </Activity>
      {rows ? <TableMode state={state} moves={moves} shown={rows} saves={saves} /> : <ChosenMode {...props} />}
    </>
  );
}

/**
 * Reached only when there are no rows to show. Each view gets just the part of the props it uses.
 */
function ChosenMode({ state, moves, source, viewport, onViewport }: PanelBodyProps) {
  const mode = { state, moves };
  switch (state.mode) {
    case "doc":
      return state.docId ? (
        <DocumentViewer inline nodeId={state.docId} context={{ label: "Split view" }} onClose={moves.back} />
      ) : null;
    case "map":
      return <MapMode {...mode} viewport={viewport} onViewport={onViewport} />;
    case "mail":
      // A command for another search begins anew; the way back to a conversation doesn't.
      return <MailMode key={`${state.appliedSeq} ${state.mailQuery}`} {...mode} />;
    case "url":
      return <WebPageMode url={state.url} page={source.page} />;
    case "unavailable":
      return (
        <p role="alert" className={styles.refusal}>
          {state.refusal}
        </p>
      );
    // The sources are drawn by PanelBody itself, so "pick" adds nothing here; neither does a mode
    // without a case above.
    default:
      return null;
  }
}
