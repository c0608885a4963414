import { Activity, useState } from "react";
import { Outcome } from "../../session/actions/Outcome";
import { useAction } from "../../session/actions/useAction";
import type { ReplyRecord } from "../../session/requests/replyFields";
import { Dialog } from "../../ui/dialogs/Dialog";
import { copyText } from "../../ui/files/copyText";
import { Tabs } from "../../ui/panels/Tabs";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { SignGlyph } from "../../ui/primitives/SignGlyph";
import { useBriefly } from "../../ui/timing/useBriefly";
import { ChatShare } from "./ChatShare";
import { readSharedItem, type SharedItem } from "./canonicalLink";
import { EmailShare, type MailComposeDraft } from "./EmailShare";
import { readShareToken, resolveShareRole, type TokenGetter } from "./shareService";
import styles from "./sharing.module.css";

/** How a share ended, for the host. */
export interface ShareOutcome {
  channel: "chat" | "email";
  result: unknown;
}

interface UniversalShareModalProps {
  open?: boolean;
  onClose: () => void;
  /** A property, a listing or a document of the vault, as the host's own record names it. */
  item: ReplyRecord | null | undefined;
  getToken?: TokenGetter;
  /** The member's seat, when the host knows another than the stored one. */
  seat?: string;
  onComposeEmail?: (draft: MailComposeDraft) => void;
  onShared?: (outcome: ShareOutcome) => void;
}

function headingOf({ kind, isArchive }: SharedItem): string {
  if (kind === "property") return "Share Property Listing";
  return isArchive ? "Share Vault ZIP Archive" : "Share Vault Document";
}

/** Shares a property or document into conversations, by e-mail, or as a link. */
export function UniversalShareModal({ open = true, item, ...share }: UniversalShareModalProps) {
  const shared = readSharedItem(item);
  return open && shared && item ? (
    <ShareModal key={`${shared.kind} ${shared.id}`} {...share} item={item} shared={shared} />
  ) : null;
}

/** What both tabs that send something do alike: one at a time, and told how it ended. */
export interface ShareSending {
  sharing: boolean;
  /** Runs a share; it answers what the member reads and what the host gets. */
  send: (otherwise: string, share: () => Promise<{ told: string; outcome: ShareOutcome }>) => void;
}

type ShareTab = "chat" | "email" | "link";

function ShareModal({
  onClose,
  item,
  shared,
  getToken,
  seat: givenSeat,
  onComposeEmail,
  onShared,
}: UniversalShareModalProps & { item: ReplyRecord; shared: SharedItem }) {
  const token = readShareToken(getToken);
  const seat = resolveShareRole(givenSeat);
  const [tab, setTab] = useState<ShareTab>("chat");
  const { run, busy, told, clear } = useAction();
  /** A note or a letter has been typed since the last one was sent. */
  const [isWritten, setWritten] = useState(false);

  const sending: ShareSending = {
    sharing: busy,
    send: (otherwise, share) =>
      run(async () => {
        const ended = await share();
        setWritten(false);
        onShared?.(ended.outcome);
        return ended.told;
      }, otherwise),
  };
  const shown = token ? tab : "link";
  const tabs = [
    ...(token ? [{ id: "chat" as const, label: "Chat & Groups" }] : []),
    ...(token ? [{ id: "email" as const, label: "Email", disabled: seat === "mlro" }] : []),
    { id: "link" as const, label: "Direct Link" },
  ];

  return (
    <Dialog
      label={`Share ${shared.title}`}
      title={headingOf(shared)}
      width={560}
      closeLabel="Close share dialog"
      unsaved={isWritten}
      onClose={onClose}
    >
      <div
        className={styles.modal}
        onInput={({ target }) => {
          if (target instanceof HTMLTextAreaElement) setWritten(true);
        }}
      >
        <p className={styles.item}>
          <b title={shared.title}>{shared.title}</b>
          {shared.subtitle ? <small>{shared.subtitle}</small> : null}
        </p>
        <Tabs
          label="Ways to share"
          tabs={tabs}
          selected={shown}
          onSelect={(chosen) => {
            setTab(chosen);
            clear();
          }}
        >
          <Outcome told={told} />
          {/* What was typed and chosen is there again when the member comes back to it. */}
          <Activity mode={shown === "chat" ? "visible" : "hidden"}>
            <ChatShare shared={shared} token={token} sending={sending} />
          </Activity>
          <Activity mode={shown === "email" ? "visible" : "hidden"}>
            <EmailShare
              shared={shared}
              token={token}
              seat={seat}
              sending={sending}
              onCompose={
                onComposeEmail &&
                ((draft) => {
                  onComposeEmail({ ...draft, item });
                  onClose();
                })
              }
            />
          </Activity>
          {shown === "link" ? <LinkShare shared={shared} /> : null}
        </Tabs>
      </div>
    </Dialog>
  );
}

function LinkShare({ shared: { kind, link } }: { shared: SharedItem }) {
  const [copied, tellCopied] = useBriefly();
  return (
    <div className={styles.form}>
      <p className={styles.note}>
        {kind === "property"
          ? "Share this direct property listing link with any authorized recipient:"
          : "Authenticated Vault link — recipients must hold active Zorv Qent Vault permission to open or download:"}
      </p>
      <div className={styles.link}>
        <input readOnly aria-label="Direct link" value={link} onFocus={({ target }) => target.select()} />
        <PortalButton small onClick={() => copyText(link).then(tellCopied, () => {})}>
          {copied ? (
            <>
              Copied <SignGlyph sign="check" />
            </>
          ) : (
            "Copy Link"
          )}
        </PortalButton>
      </div>
    </div>
  );
}
