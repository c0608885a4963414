import type { ComponentPropsWithRef, CSSProperties } from "react";
import { goOnNearby } from "../focus/goOnNearby";
import { useFocusReturn } from "../focus/useFocusReturn";
import { classNames } from "../styles/classNames";
import { SignGlyph, type SignName } from "./SignGlyph";
import styles from "./WordButton.module.css";

/** What a press does; one on a cross often takes its own button away. */
const pressOf =
  (sign: SignName | undefined, onClick: ComponentPropsWithRef<"button">["onClick"]): typeof onClick =>
  (event) => {
    if (sign === "close") goOnNearby(event);
    onClick?.(event);
  };

interface WordButtonProps extends ComponentPropsWithRef<"button"> {
  /** Drawn before the words. */
  sign?: SignName;
  /** Steps back behind the others of its row. */
  quiet?: boolean;
  /** The longest words that it will show: its row stays as it is while they change. */
  longest?: string;
  "data-testid"?: string;
}

/** An action without a frame, for rows of several: a panel's bar, a card's further ways. */
export function WordButton({ sign, quiet = false, longest, className, children, ...button }: WordButtonProps) {
  const focusReturn = useFocusReturn(Boolean(button.disabled));
  return (
    <button
      type="button"
      {...focusReturn}
      {...button}
      onClick={pressOf(sign, button.onClick)}
      className={classNames(styles.word, quiet && styles.quiet, className)}
    >
      {sign ? <SignGlyph sign={sign} /> : null}
      {longest ? (
        <span className={styles.changing} style={{ "--letters": longest.length } as CSSProperties}>
          {children}
        </span>
      ) : (
        children
      )}
    </button>
  );
}

interface SignButtonProps extends Omit<ComponentPropsWithRef<"button">, "children"> {
  sign: SignName;
  /** What it does; also shown when the pointer rests on it. */
  label: string;
  size?: number;
  "data-testid"?: string;
}

/** An action that is only a sign. */
export function SignButton({ sign, label, size, className, ...button }: SignButtonProps) {
  const focusReturn = useFocusReturn(Boolean(button.disabled));
  return (
    <button
      type="button"
      aria-label={label}
      title={label}
      {...focusReturn}
      {...button}
      onClick={pressOf(sign, button.onClick)}
      className={classNames(styles.square, className)}
    >
      <SignGlyph sign={sign} size={size} />
    </button>
  );
}
