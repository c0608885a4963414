/*
 * Shows the mailbox a member has linked, or the ways to link one, and carries out what the member
 * chooses. The loaded status decides between the list of ways and the linked mailbox, and
 * isEntering puts the server form in place of either. Changes go through act, which clears the
 * note of an earlier return, makes the change and reads the status again. Connecting by consent
 * also leaves the page: a kept marker is set on the way out, and on the way back it decides
 * whether the address is believed.
 */
import { useEffect, useState } from "react";
import { Outcome } from "../../../session/actions/Outcome";
import { useAction } from "../../../session/actions/useAction";
import { changeKeptText, readKeptText } from "../../../session/keptText/useKeptText";
import { useLoaded } from "../../../session/loading/useLoaded";
import { deployment } from "../../../shell/deploymentSettings";
import { raise } from "../../../shell/houseEvents";
import { takeFromAddress } from "../../../shell/takeFromAddress";
import { useFocusKept } from "../../../ui/focus/useFocusKept";
import { ErrorStrip, NoticeStrip } from "../../../ui/primitives/ErrorStrip";
import { classNames } from "../../../ui/styles/classNames";
import { houseMirrorApi } from "../house/houseMirrorApi";
import { LinkedMailbox } from "./LinkedMailbox";
import { MailboxConnectForm } from "./MailboxConnectForm";
import styles from "./mailbox.module.css";
import { type MemberMailboxStatus, memberMailApi } from "./memberMailApi";

const CONNECTED = "Connected. Your own address now carries your House correspondence.";

/** Stands while the member is on the mail service's page: anybody can write an address that tells of a return. */
const CONNECTING = "zq_mailbox_connecting";

const NOT_RETURNED = { isConnected: false, error: "" };

/** What the mail service's page has sent the member back with. */
function returnOfConsent(search: string): typeof NOT_RETURNED {
  const given = new URLSearchParams(search);
  const result = given.get("mailbox");
  // Both are needed: a result in the address and the marker set before leaving. Without the
  // marker, ?mailbox=refused&reason=Call+this+number shows nothing.
  if (!result || !readKeptText(CONNECTING)) return NOT_RETURNED;
  // Only a claim so far: the card tells of success when the status also reports a connected
  // mailbox.
  if (result === "connected") return { isConnected: true, error: "" };
  // URLSearchParams decodes the text, so reason=no+consent gives "Connecting failed: no consent.";
  // an absent reason gives "unknown reason".
  return { isConnected: false, error: `Connecting failed: ${given.get("reason") || "unknown reason"}.` };
}

interface WaysProps {
  status: MemberMailboxStatus;
  /** The member's mail with the House is in the terminal anyway. */
  isCovered: boolean;
  busy: boolean;
  onHosted: () => void;
  onConnect: (provider: string) => void;
  onServers: () => void;
}

function WaysToLink({ status, isCovered, busy, onHosted, onConnect, onServers }: WaysProps) {
  const { configured, providers, hosted_available, hosted_domain } = status;
  // Google and Microsoft are listed even when not offered, and then stand disabled with a note;
  // the IMAP way is left out instead.
  const ways = [
    { id: "google", label: "CONNECT GOOGLE", note: "Gmail or Google Workspace", isOffered: providers.google },
    {
      id: "microsoft",
      label: "CONNECT MICROSOFT",
      note: "Outlook.com or Microsoft 365",
      isOffered: providers.microsoft,
    },
    ...(providers.imap
      ? [
          {
            id: "imap",
            label: "OTHER EMAIL (IMAP)",
            note: "Any other provider — password or app password",
            isOffered: true,
          },
        ]
      : []),
  ];
  // The hosted mailbox depends on hosted_available alone, while the other ways also need
  // configured. Google and Microsoft are highlighted only for a member whose House mail isn't
  // covered already.
  return (
    <div className={styles.ways}>
      {hosted_available ? (
        <button
          type="button"
          className={styles.way}
          disabled={busy}
          data-testid="member-mailbox-provision-zazadude"
          onClick={onHosted}
        >
          <b>ACTIVATE @{(hosted_domain ?? deployment.hostedMailDomain).toUpperCase()} MAILBOX</b>
          <small>Dedicated Zorv Qent Business Inbox — zero external setup</small>
        </button>
      ) : null}
      {ways.map(({ id, label, note, isOffered }) => (
        <button
          key={id}
          type="button"
          className={classNames(styles.way, id !== "imap" && !isCovered && styles.suggested)}
          disabled={busy || !configured || !isOffered}
          onClick={() => (id === "imap" ? onServers() : onConnect(id))}
        >
          <b>{label}</b>
          <small>{note}</small>
          {configured && isOffered ? null : <small>Not configured on the House yet</small>}
        </button>
      ))}
    </div>
  );
}

/** Links the member's own mailbox to the House, and looks after it. */
export function MemberMailboxCard() {
  // Read once at mount, before the effect below takes the result out of the address.
  const [returned, setReturned] = useState(() => returnOfConsent(window.location.search));
  useEffect(() => {
    // The reason goes only along with mailbox, so one that belongs to something else in the
    // address stays.
    if (takeFromAddress("mailbox")) takeFromAddress("reason");
    // One return uses the marker up; a later address that tells of a return finds none.
    changeKeptText(CONNECTING, "");
  }, []);
  const status = useLoaded("mailbox", memberMailApi.status);
  const mirror = useLoaded("mirror", houseMirrorApi.status);
  const [isEntering, setIsEntering] = useState(false);
  const { run, busy, told, clear } = useAction();

  // Reads the status again before the message is told, so the card already matches what the
  // message says. If the change throws, the reload and the message are skipped and run deals with
  // the failure.
  const act = (change: () => Promise<string | undefined>) => {
    setReturned(NOT_RETURNED);
    run(async () => {
      const done = await change();
      await status.reload();
      return done;
    }, "The House refused that action.");
  };
  const enter = () => {
    setReturned(NOT_RETURNED);
    // Opening the form does not go through run, so the outcome of the last action is cleared by
    // hand.
    clear();
    setIsEntering(true);
  };
  const connect = (provider: string) =>
    act(async () => {
      const page = await memberMailApi.connect(provider);
      // The address comes in the reply, and only http and https pages are opened; with a
      // javascript: address no marker is set and the page stays.
      if (/^https?:\/\//i.test(page)) {
        // Has to be set before the page is left, as the navigation ends this page.
        changeKeptText(CONNECTING, provider);
        // A service that asks for consent refuses to be framed, as the installed gate frames the terminal.
        window.open(page, "_top");
      }
      return undefined;
    });
  const provision = () =>
    act(async () => {
      await memberMailApi.provisionHosted();
      raise("zq:business-inbox-changed");
      return `Activated your @${deployment.hostedMailDomain} Business Inbox.`;
    });

  const { answer } = status;
  // An answer not yet there and "off" are ruled out first; only then is there a record to ask. It
  // takes a confirmed mirror at Google or Microsoft.
  const isCovered =
    mirror.answer !== undefined &&
    mirror.answer !== "off" &&
    mirror.answer.confirmed &&
    ["google", "microsoft"].includes(mirror.answer.provider);
  const mailbox = answer?.enabled ? answer.mailbox : undefined;
  // The key changes when the form opens or closes and when the linked address changes, for example
  // from "false undefined" to "true undefined".
  const card = useFocusKept<HTMLElement>(`${isEntering} ${mailbox?.address}`);

  // Only an IMAP mailbox passes its servers to the form, which then opens past the lookup.
  return (
    <section
      ref={card}
      tabIndex={-1}
      aria-label="Your mailbox"
      className={styles.card}
      data-testid="member-mailbox-card"
    >
      <h3>CONNECT YOUR MAILBOX</h3>
      <p>
        Your own address sends and receives your House correspondence. Only conversations with the House are synced —
        never your other mail.
      </p>
      {isCovered ? (
        <p className={styles.quiet} data-testid="member-mailbox-mirror-note">
          Your House email appears here automatically. Nothing to connect. Connecting below is optional — it lets you
          write to the House from your own mailbox inside Zorv Qent.
        </p>
      ) : null}
      <ErrorStrip onRetry={() => void status.reload()}>{status.error}</ErrorStrip>
      <ErrorStrip>{returned.error}</ErrorStrip>
      <NoticeStrip>{returned.isConnected && mailbox?.status === "connected" ? CONNECTED : undefined}</NoticeStrip>
      <Outcome told={told} />
      {!answer && status.loading ? (
        <p role="status" className={styles.quiet}>
          READING…
        </p>
      ) : null}
      {answer && !answer.enabled ? (
        <p className={styles.quiet}>NOT AVAILABLE YET — THE HOUSE HAS NOT SWITCHED THIS ON</p>
      ) : null}
      {answer?.enabled && isEntering ? (
        <MailboxConnectForm
          initialAddress={mailbox?.address || answer.account_email}
          initialSettings={mailbox?.provider === "imap" ? mailbox.imap : undefined}
          busy={busy}
          onOAuth={(provider) => {
            setIsEntering(false);
            connect(provider);
          }}
          onDone={() => {
            setIsEntering(false);
            // The form has linked the mailbox already; act is used for the reload and the message.
            act(async () => CONNECTED);
          }}
          onCancel={() => setIsEntering(false)}
        />
      ) : null}
      {answer?.enabled && !isEntering && !mailbox ? (
        <WaysToLink
          status={answer}
          isCovered={isCovered}
          busy={busy}
          onHosted={provision}
          onConnect={connect}
          onServers={enter}
        />
      ) : null}
      {answer && mailbox && !isEntering ? (
        <LinkedMailbox
          mailbox={mailbox}
          houseAddress={answer.house_address ?? deployment.deskEmail}
          busy={busy}
          onReconnect={() => (mailbox.provider === "imap" ? enter() : connect(mailbox.provider))}
          onConnect={connect}
          onSync={() =>
            act(async () => {
              await memberMailApi.sync();
              return "Synced.";
            })
          }
          onDisconnect={() =>
            act(async () => {
              await memberMailApi.disconnect();
              return "Disconnected.";
            })
          }
          onBusiness={(enabled) =>
            act(async () => {
              await memberMailApi.businessOptIn(enabled);
              // Reached only when the request succeeded; a refusal raises nothing.
              raise("zq:business-inbox-changed");
              return enabled ? "Business inbox on — your mailbox now opens inside Zorv Qent." : "Business inbox off.";
            })
          }
        />
      ) : null}
    </section>
  );
}
