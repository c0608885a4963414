/*
 * Gathers a client's deal rooms, invitations, sales and conversations into one page that says what
 * waits for them and what is under way. The lists load independently, and briefingOf sorts
 * whatever has arrived into the groups that the sections and counters show. A section with nothing
 * in it is left out, while a list that failed brings up a strip with a retry. Notices are read on
 * their own and appear further down. The ways out of the page come from wayTo, whose results serve
 * directly as click handlers.
 */
import type { ReactNode } from "react";
import { clientDisposals, clientInvitations, clientRooms } from "../../mandates/records/clientLists";
import { HouseAppointments } from "../../market/calendar/HouseAppointments";
import { MarketPulse } from "../../market/pulse/MarketPulse";
import { memberConversations, OWN } from "../../messaging/conversations/conversationList";
import type { ClientProfile } from "../../session/clientProfile";
import { useHouseRecords } from "../../session/loading/houseRecords";
import { raise } from "../../shell/houseEvents";
import { formatIsoDay } from "../../ui/formats/houseTime";
import { unitLabel } from "../../ui/formats/propertyText";
import { LazyPart } from "../../ui/lazy/LazyPart";
import { lazyView } from "../../ui/lazy/lazyView";
import { Part } from "../../ui/panels/Part";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { FactLine, factLine } from "../../ui/primitives/FactLine";
import { OrnamentDivider } from "../../ui/primitives/OrnamentDivider";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { SignGlyph } from "../../ui/primitives/SignGlyph";
import { StatusChip } from "../../ui/primitives/StatusChip";
import { humanizeStatus } from "../../ui/records/statusLabels";
import { VaultThumb } from "../../vault/media/VaultThumb";
import { docApi } from "../../vault/sharedDocApi";
import type { WayTo } from "../navigation/useWayTo";
import { useVoiceLines } from "../state/useVoiceLines";
import { briefingLine, briefingOf, greetingName } from "./briefingLists";
import styles from "./ClientBriefing.module.css";
import { noticeTime, useClientNotices } from "./clientNotices";

/**
 * The import sits inside a function, so the voice code isn't loaded together with this page. The
 * component is a named export and has to be picked out of the module.
 */
const TalkToQentButton = lazyView(async () => (await import("../../meetings/voice/TalkToQentButton")).TalkToQentButton);

/**
 * The first three in the order in which they arrive; the button "All notices" leads to the rest.
 */
const SHOWN_NOTICES = 3;
/**
 * Counted in UTF-16 units, as slice does. A body of 200 is cut to its first 140 here, while
 * ClientNoticesPanel prints it whole.
 */
const NOTICE_LENGTH = 140;

/**
 * Joins the parts that are there: "Marina", undefined and "unit 12" give "Marina · unit 12". With
 * none it gives an empty string, which is why callers put the record's id after it with ||.
 */
const named = (...parts: (string | undefined)[]) => parts.filter(Boolean).join(" · ");

interface ClientBriefingProps {
  /**
   * Only these two fields are needed: the id reads the client's records, the name goes into the
   * greeting.
   */
  client: Pick<ClientProfile, "id" | "name">;
  /**
   * Gives a click handler for a place, with an id where one record is meant. It may give
   * undefined, so a result must be checked before it is called.
   */
  wayTo: WayTo;
}

/** The client's morning page: what waits for them, and where things stand. */
export function ClientBriefing({ client: { id, name }, wayTo }: ClientBriefingProps) {
  // Each list keeps its own answer, error and reload, so one that fails doesn't hold back the
  // others.
  const rooms = useHouseRecords(clientRooms, id, { anew: true });
  const invitations = useHouseRecords(clientInvitations, id, { anew: true });
  const disposals = useHouseRecords(clientDisposals, id, { anew: true });
  // Read under OWN and not under the client's id, unlike the other lists.
  const conversations = useHouseRecords(memberConversations, OWN);
  const notices = useClientNotices(id);
  const voiceLines = useVoiceLines();

  // Only these four decide whether the page counts as read. Notices aren't among them: they
  // neither hold back the greeting line nor bring up the error strip, and their section appears
  // once there is something to show.
  const lists = [rooms, invitations, disposals, conversations];
  // The strip's retry reloads just these, so lists that came through aren't asked for again.
  const unread = lists.filter(({ error }) => error);
  // Called on each render, also while some answers are still undefined. The groups can therefore
  // be incomplete, and isRead is what tells the greeting line so.
  const briefing = briefingOf({
    rooms: rooms.answer,
    invitations: invitations.answer,
    disposals: disposals.answer,
    conversations: conversations.answer,
  });
  // An empty list counts as read, since only undefined means that no answer has come. A list with
  // an error doesn't, even if it still holds an earlier answer. With three lists read and one
  // loading this is false.
  const isRead = lists.every(({ answer, error }) => answer !== undefined && !error);
  // Invitations (open) and rooms (awaiting) share the first section, and just one button in it is
  // primary: the first invitation or, without invitations, the first room. With two invitations
  // and one room, only the first invitation stands out. Sales come before moving rooms in the
  // second section. A sale that can be signed leads to the signatures; any other shows its state
  // and opens in the portfolio.
  const { open, awaiting, sales, messages, moving, signed } = briefing;
  // Where there is no way to the portfolio, both its tile and its counter are left out. The two
  // must go by the same value.
  const portfolio = wayTo("portfolio");
  // Goes there first and raises the event afterwards. The event is raised even if no way was
  // given.
  const toConcierge = () => {
    wayTo("concierge")?.();
    // As a panel, the briefing may cover it.
    raise("zq:panel-close");
  };

  return (
    <section aria-label="Briefing" className={styles.briefing}>
      <header className={styles.head}>
        <h2>Good day, {greetingName(name)}.</h2>
        <p role="status">{briefingLine(briefing, isRead)}</p>
      </header>
      {unread.length > 0 ? (
        <ErrorStrip onRetry={() => void Promise.all(unread.map(({ reload }) => reload()))}>
          Not everything could be read just now, so something may be missing here.
        </ErrorStrip>
      ) : null}
      <LazyPart>
        <MarketPulse />
      </LazyPart>
      <LazyPart>
        <HouseAppointments keepsRoom frame={Part} onOpenCalendar={wayTo("calendar")} />
      </LazyPart>
      <OrnamentDivider />
      <nav aria-label="Shortcuts" className={styles.tiles}>
        <button type="button" className={styles.tile} onClick={wayTo("messages")}>
          <SignGlyph sign="chat" />
          <span>
            Messages {messages > 0 ? <span className={styles.count}>{messages}</span> : null}
            <small>House correspondence</small>
          </span>
        </button>
        {portfolio ? (
          <button type="button" className={styles.tile} data-testid="briefing-open-re-intelligence" onClick={portfolio}>
            <SignGlyph sign="spark" />
            <span>
              Real Estate Intelligence & Management
              <small>DLD valuations, yields and what falls due</small>
            </span>
          </button>
        ) : null}
        <button type="button" className={styles.tile} onClick={toConcierge}>
          <SignGlyph sign="spark" />
          <span>
            Concierge
            <small>Ask the House AI</small>
          </span>
        </button>
        <LazyPart>
          <TalkToQentButton houseMode="real_estate" testId="client-home-talk-to-qent-btn" {...voiceLines} />
        </LazyPart>
      </nav>

      {open.length + awaiting.length > 0 ? (
        <Part
          title="Awaiting your decision"
          actions={
            <StatusChip plain tone="amber">
              ACTION
            </StatusChip>
          }
        >
          <ul className={styles.rows}>
            {open.map(({ id: invitation, expiry, picture, project }, at) => (
              <Row
                key={invitation}
                picture={
                  picture ? (
                    <VaultThumb
                      api={docApi}
                      nodeId={picture}
                      name={project || "Private opportunity"}
                      height={64}
                      onOpen={wayTo("invitations", invitation)}
                    />
                  ) : null
                }
                title={project || "Private opportunity"}
                facts={[invitation, "private invitation", expiry && `valid to ${formatIsoDay(expiry)}`]}
              >
                <PortalButton small primary={at === 0} onClick={wayTo("invitations", invitation)}>
                  Review invitation
                </PortalButton>
              </Row>
            ))}
            {awaiting.map(({ id: room, project, community, unit_no, status, status_label }, at) => (
              <Row
                key={room}
                title={named(project, community) || room}
                facts={[room, unitLabel(unit_no), status_label ?? status]}
              >
                <PortalButton small primary={at === 0 && open.length === 0} onClick={wayTo("deals", room)}>
                  Open deal room
                </PortalButton>
              </Row>
            ))}
          </ul>
        </Part>
      ) : null}

      {moving.length + sales.length > 0 ? (
        <Part title="In motion · where things stand">
          <ul className={styles.rows}>
            {sales.map((sale) => (
              <Row
                key={sale.id}
                title={named(sale.community, sale.building, sale.unit_no && `unit ${sale.unit_no}`) || sale.id}
                facts={["Selling through the House", sale.id]}
                note={sale.next_step}
              >
                {sale.signable ? (
                  <PortalButton small onClick={wayTo("signatures")}>
                    SIGN THE MANDATE
                  </PortalButton>
                ) : (
                  <>
                    <StatusChip plain tone="dim">
                      {sale.awaiting_signature ? "WITH HOUSE COMPLIANCE" : humanizeStatus(sale.status)}
                    </StatusChip>
                    <PortalButton small onClick={wayTo("portfolio", sale.id)}>
                      Open
                    </PortalButton>
                  </>
                )}
              </Row>
            ))}
            {moving.map(({ id: room, project, community, unit_no, status, status_label }) => (
              <Row key={room} title={named(project, community) || room} facts={[room, unitLabel(unit_no)]}>
                <StatusChip plain tone="dim">
                  {(status_label ?? humanizeStatus(status)).toUpperCase()}
                </StatusChip>
                <PortalButton small onClick={wayTo("deals", room)}>
                  Open
                </PortalButton>
              </Row>
            ))}
          </ul>
        </Part>
      ) : null}

      {notices.answer?.length ? (
        <Part
          title="From the House"
          actions={
            <PortalButton small onClick={wayTo("notices")}>
              All notices
            </PortalButton>
          }
        >
          <ul className={styles.rows}>
            {notices.answer.slice(0, SHOWN_NOTICES).map(({ id: notice, title, body, ts }, at) => (
              <Row key={notice || at} title={title} facts={[noticeTime(ts)]} note={body?.slice(0, NOTICE_LENGTH)} />
            ))}
          </ul>
        </Part>
      ) : null}

      <div className={styles.counters}>
        <Counter title="Open invitations" count={invitations.answer && open.length} onClick={wayTo("invitations")} />
        <Counter title="Deals in motion" count={rooms.answer && moving.length} onClick={wayTo("deals")} />
        {portfolio ? (
          <Counter title="Portfolio · signed" count={rooms.answer && signed.length} onClick={portfolio} />
        ) : null}
      </div>
    </section>
  );
}

/**
 * What one line of a list can show. Everything but the title is optional, so invitations, rooms,
 * sales and notices can share it.
 */
interface RowProps {
  /**
   * Must not be left empty by the caller, as nothing here fills in for it; rooms and sales fall
   * back to their id.
   */
  title: string;
  picture?: ReactNode;
  /**
   * Entries may be undefined, so a caller can write a fact as a condition, such as an expiry that
   * only some invitations have.
   */
  facts?: readonly (string | undefined)[];
  /**
   * Without it, or with an empty text, no paragraph is drawn.
   */
  note?: string;
  /** How it stands, and the way to it. */
  children?: ReactNode;
}

/**
 * Gives a list item, so it belongs directly in a ul. Picture, facts, note and buttons get their
 * box only when they are given, which keeps empty boxes out of the layout. An array of facts
 * always gets its paragraph, even when its entries are empty.
 */
const Row = ({ title, picture, facts, note, children }: RowProps) => (
  <li className={styles.row}>
    {picture ? <div className={styles.picture}>{picture}</div> : null}
    <div className={styles.words}>
      <h4>{title}</h4>
      {facts ? (
        <p className={styles.facts}>
          <FactLine>{factLine(facts)}</FactLine>
        </p>
      ) : null}
      {note ? <p className={styles.note}>{note}</p> : null}
    </div>
    {children ? <div className={styles.ways}>{children}</div> : null}
  </li>
);

/**
 * One figure at the foot of the page, which is at the same time a button to the list behind it.
 */
interface CounterProps {
  title: string;
  /** None until its list has been read. */
  count?: number;
  /**
   * Comes from wayTo and may be undefined; the figure is shown all the same.
   */
  onClick?: () => void;
}

/**
 * Uses ?? and not ||, so that a true 0 is shown as 0 and only an unread list as a dash. Callers
 * pass the answer && the length: an empty list that has been read is truthy and gives 0, an unread
 * one gives undefined.
 */
const Counter = ({ title, count, onClick }: CounterProps) => (
  <button type="button" className={styles.counter} onClick={onClick}>
    <span>{title} →</span>
    <strong>{count ?? "—"}</strong>
  </button>
);
