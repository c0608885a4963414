import { type ComponentPropsWithoutRef, type ReactNode, useId } from "react";
import { classNames } from "../styles/classNames";
import styles from "./Card.module.css";

type CardTone = "gold" | "green" | "amber" | "red" | "dim";

interface CardProps extends Omit<ComponentPropsWithoutRef<"section">, "title"> {
  /** What the card is; it names the card too, unless there is an `aria-label`. */
  title: ReactNode;
  /** A second line under it. */
  subtitle?: ReactNode;
  /** The title's colour. */
  tone?: CardTone;
  /** At the header's other end: how its record stands, or what can be done with the whole card. */
  state?: ReactNode;
  stateTone?: CardTone;
  /** Draws the frame in a colour, where it tells how the card stands. */
  edge?: CardTone;
  /** As wide as the thread, for tables, charts and many things side by side. */
  wide?: boolean;
  /** The content reaches the frame, as rows do. */
  flush?: boolean;
  as?: "section" | "article" | "form";
}

/** A card of a conversation: one frame, one header, and what it holds one below the other. */
export function Card({
  title,
  subtitle,
  tone = "gold",
  state,
  stateTone = "dim",
  edge,
  wide = false,
  flush = false,
  as: Frame = "section",
  className,
  children,
  ...frame
}: CardProps) {
  const titleId = useId();
  return (
    <Frame
      // One of many in its conversation, and no landmark of the page.
      role={Frame === "section" ? "group" : undefined}
      aria-labelledby={frame["aria-label"] ? undefined : titleId}
      {...frame}
      className={classNames(styles.card, edge && styles.edged, edge && styles[edge], wide && styles.wide, className)}
    >
      <header className={styles.head}>
        <h2 id={titleId} className={classNames(styles.title, styles[tone])}>
          {title}
          {subtitle ? (
            <>
              <span className={styles.joint}> · </span>
              <span className={styles.subtitle}>{subtitle}</span>
            </>
          ) : null}
        </h2>
        {state ? <div className={classNames(styles.state, styles[stateTone])}>{state}</div> : null}
      </header>
      {flush ? children : <div className={styles.body}>{children}</div>}
    </Frame>
  );
}

interface CardPartProps {
  label: ReactNode;
  children: ReactNode;
}

/** A part of a card that has a name of its own; a thin rule sets it apart from what stands above. */
export function CardPart({ label, children }: CardPartProps) {
  return (
    <div className={styles.part}>
      <h3 className={styles.label}>{label}</h3>
      {children}
    </div>
  );
}

/** A card's last line: where its figures come from, or whom it is for. */
export function CardSource({ children }: { children: ReactNode }) {
  return <footer className={styles.source}>{children}</footer>;
}
