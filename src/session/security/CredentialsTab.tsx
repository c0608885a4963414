/*
 * Shows the password and two-factor part of a member's security dialog. Both sections work on the
 * one desk they are given: they read the two-factor status from its lists, send each change
 * through its perform, and go by its shared busy flag, so an action under way in one holds back
 * the other. Switching two-factor on takes two calls, enrolment and then confirmation with a code
 * from the app. The key and the backup codes live only in the section's own state, so they go when
 * it unmounts. What perform's callback returns becomes the notice the member reads.
 */
import { type FormEvent, useState } from "react";
import { UNREPEATABLE } from "../../shell/startup/unrepeatable";
import { CheckField, TextField } from "../../ui/fields/Field";
import { PanelSection } from "../../ui/primitives/PanelSection";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { asWritten } from "../../ui/styles/asWritten";
import { confirmTotpMfa, disableAccountMfa, enrollTotpMfa, setAccountPassword } from "../identity/accountSecurityCalls";
import type { TotpEnrollment } from "../identity/identityRecords";
import styles from "./security.module.css";
import type { SecurityDesk } from "./useSecurityLists";

/**
 * Compared with the string's length, so "eleven char" (11) keeps Save Password disabled and
 * "twelve chars" (12) enables it. The field's placeholder spells out the same 12 and must be
 * changed together with this.
 */
const SHORTEST_PASSWORD = 12;

/**
 * Each code is its own key, so the codes in one set must differ. They go through asWritten because
 * a translated or restyled code would be of no use when typed back.
 */
function BackupCodes({ codes }: { codes: readonly string[] }) {
  return (
    <div className={styles.secrets} {...UNREPEATABLE}>
      <h3>SINGLE-USE BACKUP RECOVERY CODES — STORE SECURELY NOW</h3>
      <ul {...asWritten(styles.codes)}>
        {codes.map((code) => (
          <li key={code}>{code}</li>
        ))}
      </ul>
    </div>
  );
}

/**
 * Moves between three states: not configured, an enrolment waiting for its first code, and
 * enabled. Whether it is enabled comes from the lists, and the waiting enrolment from local state.
 */
function TwoFactorSection({ desk }: { desk: SecurityDesk }) {
  const { apiBase, token, lists, busy, perform } = desk;
  // While the status is unread, both values are undefined, which looks the same as switched off.
  // That is why "Not configured" and the configure button also ask for lists.mfa.
  const { mfa_enabled: enabled, recovery_codes_remaining: codesLeft } = lists.mfa ?? {};
  // Holds the secret to show and the factor id that activate must send back. Setting it to null
  // closes the form. The check below sets it during render, which ends after one more pass because
  // the condition is then false.
  const [enrolment, setEnrolment] = useState<TotpEnrollment | null>(null);
  const [code, setCode] = useState("");
  const [disableCode, setDisableCode] = useState("");
  const [backupCodes, setBackupCodes] = useState<string[]>([]);
  // Its answer was lost: the House takes no further code for it.
  if (enabled && enrolment) setEnrolment(null);

  // Asks for no reload, since the status changes only once activate has confirmed the key.
  const start = () =>
    perform(
      "Could not start authenticator enrollment.",
      async () => {
        // The three setters run only when the call succeeds. Codes left from an earlier activation
        // are dropped here, so they can't be taken for those of the new key.
        setEnrolment(await enrollTotpMfa(apiBase, token, { label: "Authenticator" }));
        setCode("");
        setBackupCodes([]);
      },
      { clearNotice: true, reload: false },
    );
  const activate = (event: FormEvent) => {
    event.preventDefault();
    const factorId = enrolment?.factor_id;
    // Only a blank code is held back; its length and digits are left to the House to judge.
    if (busy || !factorId || !code.trim()) return;
    void perform("Invalid 6-digit authenticator code.", async () => {
      // A refusal throws here, so the key and the typed code stay in place for another try. The
      // code is sent trimmed: " 123456 " goes out as "123456".
      const { backup_codes } = await confirmTotpMfa(apiBase, token, { factorId, code: code.trim() });
      setEnrolment(null);
      setCode("");
      // Kept apart from the enrolment, so that the codes stay in view after the form with the key
      // has closed.
      setBackupCodes(backup_codes);
      return "Two-factor authentication activated. Save your recovery codes now.";
    });
  };
  const disable = (event: FormEvent) => {
    event.preventDefault();
    // A backup code is accepted here as well as one from the app, so nothing is checked beyond its
    // not being blank.
    if (busy || !disableCode.trim()) return;
    void perform("Could not disable two-factor authentication.", async () => {
      await disableAccountMfa(apiBase, token, { code: disableCode.trim() });
      setDisableCode("");
      // The shown codes belonged to the factor that is now off. Left in state, they would still be
      // on screen under "Not configured".
      setBackupCodes([]);
      return "Two-factor authentication disabled.";
    });
  };

  return (
    <PanelSection label="Two-Factor Authenticator (TOTP)" tone="deep">
      <div className={styles.section}>
        {lists.mfa ? (
          <p>
            Status:{" "}
            <strong className={enabled ? styles.good : undefined}>
              {enabled ? `Enabled (${codesLeft} backup codes remaining)` : "Not configured"}
            </strong>
          </p>
        ) : null}
        {backupCodes.length ? <BackupCodes codes={backupCodes} /> : null}
        {/* The answer that brought them may be lost, and they are never given again. */}
        {enabled && !backupCodes.length ? (
          <p>
            Backup codes are shown only once, when two-factor is switched on. If you don't have yours, disable it and
            configure it again.
          </p>
        ) : null}
        {lists.mfa && !enabled && !enrolment ? (
          <PortalButton disabled={busy} onClick={start}>
            Configure Authenticator App
          </PortalButton>
        ) : null}
        {enrolment ? (
          <form className={styles.section} onSubmit={activate}>
            <p>Add this Base32 key to 1Password, Apple Passwords, or Google Authenticator:</p>
            <code {...asWritten(styles.key)}>{enrolment.secret}</code>
            <div className={styles.line}>
              <TextField
                label="6-digit code from the app"
                labelHidden
                focusOnOpen
                inputMode="numeric"
                autoComplete="one-time-code"
                placeholder="Enter 6-digit code from app to activate"
                value={code}
                onChange={(event) => setCode(event.target.value)}
              />
              <PortalButton type="submit" disabled={busy}>
                Activate 2FA
              </PortalButton>
              <PortalButton className={styles.quiet} onClick={() => setEnrolment(null)}>
                Cancel
              </PortalButton>
            </div>
          </form>
        ) : null}
        {enabled ? (
          <form className={styles.line} onSubmit={disable}>
            <TextField
              label="Current 6-digit 2FA or backup code"
              labelHidden
              autoComplete="one-time-code"
              placeholder="Current 6-digit 2FA or backup code"
              value={disableCode}
              onChange={(event) => setDisableCode(event.target.value)}
            />
            <PortalButton type="submit" danger disabled={busy}>
              Disable 2FA
            </PortalButton>
          </form>
        ) : null}
      </div>
    </PanelSection>
  );
}

/**
 * Serves as both the starting value and the reset after a save. It is safe to share because
 * setFields always gets a new object and never changes this one.
 */
const emptyPasswords = { current: "", next: "", mfaCode: "" };

/**
 * Sets a first password or replaces one, with the same form for both. The code field appears only
 * when two-factor is known to be on; otherwise mfaCode is passed on as an empty string.
 */
function PasswordSection({ desk }: { desk: SecurityDesk }) {
  const { apiBase, token, lists, busy, perform } = desk;
  const [fields, setFields] = useState(emptyPasswords);
  const [revokeOthers, setRevokeOthers] = useState(true);
  // The current password isn't required here, because a member who sets a first password has none
  // to give.
  const canSave = !busy && fields.next.length >= SHORTEST_PASSWORD;

  // Builds the props that the three text fields share. The name picks both the value shown and the
  // entry replaced, and the other entries are copied over.
  const field = (name: keyof typeof fields, label: string) => ({
    label,
    labelHidden: true,
    wordy: true,
    placeholder: label,
    value: fields[name],
    onChange: (event: { target: HTMLInputElement }) => setFields({ ...fields, [name]: event.target.value }),
  });
  const save = (event: FormEvent) => {
    event.preventDefault();
    // Repeats the button's condition, so that a submit that doesn't come from the button is held
    // to the same rule.
    if (!canSave) return;
    const change = async () => {
      await setAccountPassword(apiBase, token, {
        currentPassword: fields.current,
        newPassword: fields.next,
        mfaCode: fields.mfaCode,
        revokeOtherSessions: revokeOthers,
      });
      // Reached only after the House has accepted the change, so a refused password stays in the
      // field to be corrected. The choice about other sessions is left as it was.
      setFields(emptyPasswords);
      return "Argon2id seat password updated.";
    };
    void perform("Could not update password.", change, { clearNotice: true });
  };

  return (
    <PanelSection label="Set or Rotate Seat Password" tone="deep">
      <form className={styles.section} onSubmit={save}>
        <TextField
          {...field("current", "Current password (leave blank if setting first password)")}
          type="password"
          autoComplete="current-password"
        />
        <TextField
          {...field("next", "New password (minimum 12 characters)")}
          type="password"
          autoComplete="new-password"
        />
        {lists.mfa?.mfa_enabled ? (
          <TextField
            {...field("mfaCode", "2FA code (if not setting password for first time)")}
            autoComplete="one-time-code"
          />
        ) : null}
        <CheckField
          label="Revoke all other active device sessions"
          checked={revokeOthers}
          onChange={(event) => setRevokeOthers(event.target.checked)}
        />
        <PortalButton type="submit" disabled={!canSave}>
          Save Password
        </PortalButton>
      </form>
    </PanelSection>
  );
}

/**
 * The sections share the desk and nothing else; what is typed in one is never seen by the other.
 */
export function CredentialsTab({ desk }: { desk: SecurityDesk }) {
  return (
    <>
      <TwoFactorSection desk={desk} />
      <PasswordSection desk={desk} />
    </>
  );
}
