import { extractListingDetailCommand } from "../../chat/intents/dossierCommands";
import type { ListingSearchFilter } from "../../chat/intents/listingFilters";
import { withoutRefusals } from "../../chat/intents/refusals";
import { wholeWords } from "../../chat/intents/wholeWords";
import type { AiSurface, UiDirective } from "../../chat/stream/aiStreamTypes";
import type { HouseMode } from "../../session/houseMode";
import { askHouse } from "../../session/requests/askHouse";
import { failureText } from "../../session/requests/replyFailure";
import { asList, asRecord, firstId, type ReplyRecord } from "../../session/requests/replyFields";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { hear, raise } from "../../shell/houseEvents";
import { liveValue } from "../../shell/liveValue";
import { whenIdle } from "../../shell/whenIdle";
import type { InlineCard } from "../cards/inlineCard";
import { createInlineCardStore, type InlineCardHost } from "../cards/inlineCardStore";
import { isListingsPanelKey } from "../panels/listingPanelKeys";
import { enterConversation } from "../panels/listingsChatFilter";
import { dispatchOpenedPanelFilter, dispatchPanelFilter } from "../panels/panelFilterEvents";
import { searchBy } from "../panels/searchGoingOn";
import { findDocument } from "../splitView/modes/documentSearch";
import type { PanelWish } from "../splitView/panelCommand";
import { resolveCapabilityActor } from "./capabilityActor";
import {
  type CapabilityCatalog,
  cacheCapabilityCatalog,
  fetchCapabilityCatalog,
  readCachedCapabilityCatalog,
} from "./capabilityCatalog";
import { filtersIn } from "./matching/capabilityIntent";
import { matchChatCapability } from "./matching/capabilityMatcher";
import { type CapabilityResolution, resolveChatCapability } from "./matching/capabilityResolution";
import { isVideoCallRequest } from "./matching/chatTextPatterns";
import type { OperationReceipt } from "./operationReceipts";
import { createOperationReview } from "./operationReview";
import { dropResumableTask } from "./resumableTask";
import { followUiDirective } from "./uiDirectives";

declare module "../../shell/houseEvents" {
  interface HouseEvents {
    /** The record that a name stands for, or those that it may stand for. */
    "zq:entity-resolved": ReplyRecord;
    /** Followed as if the House had streamed it. */
    "zq:ui-directive": UiDirective;
    "zq:inject-chat-card": ReplyRecord;
  }
}

/** Whose conversation it is, and which one. Another of these is another set of capabilities. */
export interface CapabilityContext {
  token: string;
  /** Stays the same where the House keeps the conversation under another id from now on. */
  thread: string;
  surface?: AiSurface;
  houseMode: HouseMode;
}

export interface OperationOutcome {
  conversationId: string;
  /** The button that the member pressed. */
  pressed: string;
  text: string;
}

export interface CapabilityHost {
  /** The panels that can be shown beside the conversation. */
  nativePanels: readonly string[];
  onOpen: (wish: PanelWish) => void;
  /** Says something in the conversation, in the House's name. */
  onMessage: (text: string) => void;
  /** Says in a conversation, which may be another by now, what became of an operation that the member decided on. */
  onOutcome?: (outcome: OperationOutcome) => void;
  /** Hears once of everything that was recorded. */
  onReceipt?: (receipt: OperationReceipt) => void;
  onInlineCard?: InlineCardHost["onInlineCard"];
  shownCards?: InlineCardHost["shownCards"];
}

/** What became of a message. */
export interface HandleResult {
  /** False when the model should answer it. */
  handled: boolean;
  /** The House's reply. */
  message?: string;
  /** It was refused or failed, and can be tried again. */
  error?: boolean;
  /** Nobody waits for it any more. */
  stale?: boolean;
}

/** For the House to know a home by what may be its name. */
const GUESS_MS = 3000;

const LATEST_DOCUMENT = wholeWords`latest (document | file)`;

type CustomWish = Extract<PanelWish, { type: "custom" }>;
type AskedPlace = Pick<ListingSearchFilter, "community" | "location">;
type Workflow = Extract<CapabilityResolution, { panel_id: string }>;

const refused = (message: string): HandleResult => ({ handled: true, error: true, message });

/** One record for all times: for a panel, another one is another choice of filters. */
const NO_FILTERS: ReplyRecord = {};
const filtersOf = (filters?: object): ReplyRecord =>
  filters && Object.keys(filters).length > 0 ? { ...filters } : NO_FILTERS;

/** What a conversation can do with the House's capabilities: open workflows, propose operations, show cards. */
export function createChatCapabilities(context: CapabilityContext, host: () => CapabilityHost) {
  const { token, thread, surface, houseMode } = context;
  /** As the House knows it; "" while none is open. */
  let conversationId = "";
  const owner = { apiBase: API_BASE_URL, token, houseMode };
  const catalog = liveValue(readCachedCapabilityCatalog(owner));
  /** The listing filters of the open panel. */
  const panelFilters = liveValue(NO_FILTERS);
  const cards = createInlineCardStore(() => ({ ...host(), ...owner, conversationId }));

  let stay = new AbortController();
  /** The newest request for something to see. */
  let newest = new AbortController();
  let opened: PanelWish | undefined;

  function begin(stop?: AbortSignal): AbortSignal {
    newest.abort();
    const request = new AbortController();
    newest = request;
    if (stop?.aborted || stay.signal.aborted) request.abort();
    stop?.addEventListener("abort", () => request.abort(), { signal: request.signal });
    return request.signal;
  }

  const actor = () => resolveCapabilityActor(token, catalog.get()?.actor);

  async function loadCatalog(signal: AbortSignal): Promise<CapabilityCatalog> {
    const known = catalog.get();
    if (known) return known;
    const read = await fetchCapabilityCatalog({ token, signal });
    signal.throwIfAborted();
    cacheCapabilityCatalog(owner, read);
    catalog.set(read);
    return read;
  }

  /** Shows something beside the conversation, as long as the member is in it. */
  function openPanel(wish: PanelWish): void {
    if (stay.signal.aborted) return;
    const filters = filtersOf(wish.filters);
    const { key: panelId, query = "", entity_id }: Partial<CustomWish> = wish.type === "custom" ? wish : {};
    // One home opens over the list, which stays as it is.
    const isHome = entity_id && isListingsPanelKey(panelId) && !query && filters === NO_FILTERS;
    if (!isHome) {
      panelFilters.set(filters);
      dispatchOpenedPanelFilter(panelId, filters, query);
    }
    opened = wish;
    host().onOpen(wish);
  }

  const operations = createOperationReview({
    token,
    surface,
    conversation: () => conversationId,
    openPanel,
    say: (text) => host().onMessage(text),
    conclude: (pressed, text) => host().onOutcome?.({ conversationId, pressed, text }),
    onReceipt: (receipt) => host().onReceipt?.(receipt),
    loadCatalog,
    begin,
    stay: () => stay.signal,
  });

  /** What the House knows under a name; undefined where nobody could look. */
  const lookUp = (kind: string, query: string, signal?: AbortSignal): Promise<ReplyRecord | undefined> =>
    askHouse(`/ai/capabilities/resolve-entity?${new URLSearchParams({ kind, q: query })}`, { token, signal }).then(
      (answer) => ({ ...asRecord(answer), query }),
      () => undefined,
    );

  /** The only record that a name stands for. */
  function onlyRecord(reply?: ReplyRecord): string | undefined {
    const matches = asList(reply?.matches).map(asRecord);
    const found = [asRecord(reply?.match), ...(matches.length === 1 ? matches : [])];
    return found.map((record) => firstId(record, "ref", "id", "client_key")).find(Boolean);
  }

  /** Opens the panel on the record that the member named, unless they went on meanwhile. */
  async function openFound(wish: CustomWish, answer: ReturnType<typeof lookUp>): Promise<void> {
    const { signal } = stay;
    const reply = await answer;
    if (signal.aborted || opened !== wish) return;
    const id = onlyRecord(reply);
    openPanel({
      ...wish,
      ...(id && { entity_id: id }),
      resolvingEntity: false,
      resolvedEntity: reply ?? { status: "none", matches: [] },
    });
    if (reply) raise("zq:entity-resolved", reply);
  }

  function openWorkflow(
    { command, capability }: Workflow,
    asks?: AskedPlace,
    found?: ReturnType<typeof lookUp>,
  ): HandleResult {
    const label = capability.label.replace(/^open\s+/i, "");
    if (command.type === "doc-search") {
      openPanel({ ...command, ...(asks && { filters: { ...asks } }) });
      return { handled: true, message: `Opening ${label}.` };
    }
    const wish = {
      ...command,
      ...(asks && { filters: { ...command.filters, ...asks } }),
      query: asks?.community || asks?.location || command.query || "",
    };
    if (found) {
      const first = { ...wish, resolvingEntity: true };
      openPanel(first);
      void openFound(first, found);
    } else {
      openPanel(wish);
    }
    const next =
      command.action === "prepare"
        ? " Review the form and select the intended record before you submit. Nothing has been submitted or signed."
        : "";
    return { handled: true, message: `Opening ${label}.${next}` };
  }

  async function answer(text: string, signal: AbortSignal, asks?: AskedPlace): Promise<HandleResult> {
    const resolution = resolveChatCapability(text, await loadCatalog(signal), {
      houseMode,
      nativePanels: host().nativePanels,
    });
    if (!resolution) return { handled: false };
    if (resolution.unavailable) return refused(resolution.message);
    if (resolution.command?.type === "doc-search" && LATEST_DOCUMENT.test(text)) {
      const latest = await findDocument("", signal);
      signal.throwIfAborted();
      if (latest) {
        openPanel({ ...resolution.command, docId: latest.id });
        return { handled: true, message: `Opening ${latest.title || "your latest document"}.` };
      }
    }
    if (resolution.command) {
      const { entityKind, entityQuery, isGuess } = resolution;
      // Nobody waits long for what may be no name.
      const patience = isGuess ? AbortSignal.any([signal, AbortSignal.timeout(GUESS_MS)]) : undefined;
      const found = entityKind && entityQuery ? lookUp(entityKind, entityQuery, patience) : undefined;
      // "Heron tower" is a home; "less than 2 million" is none, and the concierge hears it like any other search.
      if (isGuess && ((await found)?.status ?? "none") === "none") return { handled: false };
      signal.throwIfAborted();
      const entity_id = isGuess && onlyRecord(await found);
      if (entity_id) {
        const { panel_id: key, capability } = resolution;
        return openWorkflow({ ...resolution, command: { type: "custom", key, title: capability.label, entity_id } });
      }
      return openWorkflow(resolution, asks, found);
    }
    panelFilters.set(NO_FILTERS);
    if (!conversationId) {
      return refused("Open a conversation before preparing this action. Your request has not been submitted.");
    }
    return operations.propose(resolution.capability, resolution.arguments, signal);
  }

  /** Does what a message asks of the House's capabilities. Never fails: the result says what became of it. */
  async function handle(text: string, { signal: stop }: { signal?: AbortSignal } = {}): Promise<HandleResult> {
    globalThis.__zqZeroMatchTurn = false;
    const asked = withoutRefusals(text);
    if (isVideoCallRequest(asked)) {
      raise("zq:start-video-call", { query: text });
      return { handled: true, message: "Initiating Zorv Qent video call…" };
    }
    const section = extractListingDetailCommand(asked);
    if (section) raise("zq:listings-detail-command", { section, query: text });
    const search = searchBy(text);
    if (search) {
      panelFilters.set(search);
      dispatchPanelFilter({ filters: search, replace: true, query: text });
    }
    const { actorRole } = actor();
    const intent = matchChatCapability(text, actorRole === "unknown" ? "" : actorRole);
    if (!intent || intent.isFilterInstruction) return { handled: false };

    const signal = begin(stop);
    try {
      const result = await answer(text, signal, intent.isPropertyLookup ? search : filtersIn(text).filters);
      return signal.aborted ? { handled: true, stale: true } : result;
    } catch (failure) {
      if (signal.aborted) return { handled: true, stale: true };
      return refused(failureText(failure, "The workflow is unavailable. Please retry."));
    }
  }

  const setPanelFilters = (filters: object) => panelFilters.set(filtersOf(filters));
  const applyUiDirective = (directive: unknown) =>
    followUiDirective(directive, { openPanel, panelFilters, placeCard: cards.upsertInlineCard, actor });

  /** Follows the page's events until the conversation is left; gives what leaves it. */
  function enter(keptAs = thread): () => void {
    conversationId = keptAs;
    stay = new AbortController();
    enterConversation(thread);
    // The catalog is for the next message. One that comes sooner, or after a failure, reads it itself.
    const { signal } = stay;
    if (conversationId) void whenIdle().then(() => loadCatalog(signal).catch(() => {}));
    const stops = [
      hear("zq:panel-filter", ({ clear, replace, filters }) => {
        if (clear || replace) setPanelFilters(clear ? {} : filters);
      }),
      hear("zq:open-panel", ({ clear, filters, entity_id }) => {
        if (clear || !(filters || entity_id)) setPanelFilters({});
      }),
      hear("zq:ui-directive", applyUiDirective),
      hear("zq:inject-chat-card", (card) => cards.upsertInlineCard(card.card ?? card)),
    ];
    return () => {
      for (const stop of stops) stop();
      stay.abort();
      newest.abort();
    };
  }

  return {
    catalog,
    panelFilters,
    operation: operations.open,
    enter,
    handle,
    decide: operations.decide,
    openReceipt: operations.openReceipt,
    openRecord: operations.openRecord,
    openPanel,
    /** What waits for this card is offered no more. */
    dropTaskOf: ({ dedup_key }: InlineCard) => {
      if (dedup_key) dropResumableTask(dedup_key, actor());
    },
    setPanelFilters,
    applyUiDirective,
    inlineCards: cards.inlineCards,
    upsertInlineCard: cards.upsertInlineCard,
    dismissInlineCard: cards.dismissInlineCard,
    updateInlineCardFields: cards.updateInlineCardFields,
    confirmOperation: cards.confirmOperation,
  };
}

export type ChatCapabilities = ReturnType<typeof createChatCapabilities>;
