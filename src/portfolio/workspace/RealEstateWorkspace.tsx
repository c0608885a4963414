/*
 * Shows the client's homes as one book, with key figures above four tabs, and lays a home's
 * dossier, the forms and failure messages over it. One state holds the place: the tab, the home
 * whose dossier is open and the home compared in the lab. Props that change steer that place
 * during rendering, and the member's presses change it afterwards. Three readings (summary, homes
 * and settled rooms) are joined into a view for the tabs, which act through a shared set of
 * callbacks. Sales report in the strip at the head, other failed actions in a dialog.
 */
import { type ReactNode, useCallback, useMemo, useState } from "react";
import { readOutWords } from "../../chat/thread/readOut";
import { clientRooms } from "../../mandates/records/clientLists";
import { readAgainAfter } from "../../session/actions/readAgainAfter";
import { useAction } from "../../session/actions/useAction";
import type { ClientProfile } from "../../session/clientProfile";
import { useHouseRecords } from "../../session/loading/houseRecords";
import { HouseRefusal, isMaybeTaken } from "../../session/requests/askHouse";
import { failureText } from "../../session/requests/replyFailure";
import { asText, firstId } from "../../session/requests/replyFields";
import { Dialog } from "../../ui/dialogs/Dialog";
import { Choice } from "../../ui/fields/Choice";
import { useAnswerInSight } from "../../ui/focus/useAnswerInSight";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import type { PortfolioCurrency } from "../../ui/formats/moneyText";
import { formatPortfolioPercent, portfolioMoney } from "../../ui/formats/moneyText";
import { Tabs } from "../../ui/panels/Tabs";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
import { WordButton } from "../../ui/primitives/WordButton";
import { useSingleAction } from "../../ui/timing/useSingleAction";
import { KeyFigure, KeyFigures } from "../book/KeyFigures";
import { bookSummary, managedAssets, OWN_BOOK, sellHolding, tellBookChanged } from "../book/managedBook";
import type { PortfolioSummary } from "../book/managedPropertyRecords";
import { nameOf } from "../book/propertyFigures";
import { clientRealEstateApi } from "../book/realEstateApi";
import { ManagedPropertyDossier } from "../dossier/ManagedPropertyDossier";
import { AddPropertyModal } from "../onboarding/AddPropertyModal";
import { PortfolioCsvImportModal } from "../onboarding/PortfolioCsvImportModal";
import { AssetBook } from "./assets/AssetBook";
import type { BookActs, BookView } from "./bookView";
import { CashflowWaterfall } from "./cashflow/CashflowWaterfall";
import { MarketScenarioLab } from "./lab/MarketScenarioLab";
import styles from "./RealEstateWorkspace.module.css";
import { aimOf, COMPARISON, WORKSPACE_TABS, type WorkspaceRequest, type WorkspaceTab } from "./workspaceTabs";

/**
 * The inherited fields say where to begin. They are gathered as one request and turned into a
 * place by aimOf, both at the start and when one of them changes later.
 */
interface RealEstateWorkspaceProps extends WorkspaceRequest {
  client: Pick<ClientProfile, "id">;
  /** Counts the askings: the same one leads there again. */
  openSeq?: number;
  /** What the House buys and sells for the client: the last tab. */
  legacyPortfolioRender: () => ReactNode;
  onAskConcierge?: (prompt: string) => void;
  /** It fills the terminal; else it stands beside the conversation. */
  isFullWorkspace?: boolean;
  /**
   * The home is handed over just from the lab, where the choice would otherwise be lost on the
   * way. Without this callback the button isn't shown.
   */
  onToggleFullWorkspace?: (tab: string, labHome?: string) => void;
}

const CURRENCIES = [
  { id: "AED", label: "AED" },
  { id: "USD", label: "USD" },
] as const;

const NOT_READ = "Failed to load real estate workspace data.";
/**
 * A plus for zero and above, and nothing for a negative value. A missing value counts as zero, so
 * callers ask first whether the summary has been read.
 */
const signOf = (value = 0) => (value >= 0 ? "+" : "");

/** Who can't see the list hears it. */
const tellAdded = (name: string) => void readOutWords(() => `${name} is in your book.`);

/**
 * The four figures at the head. The sign also picks the tone: a gain of 0 gives "+" and green, a
 * gain of −5 gives no sign and red. Until the summary is read there is neither sign nor tone.
 */
function BookFigures({ summary, currency }: { summary?: PortfolioSummary; currency: PortfolioCurrency }) {
  // What isn't read yet is no zero.
  const money = (value?: number) => (summary ? portfolioMoney(value, currency) : "—");
  const percent = (value?: number) => (summary ? formatPortfolioPercent(value) : "—");
  const gain = summary?.unrealized_gain_aed;
  const sign = summary ? signOf(gain) : "";
  const share = summary?.unrealized_gain_pct;
  return (
    <KeyFigures>
      <KeyFigure label="TOTAL PORTFOLIO VALUATION" leading note="DLD Live Benchmark">
        {money(summary?.total_gav_aed)}
      </KeyFigure>
      <KeyFigure
        label="UNREALIZED EQUITY GAIN"
        tone={summary && (sign ? "green" : "red")}
        note={`${summary ? signOf(share) : ""}${percent(share)} on Invested Capital`}
      >
        {sign}
        {money(gain)}
      </KeyFigure>
      <KeyFigure label="NET EQUITY & BLENDED LTV" note={`Blended LTV: ${percent(summary?.blended_ltv_pct)}`}>
        {money(summary?.net_equity_aed)}
      </KeyFigure>
      <KeyFigure label="WEIGHTED NET YIELD" note={`Gross Yield: ${percent(summary?.weighted_gross_yield_pct)}`}>
        {percent(summary?.weighted_net_yield_pct)}
      </KeyFigure>
    </KeyFigures>
  );
}

/** All that the client owns as one book, and beside it what the House buys and sells for them. */
export function RealEstateWorkspace({
  client,
  openSeq = 0,
  legacyPortfolioRender,
  onAskConcierge,
  isFullWorkspace = false,
  onToggleFullWorkspace,
  ...request
}: RealEstateWorkspaceProps) {
  const { initialTab, initialEntityId, initialSell, sellDraft, focusAction } = request;
  // Compared one by one with the last request that was taken up. The count comes along so that the
  // same place can be asked for twice.
  const asked = [openSeq, initialTab, initialEntityId, initialSell, sellDraft, focusAction];
  const [heard, setHeard] = useState(asked);
  // The place is worked out from the request once, on mounting. Where the request names no tab,
  // the overview is shown.
  const [{ tab = "overview", holding, compared }, setPlace] = useState(() => aimOf(request));
  // State is set while rendering, so React renders again at once and the old place is not shown
  // first. Storing the new request ends the repetition. What the request leaves open stays as it
  // was: with just a new tab, an open dossier remains open. The fields are compared by identity,
  // so a draft object built anew by the parent counts as a new request.
  if (asked.some((each, at) => each !== heard[at])) {
    setHeard(asked);
    const aim = aimOf(request);
    setPlace((now) => ({
      tab: aim.tab ?? now.tab,
      holding: aim.holding ?? now.holding,
      compared: aim.compared ?? now.compared,
    }));
  }
  /** The lab begins anew whenever it is left. */
  const show = (next: WorkspaceTab) => setPlace(({ holding }) => ({ holding, tab: next }));

  // A sale leads to another tab, and a home that is taken in takes its button along.
  const section = useFocusKept<HTMLElement>(`${tab} ${holding}`);
  const [currency, setCurrency] = useState<PortfolioCurrency>("AED");
  /** One opening of a form: what ends late closes no other one. */
  const [form, setForm] = useState<{ kind: "add" | "import" }>();
  // Each opening is an object of its own, and a form's close callback remembers the one that it
  // was rendered with. If "add" is closed and opened again while the first is still being
  // recorded, the late callback finds another object and leaves the new form open.
  const closeForm = () => setForm((now) => (now === form ? undefined : now));
  // What the failure dialog says; while it is empty, there is no dialog.
  const [box, setBox] = useState("");
  // Rooms promoted since this workspace was mounted. They leave the banner at once, without
  // waiting for a book that names them.
  const [taken, setTaken] = useState<readonly string[]>([]);
  const [promoteOnce] = useSingleAction();
  const sale = useAction();
  // Null as long as no sale has failed, so that just a failed one brings the strip into sight.
  const refusal = useAnswerInSight<HTMLDivElement>(sale.told.error ? sale.told : null);
  // The home that Retry would sell. It is emptied when the House answers with 409, which turns the
  // strip from Retry to Dismiss.
  const [sold, setSold] = useState("");

  const summary = useHouseRecords(bookSummary, OWN_BOOK, { otherwise: NOT_READ, anew: true });
  const book = useHouseRecords(managedAssets, OWN_BOOK, { otherwise: NOT_READ, anew: true });
  const rooms = useHouseRecords(clientRooms, client.id || null, { otherwise: NOT_READ, anew: true });
  const readings = [summary, book, rooms];

  // What the tabs read. Settled rooms stay empty until both the book and the rooms have been read,
  // since without the book a home that is already in it would be offered again. With R1 and R2
  // signed and R1 promoted, R2 alone is left.
  const view: BookView = useMemo(() => {
    const known = new Set([...taken, ...(book.answer ?? []).map(({ room_id }) => room_id)]);
    return {
      assets: book.answer,
      summary: summary.answer,
      unread: book.error ? "Your book could not be read." : "Reading your book…",
      currency,
      settled: (book.answer && rooms.answer ? rooms.answer : []).filter(
        (room) => asText(room.status) === "signed" && !known.has(firstId(room, "id")),
      ),
    };
  }, [book.answer, book.error, rooms.answer, summary.answer, currency, taken]);

  const { run: runSale } = sale;
  // Notes the home before the sale starts, so that Retry knows it whatever the failure. The
  // failure is thrown on after the 409 check, because the action has to see it to tell of it.
  const sell = useCallback(
    (id: string) => {
      setSold(id);
      runSale(
        () =>
          sellHolding(id).catch((failure) => {
            // Asked again, the House would say the same.
            if (failure instanceof HouseRefusal && failure.status === 409) setSold("");
            throw failure;
          }),
        "The House could not take up this sale.",
      );
    },
    [runSale],
  );
  // Built once for all tabs and renewed when one of its dependencies changes. The state is changed
  // through updater functions, so the callbacks don't depend on the present place.
  const acts: BookActs = useMemo(() => {
    const openDossier = (id: string) => setPlace((now) => ({ ...now, holding: id }));
    /** What fails is told over the page: the button that was pressed may lie far down. */
    const attempt = async (words: string, act: () => Promise<unknown>) => {
      // Catches the failure itself, which is why its callers can drop the promise with void.
      try {
        await readAgainAfter(act, tellBookChanged);
      } catch (failure) {
        // Where the House may have taken the request although its answer is missing, the opening
        // "Could not …" is left out, since it would claim more than is known.
        setBox((isMaybeTaken(failure) ? "" : words) + failureText(failure, "Please try again."));
      }
    };
    return {
      openDossier,
      refreshValuation: (id) =>
        void attempt("Could not refresh DLD valuation: ", () => clientRealEstateApi.refreshValuation(id)),
      // Leads to the last tab in either case, and sells only where a home is named. The tab
      // changes first, so the outcome is told with the sales in view.
      dispose: (id) => {
        setPlace((now) => ({ ...now, tab: "house_deals" }));
        if (id) sell(id);
      },
      askConcierge: onAskConcierge,
      addProperty: () => setForm({ kind: "add" }),
      importCsv: () => setForm({ kind: "import" }),
      promote: (roomId) =>
        void promoteOnce(() =>
          attempt("Could not promote settled room: ", async () => {
            // If this fails, the two steps below don't run, and the room stays in the banner for
            // another try. If it succeeds, the new home's dossier opens, unless one is open
            // already.
            const id = await clientRealEstateApi.fromAcquisition(roomId);
            setTaken((now) => [...now, roomId]);
            // A dossier that was opened meanwhile may be written in.
            setPlace((now) => ({ ...now, holding: now.holding ?? id }));
          }),
        ),
    };
  }, [onAskConcierge, sell, promoteOnce]);

  const { assets } = view;
  // The id is tried before the name, because names may repeat. With two homes called "Orchard 3",
  // the name finds the first and an id finds its own. If neither fits, the lab takes the first
  // home; while the book is unread, there is none.
  const labHome =
    assets?.find(({ id }) => id === compared) ?? assets?.find((home) => nameOf(home) === compared) ?? assets?.[0];
  // The strip has room for one message. A failed sale comes before a failed reading, as it answers
  // something that the member has just pressed.
  const notice = sale.told.error || readings.find(({ error }) => error)?.error;
  // An error without a home to sell again is a 409. Dismiss is offered for that case alone; other
  // errors get Retry.
  const isRefused = sale.told.error !== "" && sold === "";
  // Repeats the failed sale, if there is one, and whichever readings failed. Those that succeeded
  // are left alone.
  const retry = () => {
    if (sale.told.error) sell(sold);
    for (const reading of readings) if (reading.error) void reading.reload();
  };
  // Functions and not elements, so that just the chosen tab is built. The others aren't mounted
  // and keep no state of their own; what must outlast a change of tab is held above.
  const contents: Record<WorkspaceTab, () => ReactNode> = {
    overview: () => <AssetBook view={view} acts={acts} />,
    tenancy: () => <CashflowWaterfall view={view} />,
    lab: () => (
      <MarketScenarioLab
        view={view}
        acts={acts}
        home={labHome}
        onChoose={(id) => setPlace((now) => ({ ...now, compared: id }))}
      />
    ),
    house_deals: legacyPortfolioRender,
  };
  // The dossier is keyed by its home, so another home gets a fresh one and takes over nothing
  // typed for the last. Closing it clears just the open home and leaves tab and lab as they are.
  // For the larger view, the lab hands over the id of the home it shows, or what was asked for
  // while the book is still unread.
  return (
    <section
      ref={section}
      tabIndex={-1}
      aria-label="Real Estate Intelligence & Management"
      className={styles.workspace}
    >
      <header className={styles.head}>
        <div className={styles.bar}>
          <SpacedLabel>ZORV QENT • PRIVATE CLIENT DESK</SpacedLabel>
          <div className={styles.choices}>
            {onToggleFullWorkspace ? (
              <WordButton
                quiet
                sign={isFullWorkspace ? "contract" : "expand"}
                onClick={() =>
                  tab === "lab"
                    ? onToggleFullWorkspace(COMPARISON, labHome?.id ?? compared)
                    : onToggleFullWorkspace(tab)
                }
              >
                {isFullWorkspace ? "DOCK WITH CONCIERGE" : "FULL WORKSPACE"}
              </WordButton>
            ) : null}
            <Choice framed label="Currency" choices={CURRENCIES} chosen={currency} onChoose={setCurrency} />
          </div>
        </div>
        <h2>Real Estate Intelligence & Management</h2>
        <ErrorStrip
          ref={refusal}
          onRetry={isRefused ? undefined : retry}
          onDismiss={isRefused ? sale.clear : undefined}
        >
          {notice && `Notice: ${notice}`}
        </ErrorStrip>
        <BookFigures summary={view.summary} currency={currency} />
      </header>
      <Tabs label="Portfolio" tabs={WORKSPACE_TABS} selected={tab} onSelect={show}>
        {contents[tab]()}
      </Tabs>
      {holding ? (
        <ManagedPropertyDossier
          key={holding}
          propertyId={holding}
          onClose={() => setPlace((now) => ({ ...now, holding: undefined }))}
          onInitiateDisposal={() => show("house_deals")}
          onAskConcierge={onAskConcierge}
        />
      ) : null}
      {form?.kind === "add" ? <AddPropertyModal onClose={closeForm} onAdded={tellAdded} /> : null}
      {form?.kind === "import" ? <PortfolioCsvImportModal onClose={closeForm} /> : null}
      {box ? (
        <Dialog role="alertdialog" label="Portfolio" width={420} onClose={() => setBox("")}>
          <p>{box}</p>
          <PortalButton onClick={() => setBox("")}>OK</PortalButton>
        </Dialog>
      ) : null}
    </section>
  );
}
