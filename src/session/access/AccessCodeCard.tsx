import { type ReactNode, useState } from "react";
import { TextField } from "../../ui/fields/Field";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { TextLink } from "../../ui/primitives/TextLink";
import { AccessHeading } from "./AccessHeading";
import { AccountRecoveryForm } from "./AccountRecoveryForm";
import styles from "./access.module.css";
import type { AccessCodeEntry } from "./useAccessCode";

interface AccessCodeCardProps {
  /** What the card is for, beside the House's name. */
  part: string;
  text: string;
  entry: AccessCodeEntry;
  masked?: boolean;
  submitLabel: string;
  busyLabel: string;
  /** The way out, when there is one. */
  exit?: { label: string; onClick: () => void };
  /** Further ways to sign in. */
  children?: ReactNode;
}

/** Asks for the access code, or helps a member who lost it. */
export function AccessCodeCard(props: AccessCodeCardProps) {
  const { part, text, entry, masked, submitLabel, busyLabel, exit, children } = props;
  const [recovering, setRecovering] = useState(false);
  return (
    <div className={styles.card}>
      <AccessHeading part={recovering ? "ACCESS RECOVERY" : part} />
      {recovering ? (
        <AccountRecoveryForm onBack={() => setRecovering(false)} />
      ) : (
        <>
          <form className={styles.form} onSubmit={entry.submit}>
            <p className={styles.text}>{text}</p>
            <TextField
              label="Access code"
              labelHidden
              code
              focusOnOpen
              type={masked ? "password" : "text"}
              placeholder="ACCESS CODE"
              autoComplete={masked ? "current-password" : "off"}
              autoCapitalize="none"
              autoCorrect="off"
              spellCheck={false}
              value={entry.code}
              disabled={entry.busy}
              onChange={(event) => entry.setCode(event.target.value)}
            />
            <ErrorStrip>{entry.error}</ErrorStrip>
            <PortalButton type="submit" primary full disabled={!entry.canSubmit}>
              {entry.busy ? busyLabel : submitLabel}
            </PortalButton>
            {exit ? (
              <PortalButton full disabled={entry.busy} onClick={exit.onClick}>
                {exit.label}
              </PortalButton>
            ) : null}
            <TextLink className={styles.lost} onClick={() => setRecovering(true)}>
              Lost your access code?
            </TextLink>
          </form>
          {children}
        </>
      )}
    </div>
  );
}
