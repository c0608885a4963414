import { type ReactNode, type Ref, useId } from "react";
import styles from "./home.module.css";

interface HomeSectionViewProps {
  title?: string;
  /** What can be done with all of it, at the heading. */
  actions?: ReactNode;
  children: ReactNode;
  /** Takes the focus when the button that had it is gone. */
  ref?: Ref<HTMLElement>;
}

/** One matter of the letter: its heading in the margin, the text beside it. */
export function HomeSection({ title, actions, children, ref }: HomeSectionViewProps) {
  const heading = useId();
  return (
    <section ref={ref} tabIndex={ref ? -1 : undefined} className={styles.matter} aria-labelledby={title && heading}>
      {title ? (
        <header>
          <h2 id={heading}>{title}</h2>
          {actions}
        </header>
      ) : null}
      <div className={styles.text}>{children}</div>
    </section>
  );
}
