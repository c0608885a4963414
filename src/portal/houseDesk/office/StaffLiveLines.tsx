/*
 * Lets staff read and write in the clients' support and deal lines, and record a client's
 * instruction on a quote. `StaffLiveLines` orders the threads, finds each one's deal and client,
 * and keeps the unsent text by line. `Line` follows the list of message ids in that thread's
 * store, while each `Said` follows its own message. A quote card leads to `Quote`, whose button
 * opens the modal held by `Line`, and from there `acceptQuote` changes the deal.
 */
import { type FormEvent, useCallback, useState, useSyncExternalStore } from "react";
import { MessageThread } from "../../../chat/thread/MessageThread";
import { dateWriter } from "../../../ui/formats/houseTime";
import { deviceAedText } from "../../../ui/formats/moneyText";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import { StatusChip } from "../../../ui/primitives/StatusChip";
import { isNarrowWindow } from "../../../ui/window/useNarrowWindow";
import { isMember, type ThreadMessages } from "../../../workspace/conversation/threadMessages";
import { DefaultMasterRailRow } from "../../../workspace/registerBook/DefaultMasterRailRow";
import { MasterDetailBookShell } from "../../../workspace/registerBook/MasterDetailBookShell";
import type { ConciergeThread } from "../../state/terminalRecords";
import type { BookRecord, DeskDeal } from "../bookRecords";
import { acceptQuote } from "../deals/dealActions";
import { dealState } from "../deals/deskDeals";
import { InstructionModal } from "../deals/InstructionModal";
import type { DeskBook } from "../deskBook";
import { DESK_OFFICER_NAME } from "../seedStore";
import { useBook, useWritten } from "../useBook";
import styles from "./office.module.css";
import { writeToClient } from "./officeActions";

const clock = dateWriter("en-GB", { hour: "2-digit", minute: "2-digit" });

const dealOfLine = ({ deals }: Pick<BookRecord, "deals">, { dealRef }: ConciergeThread) =>
  deals.find(({ id }) => id === dealRef);

/** Where the House's people write to their clients by name. `asked` names the client whose line opens first. */
export function StaffLiveLines({ book, asked }: { book: DeskBook; asked?: string }) {
  const threads = useBook(book, (record) => record.threads);
  const deals = useBook(book, (record) => record.deals);
  const clients = useBook(book, (record) => record.clients);
  const support = threads.filter(({ kind }) => kind === "support");
  // A deal thread whose deal isn't in the book is left out, so each line under the deal heading
  // has a deal to show.
  const dealLines = threads.filter((thread) => thread.kind === "deal" && dealOfLine({ deals }, thread));
  // Support has to come first, because the headings are placed by row index. With two support
  // lines and three deal lines they stand above rows 0 and 2; with no support lines, "DEAL LINES"
  // stands above row 0.
  const lines = [...support, ...dealLines];
  const [chosenId, choose] = useState<string | null>(() => {
    // The last of the client's deal lines wins, and it opens on a narrow window too, since it was
    // asked for.
    const theirs = dealLines.findLast(({ clientId }) => clientId === asked);
    // On a phone a line would hide all others.
    const first = isNarrowWindow() ? undefined : (dealLines[0] ?? support[0]);
    return (theirs ?? first)?.id ?? null;
  });
  // What is typed belongs to its line.
  const [typed, setTyped] = useWritten<Readonly<Record<string, string>>>(book, "lines", {});
  // A client the book doesn't know is shown by id.
  const nameOf = (clientId: string) => clients.find(({ id }) => id === clientId)?.name ?? clientId;
  const line = lines.find(({ id }) => id === chosenId);
  // Looked up on each render, so the open line follows its deal as the state or quote changes.
  const deal = line && dealOfLine({ deals }, line);
  return (
    <MasterDetailBookShell
      title="Live lines · all clients"
      items={lines.map((thread) => {
        // A deal line is titled by its asset with the client beneath, and a support line by the
        // client alone.
        const about = dealOfLine({ deals }, thread);
        const state = about && dealState(about.state);
        return {
          id: thread.id,
          name: about ? about.asset.title : nameOf(thread.clientId),
          ref: about?.id,
          subtitle: about ? nameOf(thread.clientId) : undefined,
          badge: state?.label ?? "SUPPORT",
          badgeTone: state?.tone ?? "dim",
        };
      })}
      selectedId={line?.id ?? null}
      onSelectItem={choose}
      renderRow={(item, row) => (
        <>
          {row.index === 0 && support.length > 0 ? <h3 className={styles.kind}>SUPPORT</h3> : null}
          {row.index === support.length ? <h3 className={styles.kind}>DEAL LINES</h3> : null}
          <DefaultMasterRailRow item={item} {...row} />
        </>
      )}
      backLabel="← Live lines"
      renderDossier={() =>
        line && (
          <Line
            key={line.id}
            book={book}
            line={line}
            deal={deal}
            client={nameOf(line.clientId)}
            text={typed[line.id] ?? ""}
            onType={(text) => setTyped((now) => ({ ...now, [line.id]: text }))}
          />
        )
      }
    />
  );
}

interface LineProps {
  book: DeskBook;
  line: ConciergeThread;
  deal: DeskDeal | undefined;
  client: string;
  /**
   * Held by the parent under the line's id. `Line` is mounted anew for each line, and would lose
   * the text if it kept it itself.
   */
  text: string;
  onType: (text: string) => void;
}

function Line({ book, line, deal, client, text, onType }: LineProps) {
  const messages = book.messagesOf(line.id);
  // Both functions are passed bare, so they must work without their object. `ids` must return the
  // same array until the list changes, or React would take each call for a change and render
  // again.
  const ids = useSyncExternalStore(messages.onList, messages.ids);
  // One modal serves the whole line, whichever quote card asks for it.
  const [isInstructing, setInstructing] = useState(false);
  // Typing renders `Line` again at each key. The callback keeps the row function the same
  // meanwhile, so long as the messages, client and deal are the same.
  const row = useCallback(
    (id: string) => (
      <Said messages={messages} id={id} client={client} deal={deal} onInstruct={() => setInstructing(true)} />
    ),
    [messages, client, deal],
  );
  const send = (event: FormEvent) => {
    event.preventDefault();
    // Spaces alone are not sent, and stay in the field.
    if (!text.trim()) return;
    writeToClient(book, line.id, text.trim());
    onType("");
  };
  return (
    <section aria-label={client} className={styles.line}>
      <header className={styles.head}>
        <h3>{deal ? `${deal.id} · ${client}` : `Support · ${client}`}</h3>
        <StatusChip tone="dim">STAFF SPEAKS AS A NAMED HUMAN</StatusChip>
      </header>
      <MessageThread ids={ids} newestOwn={ids.at(-1)} isTalk row={row} />
      <form className={styles.write} onSubmit={send}>
        <input
          aria-label="Message"
          value={text}
          placeholder={`Write to the client as ${DESK_OFFICER_NAME} · The Desk — attributed and on the record`}
          onChange={({ target }) => onType(target.value)}
        />
        <PortalButton primary small type="submit" disabled={!text.trim()}>
          Send as Desk
        </PortalButton>
      </form>
      {isInstructing && deal ? (
        <InstructionModal
          deal={deal}
          onInstruct={() => acceptQuote(book, deal.id)}
          onClose={() => setInstructing(false)}
        />
      ) : null}
    </section>
  );
}

interface SaidProps {
  messages: ThreadMessages;
  id: string;
  client: string;
  deal: DeskDeal | undefined;
  onInstruct: () => void;
}

function Said({ messages, id, client, deal, onInstruct }: SaidProps) {
  // Subscribes to this one message, so a change to its text needn't draw the whole thread again.
  // `get` must return the same object until the message changes.
  const message = useSyncExternalStore(
    (changed) => messages.onMessage(id, changed),
    () => messages.get(id),
  );
  // An id may be listed while its message isn't there; such a row stays empty.
  if (!message) return null;
  const isClient = isMember(message);
  // Whatever is neither from the client nor from staff is shown as the deal agent's. Staff and
  // agent both get `data-mine`, as both speak for the House.
  const speaker = isClient ? client : message.who === "staff" ? message.staffName : "DEAL AGENT";
  // The quote card in a message is only a sign to show one. The figures come from the deal, so two
  // quote cards in a line show the same current quote.
  return (
    <div className={styles.said} data-mine={!isClient || undefined} data-message={id}>
      <p className={styles.who}>
        {speaker} · {clock(new Date(message.ts ?? 0))}
      </p>
      <p className={styles.words}>{message.text}</p>
      {message.card?.type === "quote" && deal?.quote ? <Quote deal={deal} onInstruct={onInstruct} /> : null}
    </div>
  );
}

/** The House's figure, as its client has it. */
function Quote({ deal: { quote, state }, onInstruct }: Pick<SaidProps, "onInstruct"> & { deal: DeskDeal }) {
  // The caller has checked this, but the type of `deal` doesn't carry it, and the lines below need
  // a quote that is there.
  if (!quote) return null;
  return (
    <div className={styles.quote}>
      <dl>
        {quote.lines.map(([label, aed]) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd>{deviceAedText(aed)}</dd>
          </div>
        ))}
        <div className={styles.all}>
          <dt>All-in</dt>
          <dd>{deviceAedText(quote.total)}</dd>
        </div>
      </dl>
      {/* Accepted once more, every gate would close again. */}
      {state === "quote_confirmed" ? (
        <PortalButton small onClick={onInstruct}>
          Record their instruction
        </PortalButton>
      ) : null}
    </div>
  );
}
