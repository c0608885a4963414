import { SignGlyph } from "../../ui/primitives/SignGlyph";
import { classNames } from "../../ui/styles/classNames";
import styles from "./VoiceDictationIconButton.module.css";

interface VoiceDictationIconButtonProps {
  testId?: string;
  listening?: boolean;
  transcribing?: boolean;
  disabled?: boolean;
  onToggle: () => void;
  /** The member is about to press it. */
  onWarmup?: () => void;
}

/** A composer's microphone: speak, press again, and the words are there. */
export function VoiceDictationIconButton({
  testId,
  listening = false,
  transcribing = false,
  disabled = false,
  onToggle,
  onWarmup,
}: VoiceDictationIconButtonProps) {
  const label = listening ? "Finish dictating" : transcribing ? "Cancel the transcription" : "Dictate";
  return (
    <button
      type="button"
      data-testid={testId}
      aria-label={label}
      title={label}
      disabled={disabled}
      className={classNames(styles.button, listening && styles.listening, transcribing && styles.transcribing)}
      onPointerEnter={onWarmup}
      onFocus={onWarmup}
      // The caret stays in the text, where the words will go.
      onMouseDown={(press) => press.preventDefault()}
      onClick={() => onToggle()}
    >
      <SignGlyph sign={listening ? "voice" : "microphone"} size={15} />
    </button>
  );
}
