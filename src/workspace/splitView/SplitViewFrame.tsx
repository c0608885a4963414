import {
  type CSSProperties,
  type KeyboardEvent,
  type PointerEvent,
  type ReactNode,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { useCoversPage } from "../../ui/dialogs/useCoversPage";
import { recentPress } from "../../ui/focus/recentPress";
import { useFocusBack } from "../../ui/focus/useFocusBack";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { usePageSteps } from "../../ui/panels/usePageSteps";
import { SignButton, WordButton } from "../../ui/primitives/WordButton";
import { classNames } from "../../ui/styles/classNames";
import { useSmallWindow } from "../../ui/window/useSmallWindow";
import styles from "./SplitViewFrame.module.css";

/** In per cent of the window. */
const FIRST_WIDTH = 55;
const within = (low: number, width: number, high: number) => Math.min(high, Math.max(low, width));

interface SplitViewFrameProps {
  open: boolean;
  /** Beside the host's conversation; otherwise it floats over the page. */
  docked: boolean;
  fullScreen: boolean;
  hasWayBack: boolean;
  /** How many steps the member has taken in the panel, which the browser's way back takes back. */
  steps: number;
  onStepBack: () => void;
  /** A row of a table is open, below its own way back. */
  rowOpen: boolean;
  /** What stands in the panel. When it changes, the pressed button may be gone, and the focus stays in the panel. */
  shown: unknown;
  /** Another number whenever the host asks for something. */
  asked: number | undefined;
  onFullScreen: (full: boolean) => void;
  onBack: () => void;
  onSources: () => void;
  onHome: () => void;
  onClose: () => void;
  children: ReactNode;
  /** The chat line, which stands at the foot while the panel covers the conversation. */
  foot?: ReactNode;
  isFootFolded: boolean;
}

/** Words that the panel covers while they are written stand in its own line, too, and the caret goes there with them. */
function goOnWritingIn(panel: HTMLElement): void {
  const covered = document.activeElement;
  if (!(covered instanceof HTMLTextAreaElement) || !covered.value) return;
  const line = [...panel.querySelectorAll("textarea")].find(({ value }) => value === covered.value);
  line?.focus({ preventScroll: true });
  line?.setSelectionRange(covered.selectionStart, covered.selectionEnd);
}

/**
 * The panel's edge, bar and place: beside the conversation, over the page, or covering it. It is one element that only
 * changes its style, for a view that was mounted anew would lose what the member is doing in it.
 */
export function SplitViewFrame(props: SplitViewFrameProps) {
  const { open, docked, fullScreen, hasWayBack, shown, asked, onFullScreen, onBack, onSources, onHome, onClose } =
    props;
  const phone = useSmallWindow();
  const covers = phone || fullScreen;
  // On a phone BACK leads only over what the member has opened here, and an opened row has its own way back.
  const leadsBack = phone ? props.steps > 0 && !props.rowOpen : hasWayBack;
  const panel = useRef<HTMLElement>(null);
  const [width, setWidth] = useState(FIRST_WIDTH);
  const [resized, setResized] = useState(false);
  const [dragged, setDragged] = useState(false);
  useFocusBack(open);
  useLayoutEffect(() => {
    if (open && covers && panel.current) goOnWritingIn(panel.current);
  }, [open, covers]);
  useCoversPage(panel, open && covers);
  const body = useFocusKept<HTMLDivElement>(shown);
  // biome-ignore lint/correctness/useExhaustiveDependencies: whoever asks anew goes on in the panel, too
  useEffect(() => {
    if (open && recentPress()) body.current?.focus({ preventScroll: true });
  }, [body, open, asked]);
  usePageSteps(panel, open && covers ? 1 : 0, phone ? onClose : () => onFullScreen(false));
  usePageSteps(body, open ? props.steps : 0, props.onStepBack);

  const resize = (percent: number) => {
    setWidth(percent);
    setResized(true);
  };
  const onDrag = ({ clientX }: PointerEvent) => {
    if (dragged) resize(within(24, ((window.innerWidth - clientX) / window.innerWidth) * 100, 76));
  };
  const onKey = (event: KeyboardEvent) => {
    if (event.key === "ArrowLeft") resize(Math.min(72, width + 3));
    else if (event.key === "ArrowRight") resize(Math.max(26, width - 3));
    else return;
    event.preventDefault();
  };

  return (
    <aside
      ref={panel}
      hidden={!open}
      tabIndex={-1}
      aria-label="Panel"
      className={classNames(
        styles.panel,
        phone ? styles.phone : fullScreen ? styles.full : docked ? styles.docked : styles.floating,
        resized && styles.resized,
      )}
      style={{ "--width": `${width}vw` } as CSSProperties}
    >
      {covers ? null : (
        // biome-ignore lint/a11y/useSemanticElements: a rule can't be dragged
        <div
          role="separator"
          tabIndex={0}
          aria-label="Resize split view panel"
          aria-orientation="vertical"
          aria-valuenow={Math.round(width)}
          aria-valuemin={24}
          aria-valuemax={76}
          title="Drag to resize"
          className={classNames(styles.handle, dragged && styles.dragged)}
          onPointerDown={(press) => {
            press.currentTarget.setPointerCapture(press.pointerId);
            setDragged(true);
          }}
          onPointerMove={onDrag}
          onLostPointerCapture={() => setDragged(false)}
          onKeyDown={onKey}
        />
      )}
      <header className={styles.bar}>
        {phone ? (
          leadsBack ? (
            <SignButton sign="chat" label="BACK TO CHAT" onClick={onClose} />
          ) : (
            <WordButton quiet sign="arrowLeft" onClick={onClose}>
              BACK TO CHAT
            </WordButton>
          )
        ) : null}
        <span className={classNames(styles.label, leadsBack && styles.yields)}>
          {phone ? "ZORV QENT" : "SPLIT VIEW"}
        </span>
        {leadsBack ? (
          <WordButton quiet sign="arrowLeft" onClick={onBack}>
            BACK
          </WordButton>
        ) : null}
        <WordButton
          quiet
          onClick={() => {
            onSources();
            body.current?.focus({ preventScroll: true });
          }}
        >
          SOURCES
        </WordButton>
        <WordButton quiet sign="home" title="Return to The Qent main chat" onClick={onHome}>
          THE QENT
        </WordButton>
        <div className={styles.end}>
          {phone ? null : (
            <>
              <SignButton
                sign={fullScreen ? "contract" : "expand"}
                label={fullScreen ? "Restore split view" : "Expand full screen"}
                onClick={() => onFullScreen(!fullScreen)}
              />
              <WordButton quiet className={styles.wide} onClick={() => onFullScreen(!fullScreen)}>
                {fullScreen ? `SPLIT (${Math.round(width)}%)` : "FULL SCREEN"}
              </WordButton>
            </>
          )}
          <SignButton sign="close" label="CLOSE" onClick={onClose} />
        </div>
      </header>
      <div ref={body} tabIndex={-1} className={classNames(styles.body, props.isFootFolded && styles.aboveCorner)}>
        {props.children}
      </div>
      {covers || !docked ? props.foot : null}
    </aside>
  );
}
