import { use, useCallback, useEffect, useMemo, useRef, useState } from "react";
import { DisposalForm } from "../../mandates/disposal/DisposalForm";
import { type SellDraft, sellDraftOf } from "../../mandates/disposal/disposalIntake";
import { clientDisposals, clientRooms } from "../../mandates/records/clientLists";
import { useAction } from "../../session/actions/useAction";
import type { ClientProfile } from "../../session/clientProfile";
import { useHouseRecords } from "../../session/loading/houseRecords";
import { askHouse, isMaybeTaken } from "../../session/requests/askHouse";
import { firstId, type ReplyRecord } from "../../session/requests/replyFields";
import { raise } from "../../shell/houseEvents";
import { useHouseEvent } from "../../shell/useHouseEvent";
import { HeldWords } from "../../ui/dialogs/heldWords";
import { useAskedRecord, useRecordPanes } from "../../ui/lists/useOpenedRecord";
import { RealEstateWorkspace } from "../workspace/RealEstateWorkspace";
import { disposalRows, settledTitles } from "./holdingRows";
import { DisposalPane, SettledTitlePane } from "./PortfolioDetailPane";
import styles from "./panel.module.css";
import type { PortfolioActs } from "./portfolioActs";
import { type HoldingSearch, TitlesAndDisposals } from "./TitlesAndDisposals";
import { useDeedUploads } from "./titleDeedUpload";

interface ClientPortfolioPanelProps {
  client: Pick<ClientProfile, "id">;
  onSignatures?: (requestId?: string) => void;
  /** A home to sell that was described elsewhere. It is taken once the form shows it. */
  sellDraft?: SellDraft | null;
  onSellDraftConsumed?: () => void;
  /** What asked for the form, which may describe the home. */
  command?: ReplyRecord;
  /** It opens with the form for another sale. */
  initialSell?: boolean;
  /** The form and what belongs to it, without the book around them. */
  embedded?: boolean;
  initialEntityId?: string;
  openSeq?: number;
  initialQuery?: string;
  /** "deed_followup" asks the client for a title deed. */
  focusAction?: string;
  initialTab?: string;
  isFullWorkspace?: boolean;
  onToggleFullWorkspace?: (tab: string, labHome?: string) => void;
  onOpenConciergePrompt?: (prompt: string) => void;
}

const askConciergeHere = (prompt: string) => raise("zq:message-the-qent-property", { prompt });

/** All that the client owns, and what the House buys and sells for them. */
export function ClientPortfolioPanel(props: ClientPortfolioPanelProps) {
  const { client, onSignatures, command, onSellDraftConsumed, initialSell = false, embedded = false } = props;
  const sellDraft = props.sellDraft ?? (command && sellDraftOf(command));
  const { initialEntityId, openSeq = 0, initialQuery = "", focusAction, onOpenConciergePrompt } = props;
  const rooms = useHouseRecords(clientRooms, client.id || null, { anew: true });
  const sales = useHouseRecords(clientDisposals, client.id || null, { anew: true });
  const titles = useMemo(() => rooms.answer && settledTitles(rooms.answer), [rooms.answer]);
  const disposals = useMemo(() => sales.answer && disposalRows(sales.answer), [sales.answer]);

  /** The sales that were there when the member last changed something. */
  const [before, setBefore] = useState<ReadonlySet<string>>();
  useHouseEvent("zq:disposals-updated", () => setBefore(disposals && new Set(disposals.map(({ id }) => id))));

  const [search, setSearch] = useState<HoldingSearch>({ text: initialQuery, filter: "all", layout: "list" });
  const [asked, setAsked] = useState(initialQuery);
  if (asked !== initialQuery) {
    setAsked(initialQuery);
    setSearch((now) => ({ ...now, text: initialQuery }));
  }

  const wanted = initialSell || sellDraft ? JSON.stringify(sellDraft ?? {}) : "";
  /** The form that is open, by the draft that it begins with. */
  const [form, setForm] = useState(wanted);
  /** The one that was asked for while somebody wrote in it. */
  const [nextForm, setNextForm] = useState("");
  const [isWriting, setIsWriting] = useState(false);
  const tellFrame = use(HeldWords);
  const noteWords = useCallback(
    (holds: boolean) => {
      setIsWriting(holds);
      tellFrame(holds);
    },
    [tellFrame],
  );
  const openForm = (draft: string) => {
    // The same draft asked for again is the one that is being written.
    if (form && isWriting) setNextForm(draft === form ? "" : draft);
    else setForm(draft);
  };
  const [heard, setHeard] = useState({ wanted, openSeq });
  if (heard.wanted !== wanted || heard.openSeq !== openSeq) {
    setHeard({ wanted, openSeq });
    if (wanted) openForm(wanted);
  }
  const isTaken = Boolean(sellDraft) && form === wanted;
  useEffect(() => {
    // Only what is on screen is no longer waiting.
    if (isTaken) onSellDraftConsumed?.();
  }, [isTaken, onSellDraftConsumed]);
  const closeForm = () => {
    setForm(nextForm);
    setNextForm("");
    noteWords(false);
  };

  const record = useAskedRecord<{ id: string; asked?: number }>(
    !initialSell && initialEntityId?.trim() ? { id: initialEntityId.trim(), asked: openSeq } : null,
    openSeq,
  );
  const title = titles?.find(({ id }) => id === record.opened?.id);
  const sale = title ? undefined : disposals?.find(({ id }) => id === record.opened?.id);
  const panes = useRecordPanes(title?.id ?? sale?.id ?? null, { onBack: record.close });

  /** What is asked of one sale isn't asked of those that are opened after it. */
  const isDeedAsked = ({ id }: { id: string }) =>
    focusAction === "deed_followup" && (!initialEntityId?.trim() || initialEntityId.trim() === id);

  const withdrawal = useAction();
  const [withdrawn, setWithdrawn] = useState("");
  const deeds = useDeedUploads(client.id);
  const top = useRef<HTMLDivElement>(null);
  const acts: PortfolioActs = {
    open: (id) => record.open({ id }),
    begun: (id) => (before && !before.has(id) ? before : null),
    sell: (home) => {
      // By its id, too: another home of the building is another sale.
      openForm(JSON.stringify(home ? { id: home.id, community: home.community, building: home.project } : {}));
      // It stands above all that it is asked for from.
      if (embedded) top.current?.scrollIntoView();
    },
    sign: onSignatures,
    withdrawDisposal: (id) => {
      setWithdrawn(id);
      withdrawal.run(async () => {
        try {
          await askHouse(`/client/disposals/${encodeURIComponent(id)}/withdraw`, { body: {}, mayBeEmpty: true });
        } catch (failure) {
          const rows = await clientDisposals.read(client.id).catch(() => []);
          const sale = rows.find((row) => firstId(row, "id") === id);
          // Perhaps only its answer was lost.
          if (!isMaybeTaken(failure) || sale?.status !== "withdrawn") throw failure;
        }
        raise("zq:disposals-updated", {});
        return undefined;
      }, "The disposal could not be withdrawn.");
    },
    busy: withdrawal.busy,
    told: { [withdrawn]: withdrawal.told },
    deeds,
  };

  const sellForm = form ? (
    <HeldWords value={noteWords}>
      <DisposalForm
        key={form}
        client={client}
        prefill={JSON.parse(form) as SellDraft}
        embedded={embedded}
        onClose={closeForm}
        onSubmitted={closeForm}
        onOpen={(known) => {
          closeForm();
          record.open({ id: firstId(known, "id") });
        }}
      />
    </HeldWords>
  ) : null;
  const portfolio = (
    <div ref={top} className={styles.portfolio}>
      {embedded ? sellForm : null}
      <div ref={panes.list}>
        <TitlesAndDisposals
          titles={titles}
          disposals={disposals}
          rooms={rooms}
          sales={sales}
          search={search}
          onSearch={(changed) => setSearch((now) => ({ ...now, ...changed }))}
          acts={acts}
        />
      </div>
      <div ref={panes.record} className={styles.record}>
        {title ? <SettledTitlePane title={title} acts={acts} onBack={record.close} /> : null}
        {sale ? (
          <DisposalPane
            sale={sale}
            acts={acts}
            isDeedAsked={isDeedAsked(sale)}
            asked={record.opened?.asked}
            onBack={record.close}
          />
        ) : null}
      </div>
    </div>
  );
  if (embedded) return portfolio;
  return (
    <>
      <RealEstateWorkspace
        client={client}
        initialTab={props.initialTab}
        initialEntityId={initialEntityId}
        initialSell={initialSell}
        sellDraft={sellDraft}
        focusAction={focusAction}
        openSeq={openSeq}
        legacyPortfolioRender={() => portfolio}
        onAskConcierge={onOpenConciergePrompt ?? askConciergeHere}
        isFullWorkspace={props.isFullWorkspace}
        onToggleFullWorkspace={props.onToggleFullWorkspace}
      />
      {sellForm}
    </>
  );
}
