import { Component, type ReactNode } from "react";
import { tabStorage } from "../../shell/browserStorage";
import { CHUNK_RELOADED_KEY, isMissingPart } from "../../shell/startup/chunkReloadGuard";
import { reloadPage } from "../../shell/startup/reloadPage";
import { DiamondGlyph } from "../primitives/DiamondGlyph";
import { ErrorStrip } from "../primitives/ErrorStrip";
import { PortalButton } from "../primitives/PortalButton";
import { SpacedLabel } from "../primitives/SpacedLabel";
import { PORTAL_THEME } from "../styles/palette";
import styles from "./ModuleErrorBoundary.module.css";

interface ModuleErrorBoundaryProps {
  children: ReactNode;
  /** The children are a part of a view, and so is what takes their place. */
  part?: boolean;
  /** Puts what takes a part's place where the member sees it. */
  frame?: (strip: ReactNode) => ReactNode;
}

/** Shows a way on in place of a view that broke. */
export class ModuleErrorBoundary extends Component<ModuleErrorBoundaryProps, { failure: unknown }> {
  override state = { failure: null as unknown };

  static getDerivedStateFromError(failure: unknown) {
    return { failure: failure ?? new Error() };
  }

  private readonly retry = () => this.setState({ failure: null });

  private readonly reload = () => {
    // The guard may answer this failure with a reload again.
    tabStorage.remove(CHUNK_RELOADED_KEY);
    // What stands here stays until the page goes: a dialog that closes moves in the history, which ends a reload.
    reloadPage();
  };

  override render() {
    const { failure } = this.state;
    if (failure === null) return this.props.children;
    const message = failure instanceof Error ? failure.message : String(failure);
    if (this.props.part) {
      const [onRetry, retryLabel] = isMissingPart(failure) ? [this.reload, "Reload"] : [this.retry, "Retry"];
      const strip = (
        <ErrorStrip onRetry={onRetry} retryLabel={retryLabel}>
          This part could not be shown.
        </ErrorStrip>
      );
      return this.props.frame?.(strip) ?? strip;
    }
    return (
      <main className={`client-viewport-shell ${styles.broken}`}>
        <div className={styles.panel} role="alert">
          <DiamondGlyph size={9} color={PORTAL_THEME.red} />
          <SpacedLabel reading color={PORTAL_THEME.bone}>
            SOMETHING BROKE IN THIS MODULE
          </SpacedLabel>
          <p className={styles.message}>{message.slice(0, 120)}</p>
          {isMissingPart(failure) ? (
            <PortalButton primary onClick={this.reload}>
              UPDATE & RELOAD TERMINAL
            </PortalButton>
          ) : (
            <PortalButton primary onClick={this.retry}>
              RETRY
            </PortalButton>
          )}
        </div>
      </main>
    );
  }
}
