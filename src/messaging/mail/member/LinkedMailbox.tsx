/*
 * Shows a linked mailbox's state and offers the actions that its provider and status permit. It
 * changes nothing itself: each action goes to a callback, and the new state arrives with the next
 * `mailbox` record. The one thing it remembers is whether the question before disconnecting is
 * open. Two conditions steer most of the rest: whether the provider is one that the House keeps,
 * and the status, which opens or closes the buttons.
 */
import { useState } from "react";
import { deployment } from "../../../shell/deploymentSettings";
import { ConfirmBox } from "../../../ui/dialogs/ConfirmBox";
import { CheckField } from "../../../ui/fields/Field";
import { ExternalLink } from "../../../ui/primitives/ExternalLink";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import { StatusChip } from "../../../ui/primitives/StatusChip";
import { Fact, FactRows } from "../../../ui/records/Facts";
import { formatMailboxTime, MAILBOX_STATUS_LABELS } from "../mailLabels";
import styles from "./mailbox.module.css";
import type { LinkedMailboxRecord } from "./memberMailApi";

/**
 * Names shown for the mailboxes that the House keeps. An entry here also takes away reconnecting,
 * disconnecting and the business setting, so adding a provider changes more than its label.
 */
const HOUSE_KEPT: Readonly<Record<string, string>> = { workspace: "ZORV QENT WORKSPACE", zazadude: "ZORV QENT MAIL" };

/**
 * Shared by both components below, so that all props can be handed on as they are.
 */
interface LinkedMailboxProps {
  mailbox: LinkedMailboxRecord;
  /** Where the member's letters to the House arrive. */
  houseAddress: string;
  /**
   * Closes the buttons and the business checkbox while an action is running.
   */
  busy: boolean;
  /**
   * Offered for the member's own mailbox while its status is "needs_reconnect".
   */
  onReconnect: () => void;
  /**
   * Called from the business part alone, with "microsoft", to ask for wider access.
   */
  onConnect: (provider: string) => void;
  /**
   * Can be pressed only while the mailbox is connected; when it is paused the button isn't there
   * at all.
   */
  onSync: () => void;
  /**
   * Called from the confirming box, not from the DISCONNECT button, which merely opens that box.
   */
  onDisconnect: () => void;
  /**
   * Receives the state wanted. The checkbox shows `business.enabled`, so it stays as it was until
   * a new record says otherwise.
   */
  onBusiness: (enabled: boolean) => void;
}

/**
 * Drawn only if the mailbox is the member's own and the House both has the feature available and
 * allows it to this member.
 */
function BusinessUse({ mailbox, busy, onBusiness, onConnect }: LinkedMailboxProps) {
  const { provider, status, business } = mailbox;
  // A Google mailbox without `business.gmail` can't be switched on: the checkbox is closed even
  // when connected, and the text below points to IMAP instead.
  const waitsForGoogle = provider === "google" && !business.gmail;
  // The request to reconnect needs all three: Microsoft as provider, business use switched on, and
  // `organise` not yet granted. Before business use is on, nothing asks for it.
  return (
    <>
      <CheckField
        label="Use this mailbox for my business email"
        data-testid="member-mailbox-business-toggle"
        checked={business.enabled}
        disabled={busy || status !== "connected" || waitsForGoogle}
        onChange={({ target }) => onBusiness(target.checked)}
      />
      <p className={styles.quiet}>
        {waitsForGoogle
          ? "Gmail needs Google's approval first — connect over IMAP with an app password meanwhile."
          : "Read live from your provider. Zorv Qent keeps no copy, and the House cannot see it (an attachment you save to your Vault becomes a Vault document)."}
      </p>
      {provider === "microsoft" && business.enabled && !business.organise ? (
        <div data-testid="member-mailbox-business-organise">
          <p>
            Reconnect Microsoft once to send attachments over 3 MB and to mark, move and delete mail from Zorv Qent.
          </p>
          <PortalButton disabled={busy} onClick={() => onConnect("microsoft")}>
            RECONNECT MICROSOFT
          </PortalButton>
        </div>
      ) : null}
    </>
  );
}

/** The mailbox that a member has linked: how it stands, and what can be done with it. */
export function LinkedMailbox(props: LinkedMailboxProps) {
  const { mailbox, houseAddress, busy, onReconnect, onSync, onDisconnect } = props;
  const { provider, address, status, last_sync, threads_total, threads_unfiled, last_error, imap, business } = mailbox;
  // Disconnecting deletes the synced copy, so it takes a second step; KEEP closes the box again
  // without calling anything.
  const [isLeaving, setIsLeaving] = useState(false);
  // `hasOwn` looks at the table's own entries only, so a provider named like something inherited
  // by objects still counts as the member's own.
  const isOwn = !Object.hasOwn(HOUSE_KEPT, provider);
  // A status outside the table leaves this undefined, and the chip is left out.
  const stands = Object.hasOwn(MAILBOX_STATUS_LABELS, status) ? MAILBOX_STATUS_LABELS[status] : undefined;

  // What is offered follows from provider and status together. An "imap" mailbox that needs
  // reconnecting has RECONNECT and DISCONNECT open and SYNC NOW closed; a paused one has
  // DISCONNECT alone; a connected "workspace" one has SYNC NOW alone. The notes at the end go by
  // provider, except the paused one, which can stand beside them.
  return (
    <div className={styles.linked} data-testid="member-mailbox-status">
      <p className={styles.address}>
        <b>{address}</b>
        {stands ? <StatusChip tone={stands.tone}>{stands.label}</StatusChip> : null}
        <span>{isOwn ? provider.toUpperCase() : HOUSE_KEPT[provider]}</span>
      </p>
      <FactRows>
        <Fact label="Last sync">{formatMailboxTime(last_sync)}</Fact>
        <Fact label="House threads">
          {threads_total} synced · {threads_unfiled} not yet filed under a matter
        </Fact>
        <Fact label="Replies reach">{houseAddress || "the House"}</Fact>
        {last_error ? <Fact label="Last error">{last_error}</Fact> : null}
      </FactRows>
      <div className={styles.actions}>
        {isOwn && status === "needs_reconnect" ? (
          <PortalButton primary disabled={busy} onClick={onReconnect}>
            RECONNECT
          </PortalButton>
        ) : null}
        {status === "paused" ? null : (
          <PortalButton disabled={busy || status !== "connected"} onClick={onSync}>
            SYNC NOW
          </PortalButton>
        )}
        {isOwn ? (
          <PortalButton disabled={busy} onClick={() => setIsLeaving(true)}>
            DISCONNECT
          </PortalButton>
        ) : null}
      </div>
      {isLeaving ? (
        <ConfirmBox
          danger
          busy={busy}
          cancelLabel="KEEP"
          confirmLabel="CONFIRM DISCONNECT"
          onCancel={() => setIsLeaving(false)}
          onConfirm={onDisconnect}
        >
          This deletes the synced copy of your House threads and revokes the House's access.
        </ConfirmBox>
      ) : null}
      {isOwn && business.available && business.allowed ? <BusinessUse {...props} /> : null}
      {provider === "workspace" ? (
        <p className={styles.quiet} data-testid="member-mailbox-workspace">
          Your Zorv Qent mailbox is your business inbox. It opens inside Zorv Qent and in Gmail; the House keeps it, and
          House staff cannot read it through Zorv Qent.
        </p>
      ) : null}
      {provider === "zazadude" ? (
        <p className={styles.quiet} data-testid="member-mailbox-zazadude">
          Your dedicated @{deployment.hostedMailDomain} mailbox opens directly inside your Zorv Qent Business Inbox,
          isolated strictly to your seat and organisation; House staff cannot read your private Business Inbox.
        </p>
      ) : null}
      {status === "paused" ? (
        <p className={styles.quiet} data-testid="member-mailbox-paused">
          Paused — the House has not switched on IMAP mailboxes yet. Nothing is synced or sent from this mailbox until
          it does.
        </p>
      ) : null}
      {provider === "imap" ? (
        <p className={styles.quiet} data-testid="member-mailbox-imap">
          {imap?.imap.host ? `Signed in at ${imap.imap.host}. ` : ""}Disconnecting deletes the stored password. If you
          used an app password, you can also revoke it at your provider.
        </p>
      ) : null}
      {provider === "microsoft" ? (
        <p className={styles.quiet}>
          Microsoft does not let the House revoke its own access: to remove it entirely, visit{" "}
          {deployment.mailAccessPages.map((page, index) => (
            <span key={page}>
              {index > 0 ? " and " : ""}
              <ExternalLink href={page}>{page.replace("https://", "")}</ExternalLink>
            </span>
          ))}
          .
        </p>
      ) : null}
    </div>
  );
}
