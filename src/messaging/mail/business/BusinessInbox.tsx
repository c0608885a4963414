/*
 * Shows the member's own mailbox: folders, search, a list that grows page by page, and beside it
 * the letter being read or written. The folder list is read first; the chosen folder and the
 * applied search then key the first page, and older pages are kept apart and tied to the very
 * answer they continue. Readings pass through `watched`, so a refusal of the mailbox closes the
 * whole view wherever it occurs. Marks and moves show in the list at once, without waiting for a
 * new reading.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { Outcome } from "../../../session/actions/Outcome";
import { useAction } from "../../../session/actions/useAction";
import { hearReturn } from "../../../session/loading/houseReading";
import { useLoaded } from "../../../session/loading/useLoaded";
import { deployment } from "../../../shell/deploymentSettings";
import { TextField } from "../../../ui/fields/Field";
import { useFocusKept } from "../../../ui/focus/useFocusKept";
import { useOpenedRecord } from "../../../ui/lists/useOpenedRecord";
import { PanelHead } from "../../../ui/panels/PanelHead";
import { ErrorStrip, NoticeStrip } from "../../../ui/primitives/ErrorStrip";
import { ExternalLink } from "../../../ui/primitives/ExternalLink";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import { SignGlyph } from "../../../ui/primitives/SignGlyph";
import { WordButton } from "../../../ui/primitives/WordButton";
import { classNames } from "../../../ui/styles/classNames";
import mail from "../mail.module.css";
import { BusinessCompose } from "./BusinessCompose";
import styles from "./BusinessInbox.module.css";
import { BusinessMessageReader } from "./BusinessMessageReader";
import { useMailDraft } from "./businessDrafts";
import { type BusinessRow, businessInboxApi } from "./businessInboxApi";
import { formatInboxTime, senderLabel, webMailOf, whyClosed } from "./businessMail";

const TITLE = "BUSINESS INBOX · YOUR OWN MAILBOX";
const UNREADABLE = "The mailbox could not be read.";
/**
 * Shared by the folders and the first page, so that both answer to the same event and fail with
 * the same words.
 */
const CHANGED = { otherwise: UNREADABLE, events: ["zq:business-inbox-changed"] } as const;

const aboutMailbox = (provider: string) =>
  provider === "zazadude"
    ? `Dedicated @${deployment.hostedMailDomain} Business Inbox — isolated strictly to your seat and organisation; House staff cannot read it through Zorv Qent (an attachment you save to your Vault becomes a Vault document).`
    : "Read live from your mailbox. Zorv Qent keeps no copy and the House cannot read it — unless you save an attachment to your Vault, where it becomes a Vault document like any other.";

interface RowProps {
  row: BusinessRow;
  isOpen: boolean;
  onOpen: () => void;
}

/**
 * `unread` arrives with the member's latest mark already worked in, so the row needs no state of
 * its own.
 */
function Row({ row: { from, subject, snippet, date, unread, hasAttachments }, isOpen, onOpen }: RowProps) {
  return (
    <li>
      <button
        type="button"
        aria-current={isOpen || undefined}
        className={unread ? styles.unread : undefined}
        onClick={onOpen}
      >
        <span className={styles.sender}>
          <span>
            {unread ? (
              <span role="img" aria-label="Unread">
                {"● "}
              </span>
            ) : null}
            {senderLabel(from)}
          </span>
          <small>
            {hasAttachments ? <SignGlyph sign="clip" /> : null} {formatInboxTime(date)}
          </small>
        </span>
        <b>{subject || "No subject"}</b>
        <small className={styles.snippet}>{snippet}</small>
      </button>
    </li>
  );
}

/** Beyond the first page, which may have been read again since, and what was marked in it or has left it. */
interface Further {
  /**
   * The first page's answer that the rest belongs to. It is compared by identity and not looked
   * into, hence `unknown`.
   */
  after?: unknown;
  messages: readonly BusinessRow[];
  /**
   * The cursor for the next older page; without one there is no OLDER button.
   */
  next?: string;
  /**
   * By letter id, true for unread. An id that is missing leaves the row's own value standing.
   */
  marked: Readonly<Record<string, boolean>>;
  /**
   * The letter just moved away, hidden until a new first page arrives.
   */
  gone?: string;
}

const NOTHING_FURTHER: Further = { messages: [], marked: {} };

/** All of the member's own business mail: folders, search, letters and answers. */
export function BusinessInbox() {
  // Undefined while the inbox is open, an empty text when nothing at all is to be shown, and
  // otherwise the words that take the place of the mailbox.
  const [closed, setClosed] = useState<string>();
  // Looks at a failure on its way through and throws it on, so the reader, the list or OLDER can
  // still show it. The comma in `<Answer,>` keeps the type parameter from being parsed as a JSX
  // tag.
  const watched = async <Answer,>(reading: Promise<Answer>): Promise<Answer> => {
    try {
      return await reading;
    } catch (failure) {
      const why = whyClosed(failure);
      // Tested against undefined and not for truth, because an empty text is an answer too: it
      // hides the inbox.
      if (why !== undefined) setClosed(why);
      throw failure;
    }
  };

  const mailbox = useLoaded(
    "folders",
    async () => {
      const answer = await watched(businessInboxApi.folders());
      // The way back: once the folders can be read again, an earlier closure is lifted.
      setClosed(undefined);
      return answer;
    },
    CHANGED,
  );
  const folders = mailbox.answer?.folders ?? [];
  const [chosen, setChosen] = useState<string>();
  // A chosen folder that has vanished from the list falls back to the inbox by role, and failing
  // that to the first folder. With no folders at all, no page is read.
  const current = folders.find(({ id }) => id === chosen) ?? folders.find(({ role }) => role === "inbox") ?? folders[0];
  const folder = current?.id ?? "";

  const [typed, setTyped] = useState("");
  // What was submitted, as against what is being typed. The list is keyed by this one, so typing
  // alone starts no search.
  const [applied, setApplied] = useState("");
  // CLEAR disappears as soon as it has worked; the form is there to take the focus it leaves
  // behind.
  const search = useFocusKept<HTMLFormElement>(applied);
  const readPage = (cursor?: string) =>
    watched(applied ? businessInboxApi.search(applied, folder, cursor) : businessInboxApi.messages(folder, cursor));
  // JSON keeps the two parts apart whatever characters they hold, as in `["inbox","roof"]`. An
  // answer belongs to its key, so one that comes late for another folder doesn't show here.
  const first = useLoaded(current ? JSON.stringify([folder, applied]) : null, () => readPage(), CHANGED);
  const [kept, setKept] = useState(NOTHING_FURTHER);
  // Decides at each use whether the kept pages still fit. Say page A ended with cursor c1 and
  // OLDER added a page with c2: once A is read again as B, the identity differs, so older rows and
  // marks drop out and the cursor is B's own.
  const of = (further: Further): Further =>
    further.after === first.answer ? further : { ...NOTHING_FURTHER, after: first.answer, next: first.answer?.next };
  const further = of(kept);
  const rows = [...(first.answer?.messages ?? []), ...further.messages]
    .filter(({ id }) => id !== further.gone)
    .map((row) => ({ ...row, unread: further.marked[row.id] ?? row.unread }));
  const older = useAction();
  const readOlder = () =>
    older.run(async () => {
      // Cursor, folder and search are those of the render in which OLDER was clicked.
      const page = await readPage(further.next);
      setKept((now) => {
        // `of` is from that same render. If the first page has been read anew meanwhile, this
        // result carries the old answer and is left out at the next render, so pages of two lists
        // don't mix.
        const before = of(now);
        return { ...before, messages: [...before.messages, ...page.messages], next: page.next };
      });
      return undefined;
    }, UNREADABLE);

  const [note, setNote] = useState("");
  // Held here and not in the form, so a new letter survives while the member reads others.
  const draft = useMailDraft();
  const { opened, open, close, back, list, record } = useOpenedRecord<{ id: string; isNew?: boolean }>({
    besideFrom: 900,
  });
  // Both, because a moved or sent letter can change the folders' counts as well as the rows.
  const refresh = () => {
    void mailbox.reload();
    void first.reload();
  };
  // Read again, the list begins anew: whoever has gone far back in it stays there.
  const readNew = useEffectEvent(() => (further.messages.length > 0 ? void mailbox.reload() : refresh()));
  // Subscribes once; the effect event still sees the current pages. What `hearReturn` gives back
  // serves as the cleanup.
  useEffect(() => hearReturn(() => readNew()), []);
  // The one way to another list. A folder click passes an empty search and so ends the running
  // one, while a search passes no folder and stays in the present one. The open letter is closed,
  // as it belongs to the list being left.
  const show = (next: { folder?: string; search: string }) => {
    if (next.folder) setChosen(next.folder);
    setApplied(next.search);
    setTyped(next.search);
    setNote("");
    older.clear();
    close();
  };
  const compose = () => {
    setNote("");
    // An unfinished letter keeps its kind and its words; COMPOSE then takes it up again instead of
    // starting over.
    if (!draft.entry.kind) draft.edit({ kind: "new" });
    open({ id: "new", isNew: true });
  };

  // Comes after the hooks, which React needs to be called in the same order on each render.
  if (closed === "") return null;
  const webMail = mailbox.answer && webMailOf(mailbox.answer);
  return (
    <section aria-label={TITLE} className={styles.inbox} data-testid="business-inbox">
      <PanelHead title={TITLE} note={mailbox.answer?.address}>
        {webMail ? <ExternalLink href={webMail.link}>OPEN IN {webMail.service}</ExternalLink> : null}
      </PanelHead>
      {closed ? (
        <p className={styles.about} data-testid="business-inbox-blocked">
          {closed}
        </p>
      ) : (
        <>
          {mailbox.answer ? (
            <p className={styles.about} data-testid="business-inbox-note">
              {aboutMailbox(mailbox.answer.provider)}
            </p>
          ) : null}
          <ErrorStrip onRetry={() => void mailbox.reload()}>{mailbox.error}</ErrorStrip>
          <div className={styles.told}>
            <NoticeStrip onDismiss={() => setNote("")}>{note}</NoticeStrip>
          </div>
          {mailbox.loading && !mailbox.answer ? <p role="status">READING…</p> : null}
          {mailbox.answer ? (
            <div className={classNames(mail.panes, styles.panes)}>
              <div ref={list} className={styles.listing}>
                <nav aria-label="Folders" className={styles.folders}>
                  <PortalButton small primary data-testid="business-inbox-compose" onClick={compose}>
                    COMPOSE
                  </PortalButton>
                  {folders.map(({ id, name, unread }) => (
                    <button
                      key={id}
                      type="button"
                      aria-current={id === folder || undefined}
                      onClick={() => show({ folder: id, search: "" })}
                    >
                      {name} {unread > 0 ? <small>{unread}</small> : null}
                    </button>
                  ))}
                </nav>
                <div className={mail.list} data-testid="business-inbox-list">
                  <form
                    ref={search}
                    tabIndex={-1}
                    className={styles.search}
                    onSubmit={(event) => {
                      // Without this the browser would submit the form itself and load the page
                      // anew.
                      event.preventDefault();
                      if (typed.trim()) show({ search: typed.trim() });
                    }}
                  >
                    <TextField
                      type="search"
                      label="Search this mailbox"
                      labelHidden
                      placeholder="Search this mailbox"
                      maxLength={120}
                      value={typed}
                      onChange={({ target }) => setTyped(target.value)}
                    />
                    <PortalButton small type="submit" disabled={!typed.trim()}>
                      SEARCH
                    </PortalButton>
                    {applied ? <WordButton onClick={() => show({ search: "" })}>CLEAR</WordButton> : null}
                  </form>
                  <ErrorStrip onRetry={() => void first.reload()}>{first.error}</ErrorStrip>
                  <p role="status" className={rows.length > 0 ? styles.silent : mail.none}>
                    {first.loading && !first.answer ? "READING…" : null}
                    {first.answer && rows.length === 0 ? (applied ? "NOTHING MATCHES" : "NO MESSAGES HERE") : null}
                  </p>
                  <ul>
                    {rows.map((row) => (
                      <Row
                        key={row.id}
                        row={row}
                        isOpen={opened?.id === row.id}
                        onOpen={() => {
                          setNote("");
                          // The new id is also the reader's key, so a reader is built afresh for
                          // each letter and carries nothing over.
                          open({ id: row.id });
                        }}
                      />
                    ))}
                  </ul>
                  <Outcome told={older.told} />
                  {further.next && !first.loading ? (
                    <WordButton disabled={older.busy} onClick={readOlder}>
                      OLDER
                    </WordButton>
                  ) : null}
                </div>
              </div>
              <div ref={record} className={mail.record}>
                {opened?.isNew ? (
                  <BusinessCompose
                    draft={draft}
                    provider={mailbox.answer.provider}
                    onBack={back}
                    onClose={back}
                    onSent={refresh}
                  />
                ) : opened ? (
                  <BusinessMessageReader
                    key={opened.id}
                    id={opened.id}
                    mailbox={mailbox.answer}
                    folder={folder}
                    read={() => watched(businessInboxApi.message(opened.id))}
                    onBack={back}
                    onMarked={(isRead) => {
                      setKept((now) => {
                        const before = of(now);
                        // Turned round: the reader reports read, the list keeps unread. Building
                        // on `of(now)` ties the mark to the present first page.
                        return { ...before, marked: { ...before.marked, [opened.id]: !isRead } };
                      });
                      // The counts alone are read again. Reading the first page too would drop the
                      // older pages the member may be standing in.
                      void mailbox.reload();
                    }}
                    onMoved={(told) => {
                      setNote(told);
                      // At once: the focus would go back to a row that is about to leave.
                      setKept((now) => ({ ...of(now), gone: opened.id }));
                      // The row is hidden by now, and the reading that follows replaces the first
                      // page, which ends the need for `gone`.
                      back();
                      refresh();
                    }}
                    onSent={refresh}
                  />
                ) : null}
              </div>
            </div>
          ) : null}
        </>
      )}
    </section>
  );
}
