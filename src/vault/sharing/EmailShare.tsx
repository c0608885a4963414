import { useState } from "react";
import type { ReplyRecord } from "../../session/requests/replyFields";
import { TextAreaField, TextField } from "../../ui/fields/Field";
import { PortalButton } from "../../ui/primitives/PortalButton";
import type { SharedItem } from "./canonicalLink";
import { SHARE_NOTE_MAX } from "./shareRules";
import { shareByEmail } from "./shareService";
import styles from "./sharing.module.css";
import type { ShareSending } from "./UniversalShareModal";

/** A letter for the host's own mail composer. */
export interface MailComposeDraft {
  to: string;
  subject: string;
  body: string;
  item: ReplyRecord;
}

const LONGEST_SUBJECT = 140;

interface EmailShareProps {
  shared: SharedItem;
  token: string;
  seat: string;
  sending: ShareSending;
  onCompose?: (draft: Omit<MailComposeDraft, "item">) => void;
}

/** Has the House send a letter of its own about the item. */
export function EmailShare({ shared, token, seat, sending: { sharing, send }, onCompose }: EmailShareProps) {
  const [to, setTo] = useState("");
  const [subject, setSubject] = useState("");
  const [message, setMessage] = useState("");
  const usualSubject = `Zorv Qent · ${shared.title}`;
  const recipients = to.trim();

  const share = () =>
    send("Email share failed.", async () => {
      if (!recipients) throw new Error("Enter at least one recipient email address.");
      const result = await shareByEmail(token, {
        to_email: recipients,
        subject: subject.trim(),
        item_kind: shared.kind,
        item_id: shared.id,
        note: message.trim(),
      });
      return { told: `Branded email queued to ${recipients}.`, outcome: { channel: "email", result } };
    });
  const compose = () => {
    const about = `${shared.title}${shared.subtitle ? ` — ${shared.subtitle}` : ""}\n${shared.link}`;
    const body = [message.trim(), about].filter(Boolean).join("\n\n");
    onCompose?.({ to: recipients, subject: subject.trim() || usualSubject, body });
  };

  return (
    <div className={styles.form}>
      <TextField
        label="Recipients"
        labelHidden
        inputMode="email"
        autoComplete="email"
        placeholder="Recipient email(s), comma-separated…"
        value={to}
        onChange={({ target }) => setTo(target.value)}
      />
      <TextField
        label="Subject"
        labelHidden
        maxLength={LONGEST_SUBJECT}
        placeholder={`Subject (default: ${usualSubject})`}
        value={subject}
        onChange={({ target }) => setSubject(target.value)}
      />
      <TextAreaField
        label="Message"
        labelHidden
        maxLength={SHARE_NOTE_MAX}
        placeholder="Optional message included in the branded Zorv Qent email…"
        value={message}
        onChange={({ target }) => setMessage(target.value)}
      />
      {["broker", "developer", "agent"].includes(seat) ? (
        <p className={styles.note}>
          Outbound partner/agent emails are delivered under Zorv Qent chrome; direct personal contact details or
          external links in notes are blocked (§12.3).
        </p>
      ) : null}
      <div className={styles.foot}>
        <PortalButton primary disabled={sharing || !recipients} onClick={share}>
          {sharing ? "Sending…" : "Send Branded Email"}
        </PortalButton>
        {onCompose ? <PortalButton onClick={compose}>Open in Mail Composer →</PortalButton> : null}
      </div>
    </div>
  );
}
