/*
 * Turns an email address into a linked mailbox in two steps. A lookup of the address sets found,
 * which decides what stands below the address: nothing, a consent button for another route, or the
 * server, username and password fields. Connecting then sends those fields and calls onDone once
 * the request has succeeded. Editing the address drops both the lookup and the password, which
 * leads back to the first step. A mailbox with initial settings starts at the second step.
 */
import { useState } from "react";
import { Outcome } from "../../../session/actions/Outcome";
import { useAction } from "../../../session/actions/useAction";
import { SelectField, TextField } from "../../../ui/fields/Field";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import { IMAP_PORTS, MAIL_PORT_SECURITY, SMTP_PORTS } from "../mailLabels";
import styles from "./mailbox.module.css";
import { type ImapDiscovery, type MailServers, memberMailApi } from "./memberMailApi";

interface ServerFieldsProps {
  name: string;
  host: string;
  port: number;
  /**
   * Each port must be a key of MAIL_PORT_SECURITY, since its label is looked up there.
   */
  ports: readonly (keyof typeof MAIL_PORT_SECURITY)[];
  /**
   * Gets host and port together even when one of them changed, so the parent can replace the whole
   * server.
   */
  onChange: (server: { host: string; port: number }) => void;
}

function ServerFields({ name, host, port, ports, onChange }: ServerFieldsProps) {
  return (
    <div className={styles.server}>
      <TextField
        label={`${name} server`}
        autoComplete="off"
        spellCheck={false}
        value={host}
        onChange={({ target }) => onChange({ host: target.value, port })}
      />
      <SelectField
        label={`${name} port`}
        value={String(port)}
        options={ports.map((each) => ({ value: String(each), label: `${each} · ${MAIL_PORT_SECURITY[each]}` }))}
        onChange={({ target }) => onChange({ host, port: Number(target.value) })}
      />
    </div>
  );
}

interface MailboxConnectFormProps {
  /**
   * Seeds address and username at mount only; a later value does not reach the fields.
   */
  initialAddress: string;
  /** Those of a mailbox that is linked already. */
  initialSettings?: MailServers;
  /** The provider asks for consent in place of a password. */
  onOAuth: (provider: string) => void;
  onDone: () => void;
  onCancel: () => void;
  /** The card around it is at work. */
  busy: boolean;
}

/**
 * A port outside the list gives way to the first one, as the select has no option for it: with 465
 * first, a discovered 2525 becomes 465. The tuple type demands at least one port, so ports[0] is a
 * number.
 */
const serverIn = (ports: readonly [number, ...number[]], server?: MailServers["imap"]) => ({
  host: server?.host ?? "",
  port: ports.find((port) => port === server?.port) ?? ports[0],
});
const filled = (servers?: Partial<MailServers>) => ({
  imap: serverIn(IMAP_PORTS, servers?.imap),
  smtp: serverIn(SMTP_PORTS, servers?.smtp),
});

/** Links any mailbox by its servers. The password is in the page until it is sent, and nowhere else. */
export function MailboxConnectForm(props: MailboxConnectFormProps) {
  const { initialAddress, initialSettings, onOAuth, onDone, onCancel } = props;
  const [address, setAddress] = useState(initialAddress);
  const [username, setUsername] = useState(initialAddress);
  const [password, setPassword] = useState("");
  const [servers, setServers] = useState(() => filled(initialSettings));
  // A linked mailbox counts as looked up, so its servers show at once; without settings this is
  // undefined and the form begins with the lookup.
  const [found, setFound] = useState<Pick<ImapDiscovery, "route" | "reason" | "complete"> | undefined>(
    initialSettings && { route: "imap", reason: "", complete: true },
  );
  const action = useAction();
  const busy = props.busy || action.busy;
  const { imap, smtp } = servers;
  // The password is not trimmed, here or in the request, because spaces may be part of it.
  const isReady = Boolean(imap.host.trim() && smtp.host.trim() && username.trim() && password);

  const find = () =>
    action.run(async () => {
      const result = await memberMailApi.discoverImap(address.trim());
      // Stored before the route is checked, because the consent button and its reason are drawn
      // from it too.
      setFound(result);
      if (result.route !== "imap") return undefined;
      setServers(filled(result));
      // A lookup that names no username falls back to the whole address.
      setUsername(result.username || address.trim());
      return undefined;
    }, "Looking up your provider failed.");
  const connect = () => {
    const trimmed = ({ host, port }: typeof imap) => ({ host: host.trim(), port });
    const request = { address: address.trim(), username: username.trim(), password };
    // The field empties before the answer comes, so a refused password has to be typed again; the
    // request already holds its own copy.
    setPassword("");
    action.run(async () => {
      await memberMailApi.connectImap({ ...request, imap: trimmed(imap), smtp: trimmed(smtp) });
      onDone();
      return undefined;
    }, "The House could not sign in to your mailbox.");
  };

  // FIND SETTINGS is the submit button only until something is found. After that it is a plain
  // button that looks up again, and on the IMAP route CONNECT takes over the submit.
  return (
    <form
      className={styles.form}
      onSubmit={(event) => {
        event.preventDefault();
        if (busy) return;
        // Enter does what the step calls for: look up, then connect. On a consent route it does
        // nothing.
        if (!found) {
          if (address.trim()) find();
        } else if (found.route === "imap" && isReady) connect();
      }}
    >
      <h3>OTHER EMAIL (IMAP)</h3>
      <TextField
        label="Your email address"
        type="email"
        autoComplete="email"
        focusOnOpen
        value={address}
        onChange={({ target }) => {
          setAddress(target.value);
          setFound(undefined);
          // It belongs to the address before.
          setPassword("");
        }}
      />
      {found && found.route !== "imap" ? (
        <>
          <p>{found.reason}</p>
          <PortalButton primary disabled={busy} onClick={() => onOAuth(found.route)}>
            {found.route === "google" ? "CONNECT GOOGLE" : "CONNECT MICROSOFT"}
          </PortalButton>
        </>
      ) : null}
      {found?.route === "imap" ? (
        <>
          {found.complete ? null : (
            <p>We could not find all of your provider's settings. Enter them from your provider's help page.</p>
          )}
          <ServerFields
            {...imap}
            name="Incoming (IMAP)"
            ports={IMAP_PORTS}
            onChange={(server) => setServers({ ...servers, imap: server })}
          />
          <ServerFields
            {...smtp}
            name="Outgoing (SMTP)"
            ports={SMTP_PORTS}
            onChange={(server) => setServers({ ...servers, smtp: server })}
          />
          <TextField
            label="Username"
            autoComplete="username"
            spellCheck={false}
            value={username}
            onChange={({ target }) => setUsername(target.value)}
          />
          <TextField
            label="Password or app password"
            type="password"
            autoComplete="new-password"
            value={password}
            onChange={({ target }) => setPassword(target.value)}
          />
          <p className={styles.quiet}>
            Use an app password if your provider requires one. The House signs in once to check it, then keeps it
            encrypted — only conversations with the House are copied, never your other mail.
          </p>
        </>
      ) : null}
      <Outcome told={action.told} />
      <div className={styles.actions}>
        <PortalButton disabled={busy} onClick={onCancel}>
          CANCEL
        </PortalButton>
        <PortalButton
          type={found ? "button" : "submit"}
          primary={!found}
          disabled={busy || !address.trim()}
          onClick={found && find}
        >
          FIND SETTINGS
        </PortalButton>
        {found?.route === "imap" ? (
          <PortalButton type="submit" primary disabled={busy || !isReady}>
            {busy ? "CHECKING…" : "CONNECT"}
          </PortalButton>
        ) : null}
      </div>
    </form>
  );
}
