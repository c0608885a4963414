/*
 * Draws one transaction room: its heading, its progress tracker and a set of tabs, with viewers
 * for a document or a signature request. DealRoom loads the record through useDealRoom and holds
 * the choices that must outlast a tab: which tab is selected and which viewer is open. OpenedRoom
 * is mounted only once there is a record, works out the titles and flags from it, and hands the
 * tabs a common set of props. Tabs ask for a viewer through the setters in open, and a change made
 * in the signature view comes back as a reload of the room.
 */
import { Activity, type ReactNode, useState } from "react";
import type { ClientProfile } from "../../session/clientProfile";
import { useIntoView } from "../../ui/focus/useIntoView";
import { yourTime } from "../../ui/formats/houseTime";
import { lazyView } from "../../ui/lazy/lazyView";
import { RecordHead } from "../../ui/panels/Part";
import { Tabs } from "../../ui/panels/Tabs";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { FactLine, factLine } from "../../ui/primitives/FactLine";
import { StatusChip } from "../../ui/primitives/StatusChip";
import { WordButton } from "../../ui/primitives/WordButton";
import { DocumentViewer } from "../../vault/documents/DocumentViewer";
import { formatRecordDate } from "../records/recordFormats";
import styles from "./DealRoom.module.css";
import { OffersSection } from "./negotiation/OffersSection";
import { TermsSection } from "./negotiation/TermsSection";
import { BuyerTransactionTracker } from "./payments/BuyerTransactionTracker";
import { computeTrackerStates } from "./payments/trackerStates";
import type { DealRoomListRow, DealRoomRecord } from "./roomRecords";
import { ROOM_STATUS_LABELS, roomStatusTone, TERMINAL_ROOM_STATUSES } from "./roomStatuses";
import { DocumentsTab } from "./tabs/DocumentsTab";
import { MessagesTab } from "./tabs/MessagesTab";
import { PaymentsTab } from "./tabs/PaymentsTab";
import { SummaryTab } from "./tabs/SummaryTab";
import { TimelineTab } from "./tabs/TimelineTab";
import { useDealRoom } from "./useDealRoom";
import { whatClientOwes } from "./whatWaits";

/**
 * The import sits inside the callback, so the signature view's module is not among the static
 * imports of this one.
 */
const SignatureRequestView = lazyView(
  async () => (await import("../signatures/SignatureRequestView")).SignatureRequestView,
);

type RoomTab = "summary" | "offer" | "documents" | "payments" | "messages" | "timeline";

/**
 * A count of 2 turns "Offer" into "Offer · 2"; a count of 0 leaves the bare label.
 */
const withCount = (label: string, count: number) => (count > 0 ? `${label} · ${count}` : label);

/**
 * The Documents number is the papers figure from whatClientOwes, while the other numbers are
 * lengths of the record's own lists.
 */
function roomTabs(room: DealRoomRecord): { id: RoomTab; label: string }[] {
  const { offers, messages, timeline } = room;
  return [
    { id: "summary", label: "Summary" },
    { id: "offer", label: withCount("Offer", offers.length) },
    { id: "documents", label: withCount("Documents", whatClientOwes(room).papers) },
    { id: "payments", label: "Payments" },
    { id: "messages", label: withCount("Messages", messages.length) },
    { id: "timeline", label: withCount("Timeline", timeline.length) },
  ];
}

interface DealRoomProps {
  id: string;
  client: Pick<ClientProfile, "id">;
  /** The room as the list has it. */
  row?: DealRoomListRow;
  onBack: () => void;
  /**
   * Handed on to the signature view; nothing else here uses it.
   */
  onGoHome?: () => void;
}

/** The client's view of one purchase, from the first offer to completion. */
export function DealRoom({ id, client, row, onBack, onGoHome }: DealRoomProps) {
  // What the hook returns besides these three is gathered in papers and spread into OpenedRoom,
  // whose props type is derived from the hook's return type.
  const { room: loaded, signatures, reload, ...papers } = useDealRoom(id, client.id);
  // The two are tested apart: a record is still drawn beneath an error, and the waiting line shows
  // only when there is neither.
  const { answer: room, error } = loaded;
  const [tab, setTab] = useState<RoomTab>("summary");
  // Id of the document on view; the viewer is mounted while this is set, and closing it clears it.
  // The signature below works the same way.
  const [document, setDocument] = useState("");
  const [signature, setSignature] = useState("");
  const open = { document: setDocument, signature: setSignature };

  return (
    <article aria-label={`Transaction room ${id}`} className={styles.room}>
      <div className={styles.bar}>
        <WordButton sign="arrowLeft" onClick={onBack}>
          ALL DEAL ROOMS
        </WordButton>
        <span className={styles.label}>TRANSACTION ROOM · {id}</span>
      </div>
      <div className={styles.error}>
        <ErrorStrip onRetry={() => void loaded.reload()}>{error}</ErrorStrip>
      </div>
      {room ? (
        <OpenedRoom {...{ room, row, signatures, reload, tab, setTab, open }} {...papers} />
      ) : error ? null : (
        <p role="status" className={styles.waiting}>
          Consulting the record…
        </p>
      )}
      {document ? (
        <DocumentViewer
          nodeId={document}
          context={{ label: `Transaction room · ${id}` }}
          // What the House has released of the home stays between it and this client.
          shareable={!room?.dossier_assets.includes(document)}
          onClose={() => setDocument("")}
        />
      ) : null}
      {signature ? (
        <SignatureRequestView
          id={signature}
          client={client}
          onClose={() => {
            // Clearing the id takes the view down without waiting for the reload, which runs on
            // every close, whether or not anything was signed.
            setSignature("");
            void reload();
          }}
          onChanged={() => void reload()}
          onGoHome={onGoHome}
        />
      ) : null}
    </article>
  );
}

/**
 * Follows the hook's return type, except that room is the loaded record itself and not the wrapper
 * with its answer and error.
 */
type OpenedRoomProps = Omit<ReturnType<typeof useDealRoom>, "room"> &
  Pick<DealRoomProps, "row"> & {
    room: DealRoomRecord;
    tab: RoomTab;
    setTab: (tab: RoomTab) => void;
    open: Parameters<typeof SummaryTab>[0]["open"];
  };

function OpenedRoom({ room, row, kyc, signatures, requests, pending, reload, tab, setTab, open }: OpenedRoomProps) {
  const { status, summary } = room;
  const terminal = TERMINAL_ROOM_STATUSES.has(status);
  // The record's own names win and the list's row fills in for null or undefined ones. With a
  // project and no community, the filter leaves the project alone, without a dot.
  const place = [room.project ?? row?.project, room.community ?? row?.community].filter(Boolean).join(" · ");
  const unit = summary.unit || place || "Private opportunity";
  // Each step uses ||, so an empty label is passed over like a missing one, down to the raw status
  // and then the dash.
  const stage = summary.stage || room.status_label || ROOM_STATUS_LABELS.get(status) || status || "—";
  // Stays undefined until an answer with readiness arrives, which keeps "not known yet" apart from
  // "not ready".
  const isReady = kyc.answer?.readiness ? kyc.answer.readiness.ready : undefined;
  const shared = { room, terminal, open, reload };
  // One element is placed in both the offer and the documents tab, but React mounts each place
  // separately, so the two keep separate state.
  const termsSection = <TermsSection {...shared} requests={requests} />;
  const [isForTerms, setForTerms] = useState(false);
  // Needs both the wish for the terms and the offer tab. The div that takes this ref has tabIndex
  // -1, so code can focus it though the Tab key skips it.
  const terms = useIntoView<HTMLDivElement>(isForTerms && tab === "offer");
  // "terms" is no tab of its own: it selects "offer" and raises the flag. Any other target, a
  // press on a tab included, lowers it, so choosing Offer by hand does not jump to the terms.
  const goTo = (to: RoomTab | "terms") => {
    setForTerms(to === "terms");
    setTab(to === "terms" ? "offer" : to);
  };
  // Functions, not elements, so a tab's view is built only once the tab has been visited.
  const views: Record<RoomTab, () => ReactNode> = {
    summary: () => (
      <SummaryTab
        {...shared}
        unit={unit}
        stage={stage}
        kyc={kyc}
        signatures={signatures}
        pending={pending}
        goTo={goTo}
      />
    ),
    offer: () => (
      <>
        <OffersSection {...shared} />
        <div ref={terms} tabIndex={-1}>
          {termsSection}
        </div>
      </>
    ),
    // The gaps stay undefined until the KYC answer is there; a concluded room does not wait for
    // it.
    documents: () => (
      <DocumentsTab {...shared} gaps={kyc.answer || terminal ? whatClientOwes(room, kyc.answer).gaps : undefined}>
        {termsSection}
      </DocumentsTab>
    ),
    payments: () => <PaymentsTab {...shared} />,
    messages: () => <MessagesTab {...shared} />,
    timeline: () => <TimelineTab timeline={room.timeline} />,
  };
  // A look at another tab loses no held file and nothing typed.
  const [visited, setVisited] = useState<readonly RoomTab[]>([tab]);
  // Setting state while rendering makes React render again at once with the longer list; the
  // includes test is what stops a loop. From ["summary"], choosing "offer" gives ["summary",
  // "offer"], and Activity then hides the first without dropping its state.
  if (!visited.includes(tab)) setVisited([...visited, tab]);
  return (
    <>
      {/* A dot stays with what is before it. */}
      <RecordHead
        title={unit.replaceAll(" · ", "\u00a0· ")}
        chip={<StatusChip tone={roomStatusTone(status)}>{stage}</StatusChip>}
      >
        <FactLine>
          {factLine([
            "Coordinated by Zorv Qent",
            `opened ${formatRecordDate(room.created)}`,
            `updated ${formatRecordDate(room.updated)}`,
            yourTime(),
          ])}
        </FactLine>
      </RecordHead>
      <BuyerTransactionTracker status={status} states={computeTrackerStates(room, isReady)} />
      <div className={styles.tabs}>
        <Tabs label="The room" tabs={roomTabs(room)} selected={tab} onSelect={goTo}>
          {visited.map((each) => (
            <Activity key={each} mode={each === tab ? "visible" : "hidden"}>
              <div>{views[each]()}</div>
            </Activity>
          ))}
        </Tabs>
      </div>
    </>
  );
}
