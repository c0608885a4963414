import type { ReplyRecord } from "../../../session/replyFields";
import type { PanelViewport } from "../panelContext";
import type { PanelMoves } from "../SplitView";
import type { SplitViewState } from "../splitViewState";
import { TableMode } from "../table/TableMode";
import type { OpenedSource } from "../useOpenedSource";
import styles from "./PanelBody.module.css";

export interface PanelModeProps {
  state: SplitViewState;
  moves: PanelMoves;
}

interface PanelBodyProps extends PanelModeProps {
  source: OpenedSource;
  panelFilters?: ReplyRecord;
  onViewport: (viewport: PanelViewport) => void;
}

/** What the panel shows besides the host's own views. */
export function PanelBody({ state, moves, panelFilters }: PanelBodyProps) {
  if (state.mode === "unavailable") {
    return (
      <p role="alert" className={styles.refusal}>
        {state.refusal}
      </p>
    );
  }
  if (state.mode === "table") return <TableMode state={state} moves={moves} panelFilters={panelFilters} />;
  return null;
}
