import { type ReactNode, type Ref, useEffect, useRef, useState } from "react";
import { useHouseEvent } from "../../shell/useHouseEvent";
import { classNames } from "../styles/classNames";
import styles from "./ErrorStrip.module.css";
import { unbrokenReferences } from "./FactLine";
import { PortalButton } from "./PortalButton";
import { SignButton } from "./WordButton";

declare module "../../shell/houseEvents" {
  interface HouseEvents {
    /** These sentences are no longer true, wherever they still stand. */
    "zorv:words-outdated": readonly string[];
  }
}

interface StripProps {
  /** What is told; nothing is shown without it. */
  children?: ReactNode;
  /** Takes it away; for what the member can do nothing about. */
  onDismiss?: () => void;
  dismissLabel?: string;
  /** It can take the focus. */
  ref?: Ref<HTMLDivElement>;
  "data-testid"?: string;
}

interface ErrorStripProps extends StripProps {
  onRetry?: () => void;
  retryLabel?: string;
}

const DismissButton = ({ label, onClick }: { label: string; onClick: () => void }) => (
  <SignButton sign="close" size={10} className={styles.dismiss} label={label} onClick={onClick} />
);

/** One failure, told where it happened and read out at once. In a form it goes once one of the fields is at fault. */
export function ErrorStrip({
  children,
  onRetry,
  retryLabel = "Retry",
  onDismiss,
  dismissLabel = "Dismiss",
  ref,
  "data-testid": testId,
}: ErrorStripProps) {
  const place = useRef<HTMLSpanElement>(null);
  const [outdated, setOutdated] = useState<ReactNode>();
  if (!children && outdated) setOutdated(undefined);
  useHouseEvent("zorv:words-outdated", (sentences) => {
    if (typeof children === "string" && sentences.some((each) => children.includes(each))) setOutdated(children);
  });
  useEffect(() => {
    if (!children) return;
    const onInvalid = ({ target }: Event) => {
      if (place.current?.closest("form")?.contains(target as Node)) setOutdated(children);
    };
    document.addEventListener("invalid", onInvalid, true);
    return () => document.removeEventListener("invalid", onInvalid, true);
  }, [children]);
  if (!children || children === outdated) return null;
  return (
    <div ref={ref} role="alert" tabIndex={-1} className={classNames(styles.strip, styles.error)} data-testid={testId}>
      <span ref={place} className={styles.text}>
        {unbrokenReferences(children)}
      </span>
      {onRetry ? (
        <PortalButton small onClick={onRetry}>
          {retryLabel}
        </PortalButton>
      ) : null}
      {onDismiss ? <DismissButton label={dismissLabel} onClick={onDismiss} /> : null}
    </div>
  );
}

/** A quiet confirmation. Its place stays on the page, so that screen readers hear a new text. */
export function NoticeStrip({ children, onDismiss, dismissLabel = "Dismiss", ref, "data-testid": testId }: StripProps) {
  return (
    <div
      ref={ref}
      role="status"
      // A dialog that opens gives the focus to the first element that takes it.
      tabIndex={children ? -1 : undefined}
      className={children ? classNames(styles.strip, styles.notice) : styles.silent}
      data-testid={testId}
    >
      {children ? <span className={styles.text}>{unbrokenReferences(children)}</span> : null}
      {children && onDismiss ? <DismissButton label={dismissLabel} onClick={onDismiss} /> : null}
    </div>
  );
}
