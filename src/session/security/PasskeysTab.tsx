/*
 * Enrols, renames and revokes the member's passkeys. The tab keeps the id of the one passkey being
 * renamed and swaps that row for a form, so at most one name is edited at a time. Enrolling and
 * renaming wait for the desk's busy flag, while revoking has a guard of its own for each row. The
 * rows come from the desk's lists, and no action edits them here.
 */
import { type FormEvent, useState } from "react";
import { TextField } from "../../ui/fields/Field";
import { formatOwnDateTime } from "../../ui/formats/houseTime";
import { SteadyRows } from "../../ui/lists/SteadyRows";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { useSingleAction } from "../../ui/timing/useSingleAction";
import { renamePasskeyApi, revokePasskeyApi } from "../identity/accountSecurityCalls";
import type { PasskeyRecord } from "../identity/identityRecords";
import { enrollPasskey } from "../identity/passkeyEnrolment";
import { detectPlatformAuthenticatorLabel, isPasskeySupported } from "../identity/passkeys";
import { asRecord } from "../requests/replyFields";
import { SecurityRow } from "./SecurityRow";
import styles from "./security.module.css";
import type { SecurityDesk } from "./useSecurityLists";

/**
 * Enrols under the typed label. A blank one falls back to the authenticator's name, which the
 * placeholder also gives as its example.
 */
function EnrolmentForm({ desk, authenticator }: { desk: SecurityDesk; authenticator: string }) {
  const { apiBase, token, busy, perform } = desk;
  const [label, setLabel] = useState("");

  const enrol = async () => {
    // NotAllowedError is what WebAuthn gives for a prompt that was dismissed or ran out of time.
    // An Error without a message makes perform show its own sentence, "Passkey enrollment
    // cancelled or failed."; other failures are passed on unchanged.
    await enrollPasskey(apiBase, token, { label: label.trim() || authenticator }).catch((failure: unknown) => {
      // Browsers word a dismissed prompt for developers; without words of its own it gets ours.
      throw asRecord(failure).name === "NotAllowedError" ? new Error() : failure;
    });
    // Skipped when enrolment fails, so the label is still there for the next try.
    setLabel("");
    return "Passkey enrolled for instant cryptographic sign-in.";
  };
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (!busy) void perform("Passkey enrollment cancelled or failed.", enrol, { clearNotice: true });
  };

  return (
    <form className={styles.line} onSubmit={submit}>
      <TextField
        label="Device label"
        labelHidden
        placeholder={`Device label (e.g. ${authenticator})`}
        value={label}
        onChange={(event) => setLabel(event.target.value)}
      />
      <PortalButton type="submit" disabled={busy}>
        {busy ? "Enrolling…" : "+ Enroll Passkey"}
      </PortalButton>
    </form>
  );
}

/**
 * Takes the passkey's label as its starting text once, on mounting. A list read again later
 * doesn't overwrite what is being typed.
 */
function RenameForm({ desk, passkey, onClose }: { desk: SecurityDesk; passkey: PasskeyRecord; onClose: () => void }) {
  const { apiBase, token, busy, perform } = desk;
  const [label, setLabel] = useState(passkey.label);

  const submit = (event: FormEvent) => {
    event.preventDefault();
    const newLabel = label.trim();
    // The Save button isn't disabled while the desk is busy, so this check alone keeps a second
    // request from going out. A name of spaces only is ignored too, and the form stays open.
    if (busy || !newLabel) return;
    // The callback returns nothing, so a rename ends without a notice; the new name in the list is
    // the sign that it worked.
    void perform("Could not rename passkey.", async () => {
      await renamePasskeyApi(apiBase, token, passkey.id, newLabel);
      // Called only after the answer, so a refused name stays in its field.
      onClose();
    });
  };

  return (
    <li className={styles.row}>
      <form className={styles.line} onSubmit={submit}>
        <TextField
          label="Passkey label"
          labelHidden
          focusOnOpen
          value={label}
          onChange={(event) => setLabel(event.target.value)}
        />
        <PortalButton type="submit">Save</PortalButton>
        <PortalButton className={styles.quiet} onClick={onClose}>
          Cancel
        </PortalButton>
      </form>
    </li>
  );
}

/**
 * Each row has its own single-action guard, so revoking one passkey doesn't block the button of
 * another.
 */
function PasskeyRow({ desk, passkey, onRename }: { desk: SecurityDesk; passkey: PasskeyRecord; onRename: () => void }) {
  const { id, label, rp_id, backed_up, last_used_at } = passkey;
  // The button stays usable beside other actions, but not twice for one passkey.
  const [run] = useSingleAction();
  // The promise from perform is returned to run, which needs it to know when this row's revocation
  // is over.
  const revoke = () =>
    run(() =>
      desk.perform("Could not revoke passkey.", async () => {
        await revokePasskeyApi(desk.apiBase, desk.token, id);
        return "Passkey revoked.";
      }),
    );
  return (
    <SecurityRow
      title={label}
      details={`RP ${rp_id} · ${backed_up ? "Synced Passkey" : "Device-Bound"} · Last used ${formatOwnDateTime(last_used_at)}`}
    >
      <PortalButton small className={styles.quiet} onClick={onRename}>
        Rename
      </PortalButton>
      <PortalButton small danger onClick={revoke}>
        Revoke
      </PortalButton>
    </SecurityRow>
  );
}

export function PasskeysTab({ desk }: { desk: SecurityDesk }) {
  // The empty string stands for no row being renamed. Opening another row's form replaces the id
  // and so closes the first.
  const [renamedId, setRenamedId] = useState("");
  const authenticator = detectPlatformAuthenticatorLabel();
  return (
    <>
      <p>
        Enroll hardware-backed Passkeys ({authenticator} or YubiKey) for phishing-resistant biometric sign-in across
        Zorv Qent desks.
      </p>
      {isPasskeySupported() ? (
        <EnrolmentForm desk={desk} authenticator={authenticator} />
      ) : (
        <p>WebAuthn Passkeys require an HTTPS or localhost browser context.</p>
      )}
      <SteadyRows className={styles.rows}>
        {desk.lists.passkeys?.map((passkey) =>
          passkey.id === renamedId ? (
            <RenameForm
              key={passkey.id}
              desk={desk}
              passkey={passkey}
              // A slow save mustn't close the row that the member opened after it.
              onClose={() => setRenamedId((id) => (id === passkey.id ? "" : id))}
            />
          ) : (
            <PasskeyRow key={passkey.id} desk={desk} passkey={passkey} onRename={() => setRenamedId(passkey.id)} />
          ),
        )}
      </SteadyRows>
    </>
  );
}
