import { useFocusWhen } from "../../ui/focus/useFocusWhen";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
import styles from "./terms.module.css";

/** Tells a member who declined that they are signed out, and that their account stands. */
export function TermsDeclined({ onReturn }: { onReturn: () => void }) {
  const heading = useFocusWhen<HTMLHeadingElement>(true);
  return (
    <div className={styles.declined}>
      <SpacedLabel>Zorv Qent · Session Closed</SpacedLabel>
      <h1 ref={heading} tabIndex={-1} className={styles.title}>
        Platform Terms Not Accepted
      </h1>
      <p>
        You declined the applicable Zorv Qent platform terms and your active session has been signed out. Your account
        has <em>not</em> been disabled — you may sign in again at any time with your access code when you are ready to
        review and accept the agreement.
      </p>
      <PortalButton primary onClick={onReturn}>
        Return to Sign In
      </PortalButton>
    </div>
  );
}
