import type { AiSurface } from "../../chat/stream/aiStreamTypes";
import type { CorporateDeskConfig } from "../../corporate/corporateDesks";
import type { ClientStanding } from "../../session/clientProfile";
import type { HouseMode } from "../../session/houseMode";
import type { MemberProfile } from "../../session/sessionStore";
import type { ActivePropertyContext } from "../../workspace/activePropertyContext";
import type { InlineCard } from "../../workspace/cards/inlineCard";
import type { PanelCommand } from "../../workspace/splitView/panelCommand";
import type { PanelContext } from "../../workspace/splitView/panelContext";
import type { BrowserLiveTalk } from "../concierge/composer/browserLiveTalk";
import type { LedgerEvent } from "./ledger";
import { createPageStore, type PageStore } from "./pageStore";
import type { ConciergeThread } from "./terminalRecords";

/** Who sits at the terminal. */
export interface PortalSeat {
  role: "client" | "staff";
  clientId: string;
}

/** What a view was asked for; the same asked for again has another `seq`. */
export interface ViewRequest {
  seq: number;
  tab?: string;
  record?: string;
  /** What a form there begins with. */
  draft?: Readonly<Record<string, unknown>>;
  /** The page's address while the view shows it, so that a reload opens it again. */
  address?: string;
}

export interface RunningTurn {
  threadId: string;
  /** Ends the reply. What was revealed stays. */
  reply: AbortController;
  /** Ends the filing: only the member does that. */
  filing: AbortController;
  /** Keeps what the House proposes meanwhile with the reply. */
  takeCard: (card: InlineCard) => void;
}

/** How the concierge stands. It begins anew with each showing. */
export interface ConciergeRecord {
  /** The home board stands in place of the conversation; null until that has arrived and decides it. */
  home: boolean | null;
  running: RunningTurn | null;
  panel: {
    open: boolean;
    command: PanelCommand | null;
    /** When the member pressed something for it; 0 where their words or a reply have asked. */
    pressedAt: number;
    /** What the open panel tells the model. */
    context: PanelContext | null;
    /** What the last reply opened, which some follow-up questions belong to. */
    kind: string;
  };
  historyOpen: boolean;
  toolsOpen: boolean;
  commandsOpen: boolean;
  /** One line beside the composer. */
  notice: string;
  /** The home that the conversation is about. */
  activeListing: ActivePropertyContext | null;
  /** The member speaks hands-free. */
  liveTalk: BrowserLiveTalk | null;
  /** The tabs above the conversation, by their ids: those that the member has closed, and the threads that are open. */
  openItems: { closed: readonly string[]; threads: readonly string[] };
}

/** All that the terminal's views share, but for the messages. */
export interface TerminalRecord {
  seat: PortalSeat | null;
  member: MemberProfile | null;
  view: string;
  viewRequest: ViewRequest | null;
  /** As the member chose it; it decides which of the House's desks the concierge speaks for. */
  houseMode: HouseMode;
  /** The House's corporate desks, when it offers more than one. */
  corporate: CorporateDeskConfig | null;
  /** The House has said which desks it has, or can't. */
  desksKnown: boolean;
  /** Absent until the House has answered. */
  standing?: ClientStanding | { error: string };
  /** Where the House sources for each client, as a scope's key. */
  market?: Readonly<Record<string, string>>;
  /** How freely the Desk may act for each client. */
  autonomy?: Readonly<Record<string, string>>;
  threads: readonly ConciergeThread[];
  events: readonly LedgerEvent[];
  /** The thread that each client looked at last. */
  selected: Readonly<Record<string, string>>;
  concierge: ConciergeRecord;
}

export type TerminalStore = PageStore<TerminalRecord>;

export const freshConcierge = (): ConciergeRecord => ({
  home: null,
  running: null,
  panel: { open: false, command: null, pressedAt: 0, context: null, kind: "" },
  historyOpen: false,
  toolsOpen: false,
  commandsOpen: false,
  notice: "",
  activeListing: null,
  liveTalk: null,
  openItems: { closed: [], threads: [] },
});

type Beginning = Partial<Pick<TerminalRecord, "seat" | "member" | "view" | "viewRequest" | "houseMode">>;

export const createTerminalStore = (beginning: Beginning = {}): TerminalStore =>
  createPageStore<TerminalRecord>({
    seat: null,
    member: null,
    view: "concierge",
    viewRequest: null,
    houseMode: "real_estate",
    corporate: null,
    desksKnown: false,
    threads: [],
    events: [],
    selected: {},
    concierge: freshConcierge(),
    ...beginning,
  });

const CORPORATE: AiSurface = "client-corporate-concierge";

export const surfaceOf = ({ houseMode }: Pick<TerminalRecord, "houseMode">): AiSurface =>
  houseMode === "corporate" ? CORPORATE : "client-concierge";

export const isCorporate = (surface: AiSurface): boolean => surface === CORPORATE;

/** The House offers the Private Office, and the member is in it. */
export const modeInForce = ({ houseMode, corporate }: Pick<TerminalRecord, "houseMode" | "corporate">): HouseMode =>
  corporate ? houseMode : "real_estate";

/** Whether the member can open what only this desk has. The Private Office's can be opened from the other desk, too. */
export const isOpenAt = (
  desk: HouseMode | undefined,
  record: Pick<TerminalRecord, "houseMode" | "corporate">,
): boolean => (desk === "corporate" ? record.corporate !== null : !desk || modeInForce(record) === desk);

/** Follows a link once it is known what each desk has. Returns what gives up waiting. */
export function onceDesksAreKnown(store: TerminalStore, follow: () => void): () => void {
  if (store.get().desksKnown) {
    follow();
    return () => {};
  }
  const stop = store.subscribe(() => {
    if (!store.get().desksKnown) return;
    stop();
    follow();
  });
  return stop;
}

/** The client's conversations with the concierge of the mode they are in, newest first. */
export function threadsShown(record: TerminalRecord): ConciergeThread[] {
  const surface = surfaceOf(record);
  return record.threads
    .filter(
      (thread) => thread.kind === "general" && thread.surface === surface && thread.clientId === record.seat?.clientId,
    )
    .sort((one, other) => (other.createdTs ?? 0) - (one.createdTs ?? 0));
}

/** The conversation on screen: the one that the member chose, else the newest. */
export function currentThread(record: TerminalRecord): ConciergeThread | undefined {
  const shown = threadsShown(record);
  const selected = record.selected[record.seat?.clientId ?? ""];
  return shown.find(({ id }) => id === selected) ?? shown[0];
}

/** Shows another conversation. That ends the reply of the last, but not its filing. */
export function selectThread(store: TerminalStore, threadId: string): void {
  const { selected, seat, concierge } = store.get();
  const client = seat?.clientId ?? "";
  if (selected[client] !== threadId) store.change((now) => ({ selected: { ...now.selected, [client]: threadId } }));
  if (!concierge.running || concierge.running.threadId === threadId) return;
  concierge.running.reply.abort();
  changeConcierge(store, { running: null });
}

/** Waits for the end of the reply that is under way in a thread, if there is one. */
export async function turnEnded(store: TerminalStore, threadId: string): Promise<void> {
  const { running } = store.get().concierge;
  if (running?.threadId !== threadId) return;
  await new Promise<void>((resolve) => {
    const stop = store.subscribe(() => {
      if (store.get().concierge.running === running) return;
      stop();
      resolve();
    });
  });
}

export function changeThread(store: TerminalStore, threadId: string, changes: Partial<ConciergeThread>): void {
  store.change(({ threads }) => ({
    threads: threads.map((thread) => (thread.id === threadId ? { ...thread, ...changes } : thread)),
  }));
}

/** Names a thread that has no name yet. */
export function setThreadTitle(store: TerminalStore, threadId: string, title: string): void {
  const thread = store.get().threads.find(({ id }) => id === threadId);
  if (thread && !thread.title) changeThread(store, threadId, { title });
}

export function changeConcierge(store: TerminalStore, changes: Partial<ConciergeRecord>): void {
  store.change(({ concierge }) => ({ concierge: { ...concierge, ...changes } }));
}

export function changePanel(store: TerminalStore, changes: Partial<ConciergeRecord["panel"]>): void {
  changeConcierge(store, { panel: { ...store.get().concierge.panel, ...changes } });
}
