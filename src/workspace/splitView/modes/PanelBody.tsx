import type { ReplyRecord } from "../../../session/replyFields";
import { DocumentViewer } from "../../../vault/documents/DocumentViewer";
import type { MapViewport } from "../../map/mapViewport";
import type { PanelMoves } from "../SplitView";
import type { SplitViewState } from "../splitViewState";
import { TableMode } from "../table/TableMode";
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
  panelFilters?: ReplyRecord;
  viewport: MapViewport | null;
  onViewport: (viewport: MapViewport) => void;
}

/** What the panel shows besides the host's own views. */
export function PanelBody({ state, moves, source, panelFilters, viewport, onViewport }: PanelBodyProps) {
  const mode = { state, moves };
  switch (state.mode) {
    case "pick":
      return <SourcesMode {...mode} />;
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
    case "table":
      return <TableMode {...mode} panelFilters={panelFilters} />;
    case "unavailable":
      return (
        <p role="alert" className={styles.refusal}>
          {state.refusal}
        </p>
      );
    default:
      return null;
  }
}
