/*
 * Offers the choices for what is behind the member and hands each press, photo or slider move to
 * backgroundEffect. Selection, dimming and photo are read from the call's state and not kept here,
 * so a mode that changes by itself, as in a quality fallback, shows up too. Presses prepare the
 * note first; the slider applies its value directly and keeps the mode.
 */
import { FileButton } from "../../../ui/fields/FileButton";
import { SpacedLabel } from "../../../ui/primitives/SpacedLabel";
import { WordButton } from "../../../ui/primitives/WordButton";
import { backgroundCreditLine, IMAGE_BACKGROUND_ENVIRONMENTS } from "../../effects/backgroundEnvironments";
import styles from "../screen/CallPanel.module.css";
import { type CallSession, useCall } from "../session/callState";
import {
  applyBackgroundEffect,
  backgroundFailed,
  retryBackground,
  selectBackgroundMode,
  selectOwnPhoto,
} from "./backgroundEffect";

const PLAIN_MODES = [
  ["none", "OFF"],
  ["blur-soft", "SOFT BLUR"],
  ["blur", "STUDIO BLUR"],
] as const;

/** What is behind the member. */
export function BackgroundPanel({ call }: { call: CallSession }) {
  // The photo's address stays in the state when another mode is chosen, so its thumbnail remains
  // beside the button.
  const { mode: selected, dim = 0, customSrc } = useCall(call, (state) => state.background);
  // Its wording steers the panel: a note that begins with "Preparing" is marked quiet, and one
  // that backgroundFailed recognises gets RETRY. Rewording either in backgroundEffect changes what
  // is shown here.
  const note = useCall(call, (state) => state.backgroundNote);
  const mode = (id: string, label: string) => (
    <WordButton key={id} aria-pressed={selected === id} onClick={() => selectBackgroundMode(call, id)}>
      {label}
    </WordButton>
  );
  // DIM works with OFF as well: "none" with a dim of 0.05 still counts as active and starts the
  // effects if there is a camera; back at 0 they stop.
  return (
    <section aria-label="Background" className={styles.panel}>
      <SpacedLabel>BACKGROUND</SpacedLabel>
      <div className={styles.row}>
        {PLAIN_MODES.map(([id, label]) => mode(id, label))}
        <div className={styles.pictures}>
          {IMAGE_BACKGROUND_ENVIRONMENTS.map(({ id, label, shortLabel, src }) => (
            <button
              key={id}
              type="button"
              className={styles.picture}
              title={`${label} — ${backgroundCreditLine(id)}`}
              aria-label={`${shortLabel} background — ${label}`}
              aria-pressed={selected === id}
              onClick={() => selectBackgroundMode(call, id)}
            >
              <img src={src} alt="" />
            </button>
          ))}
        </div>
        {mode("backdrop", "DARK SUITE")}
        <FileButton
          accept="image/*"
          title="Use one of your own photographs — it stays on this device"
          busy={false}
          onFile={(photo) => selectOwnPhoto(call, photo)}
        >
          + PHOTO {customSrc ? <img src={customSrc} alt="" className={styles.photo} /> : null}
        </FileButton>
        <label className={styles.dim}>
          <SpacedLabel>DIM</SpacedLabel>
          <input
            type="range"
            min={0}
            max={0.6}
            step={0.05}
            value={dim}
            onChange={({ target }) => applyBackgroundEffect(call, selected, Number(target.value))}
          />
        </label>
      </div>
      {note && (
        <p role="status" className={styles.note} data-quiet={note.startsWith("Preparing") || undefined}>
          {note} {backgroundFailed(note) && <WordButton onClick={() => retryBackground(call)}>RETRY</WordButton>}
        </p>
      )}
    </section>
  );
}
