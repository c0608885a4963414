/*
 * Holds one conversation together in the places where it can go on: the bar at the foot of a view,
 * the console that opens above it, and a panel over the view. A line from any of them goes through
 * `talk`, which builds its request from what is on the screen at that moment. Whatever opens a
 * panel here ends in `openPanel`, which sets the command and the open state together. The hooks
 * for capabilities, turns and tool runs refer to one another inside callbacks, some before the
 * other is declared, so those callbacks must not be called while the dock is still rendering.
 */
import { useCallback, useEffect, useMemo, useState, useSyncExternalStore } from "react";
import { normalizeChat } from "../../chat/exports/chatTranscript";
import { answerToText } from "../../chat/questions/questionAnswers";
import type { UiDirective } from "../../chat/stream/aiStreamTypes";
import { openComposers } from "../../messaging/composer/openComposers";
import type { ClientProfile } from "../../session/clientProfile";
import { changeKeptText } from "../../session/keptText/useKeptText";
import { firstId, type ReplyRecord } from "../../session/requests/replyFields";
import { raise } from "../../shell/houseEvents";
import { useHouseEvent } from "../../shell/useHouseEvent";
import { LazyPart } from "../../ui/lazy/LazyPart";
import { lazyView } from "../../ui/lazy/lazyView";
import { isNarrowWindow } from "../../ui/window/useNarrowWindow";
import type { ActivePropertyContext } from "../../workspace/activePropertyContext";
import { directivePayload } from "../../workspace/capabilities/uiDirectives";
import { useChatCapabilities } from "../../workspace/capabilities/useChatCapabilities";
import { beginDraft } from "../../workspace/composer/messageDraft";
import { type ThreadActions, ThreadActionsContext } from "../../workspace/conversation/threadActions";
import { isMember, type ThreadMessages } from "../../workspace/conversation/threadMessages";
import { isListingsPanelKey } from "../../workspace/panels/listingPanelKeys";
import type { PanelCommand, PanelCustomViews, PanelWish, SendPanelLine } from "../../workspace/splitView/panelCommand";
import type { PanelContext } from "../../workspace/splitView/panelContext";
import "../../workspace/openRequests";
import { activeListingOf } from "../concierge/state/activeListing";
import { homesLines } from "../concierge/turn/beforeMember";
import type { Place } from "../places";
import { CONSOLE_PLACEHOLDER, ConsoleBar, ConsoleField } from "./ConsoleBar";
import { ConsolePanel, ConsoleThread } from "./ConsolePanel";
import { consoleConversationId } from "./consoleMessages";
import { OWN_PANELS, ownPanels } from "./consolePanels";
import { consoleSystemPrompt, isCorporateConsole, screenContext } from "./consolePrompt";
import { useToolRuns, waitsForApproval } from "./toolRuns";
import { CONSOLE_DRAFT, type ConsoleMessageExtras, useConsoleTurn } from "./useConsoleTurn";

/**
 * Both parts come later than the dock itself. For the panel this means a time in which it is open
 * but can't yet be written in, which `shown` accounts for by being undefined.
 */
const ConsoleVoice = lazyView(async () => (await import("./ConsoleVoice")).ConsoleVoice);
const SplitView = lazyView(async () => (await import("../../workspace/splitView/SplitView")).SplitView);

/**
 * One object for all renders. A new `{}` as the default would differ each time and renew
 * everything memoised from it, such as the list of panels.
 */
const NO_VIEWS: PanelCustomViews = {};

const HINTS = {
  house: {
    withTools:
      "Instruct the House in plain words. Changes appear here for your approval before anything is filed, and client facing amendments still go to the client to accept.",
    without: "Ask the House about what is on this screen.",
  },
  corporate: {
    withTools:
      "Instruct ZORV QENT Corporate Intelligence in plain words. Proposed mandate, milestone, or quotation actions appear here for your approval before anything is filed.",
    without:
      "Ask ZORV QENT Corporate Intelligence about mandates, blueprints, quotations, or milestones on this screen.",
  },
};

/** How many messages the conversation has. */
function MessageCount({ messages }: { messages: ThreadMessages }) {
  // Zero becomes null, since React would otherwise print a “0” beside an empty conversation.
  // `messages.ids` has to return the same array until the list changes, or the component would
  // render without end.
  return useSyncExternalStore(messages.onList, messages.ids).length || null;
}

interface ConsoleDockProps {
  /** The view that it stands under, which has a conversation of its own. */
  module?: string;
  /** What the host says of its screen. */
  context?: ReplyRecord;
  /** What the member reads there. */
  readView?: () => string;
  /** The House may propose changes for the operator to approve. */
  tools?: boolean;
  /** What else the model is told. */
  system?: string;
  placeholder?: string;
  /** Something that was approved or confirmed is done. */
  onApplied?: () => void;
  /**
   * Hears of every directive of a reply, those that open a panel included.
   */
  onUiDirective?: (directive: UiDirective) => void;
  /**
   * Called in addition to `onUiDirective`, and only for an `open_panel` directive that names its
   * panel.
   */
  onOpenPanel?: (payload: ReplyRecord) => void;
  /** The host's panels, which go before the console's own. */
  capabilityViews?: PanelCustomViews;
  /** Whether the member can open what only this desk has. */
  isDeskOpen?: (desk: Place["desk"]) => boolean;
  /** Whose conversation it is. */
  client?: Pick<ClientProfile, "id" | "name">;
}

/**
 * Shared for the same reason as `NO_VIEWS`: the thread's actions are memoised on this object.
 */
const NOBODY = { id: "", name: "" };

/** The House's line at the foot of a view, where the member asks about what they see, and what opens from it. */
export function ConsoleDock({
  module = "HOME",
  context,
  readView = () => "",
  tools = false,
  system = "",
  placeholder = CONSOLE_PLACEHOLDER,
  onApplied,
  onUiDirective,
  onOpenPanel,
  capabilityViews = NO_VIEWS,
  isDeskOpen = () => true,
  client = NOBODY,
}: ConsoleDockProps) {
  // The id changes with the module, while the messages are held by `talk`.
  const conversationId = useMemo(() => consoleConversationId(module), [module]);
  const corporate = isCorporateConsole(module, context);
  const [expanded, setExpanded] = useState(false);
  const [listing, setListing] = useState<ActivePropertyContext | null>(null);
  // Never set back to null: once a panel has been opened, the split view stays mounted and is
  // merely told that it is closed.
  const [command, setCommand] = useState<PanelCommand | null>(null);
  const [panelOpen, setPanelOpen] = useState(false);
  /** What the panel shows; undefined until its code has come, and whoever writes goes on in the bar. */
  const [shown, setShown] = useState<PanelContext | null>();
  /** How often somebody has asked for the line, since a panel last opened or closed. */
  const [presses, setPresses] = useState(0);
  // The module of the last render. Comparing it here, and not in an effect, lets React start over
  // before anything is drawn, so the old panel never flashes over the new view.
  const [shownModule, setShownModule] = useState(module);
  if (shownModule !== module) {
    // It would lie over the view that the member has gone to.
    setShownModule(module);
    setPanelOpen(false);
    setPresses(0);
    // In other views an open console stays open.
    if (module === "MESSAGES") setExpanded(false);
  }
  const talksToOthers = useSyncExternalStore(openComposers.subscribe, openComposers.get) > 0;
  // Compared with the last value so that the console closes at the moment a composer opens, and
  // not at every render after it. A member can therefore expand it again while the composer is
  // still there.
  const [talked, setTalked] = useState(talksToOthers);
  if (talked !== talksToOthers) {
    setTalked(talksToOthers);
    // The open console would cover the field in which the member writes to somebody else.
    if (talksToOthers && !panelOpen) setExpanded(false);
  }
  useHouseEvent("zq:active-listing-context", setListing);
  useHouseEvent("zq:clear-active-context", () => setListing(null));

  // What can open as a panel: the console's own keys and those of the host's views. `canOpen`
  // below checks against the same list.
  const nativePanels = useMemo(() => [...OWN_PANELS, ...Object.keys(capabilityViews)], [capabilityViews]);
  const openPanel = useCallback(
    (wish: PanelWish) => {
      // The number has to grow with each wish, so that asking twice for the same panel gives two
      // different commands. If the clock reads 1000 at both, the first gets 1000 and the second
      // max(1000, 1001) = 1001.
      setCommand((last) => ({ ...wish, seq: Math.max(Date.now(), (last?.seq ?? 0) + 1) }) as PanelCommand);
      setPanelOpen(true);
      // Whoever is writing goes on in the panel; on a phone its keyboard would cover what has opened.
      setPresses(!isNarrowWindow() && document.activeElement?.ariaLabel === placeholder ? 1 : 0);
    },
    [placeholder],
  );
  // The command stays as it was. The presses go back to zero so that a request for the panel's
  // field doesn't pull the focus into the bar.
  const closePanel = () => {
    setPanelOpen(false);
    setPresses(0);
  };
  const { capabilities, panelFilters, views, commands } = useChatCapabilities({
    conversationId,
    houseMode: /corporate/i.test(module) ? "corporate" : "real_estate",
    nativePanels,
    onOpen: openPanel,
    // `talk` is declared further down. The arrow looks it up when it is called; passing `talk.say`
    // itself would fail during the render.
    onMessage: (text) => void talk.say(text),
    onOutcome: ({ text }) => void talk.say(text),
    onInlineCard: (card) => talk.placeConsoleInlineCard(card),
    onReceipt: onApplied,
  });

  const { talk, busy } = useConsoleTurn({
    place: {
      capabilities,
      // Both have to agree: the dock must have such a panel, and the member must be allowed at its
      // desk. A capability without a panel counts as an empty key.
      canOpen: ({ panel = "", desk }) => nativePanels.includes(panel) && isDeskOpen(desk),
      tools,
      request: (more) => {
        // An empty object is passed on as undefined, so that the context doesn't mention additions
        // that aren't there.
        const isMore = Object.keys(more).length > 0;
        const activeListing = activeListingOf(listing);
        // An open panel lies over the view, and tells all but its list of homes by itself.
        const homes = isListingsPanelKey(shown?.key) ? homesLines() : "";
        // With a panel open the view's own text is left out, as it is covered. In the tests
        // “DR-1003” is sent while the view is free, and the titles of the homes once their panel
        // lies over it.
        const inSight = panelOpen ? homes : readView();
        // What is in sight is spread last and so replaces a `shown` that the host may have put
        // into its context. With nothing in sight the host's context goes through unchanged.
        const screen = screenContext({
          corporate,
          context: inSight ? { ...context, shown: inSight } : context,
          activeListing,
          more: isMore ? more : undefined,
        });
        // Spreading `false` adds nothing, so the optional fields are absent from the request
        // instead of being sent as false.
        return {
          system: consoleSystemPrompt({ corporate, tools, system, screen, openPanel: panelOpen ? shown : null }),
          stream: true,
          conversation_id: conversationId,
          ...(corporate && { surface: "desk-corporate" }),
          ...(screen && { context: screen }),
          ...(tools && { tools: true }),
        };
      },
      onUiDirective: (directive) => {
        onUiDirective?.(directive);
        const payload = directivePayload(directive);
        if (directive.type === "open_panel" && payload.panel_id) onOpenPanel?.(payload);
      },
    },
    onBegin: () => setExpanded(true),
    // The turn may have proposed or changed runs, so the list is asked for again. `toolRuns` is
    // declared below and is read only when a turn ends.
    onEnd: () => void toolRuns.refreshToolRuns(),
  });
  const toolRuns = useToolRuns({
    conversationId: tools ? conversationId : "",
    say: (words) => void talk.say(words),
    onApplied,
  });
  const { refreshToolRuns } = toolRuns;
  // Opening the console brings its runs up to date. The same happens if the function changes while
  // the console is open.
  useEffect(() => {
    if (expanded) void refreshToolRuns();
  }, [expanded, refreshToolRuns]);

  // Puts the words into the draft first and then asks for the focus. The count grows instead of
  // being set to one, because the field reacts to a changed signal and a second wish would
  // otherwise go unnoticed.
  const write = useCallback((words: string) => {
    beginDraft(CONSOLE_DRAFT, words);
    setPresses((pressed) => pressed + 1);
  }, []);
  useHouseEvent("zq:message-the-qent-property", ({ prompt }) => write(prompt));
  // A home among a reply's results.
  useHouseEvent("zorv:open-house-property", (property) => {
    const id = firstId(property, "ref", "id");
    // On the House's desk the listings are a screen of their own.
    if (!capabilityViews.zqlistings) raise("zq:open-listing", { listingId: id, snapshot: property });
    else openPanel({ type: "custom", key: "zqlistings", title: "Zorv Qent Listings", entity_id: id });
  });

  // Everything below the context's provider that uses these actions renders again when this object
  // changes, so it is renewed only with what it reads.
  const actions = useMemo<ThreadActions>(
    () => ({
      client,
      convId: conversationId,
      busy,
      allowUnsure: corporate,
      panelKind: "",
      onFollowUp: (text) => void talk.send(text),
      onWrite: write,
      onAskAgain: (text) => {
        // A reply that broke off has put its question back into the line.
        if (talk.send(text)) changeKeptText(CONSOLE_DRAFT, (written) => (written === text ? "" : written));
      },
      // A custom panel goes through the capabilities first; the other kinds open directly.
      openPanel: (wish) => (wish.type === "custom" ? capabilities.openPanel(wish) : openPanel(wish)),
      onConfirmCard: (card) => {
        void capabilities.upsertInlineCard(card);
        onApplied?.();
      },
      onDismissCard: (card) => {
        // The card and the task that belongs to it are kept separately, so both have to go.
        capabilities.dismissInlineCard(card.seq);
        capabilities.dropTaskOf(card);
      },
      // Being async, it turns the error into a rejected promise, by which the caller learns that
      // the answers were not sent.
      onAnswer: async ({ request, rid }, answers) => {
        if (!talk.send(answerToText(request, answers, rid))) {
          throw new Error("Wait for the current reply to finish, then continue.");
        }
      },
    }),
    [client, conversationId, busy, corporate, talk, capabilities, openPanel, write, onApplied],
  );

  const panels = useMemo<PanelCustomViews>(() => {
    // A function, so the transcript holds the messages as they are when a panel asks for it, not
    // as they were when the panels were put together.
    const transcript = () =>
      normalizeChat(
        talk.messages.all().map((message) => ({ ...message, who: isMember(message) ? "user" : "assistant" })),
        { userLabel: client.name.toUpperCase() || "YOU", botLabel: "ZORV QENT" },
      );
    const ids = { id: conversationId, convId: conversationId };
    const conversation = { ...ids, transcript, title: `${module} conversation`, source: "console" };
    // Later entries win: a view from the capabilities replaces the host's of the same key, and the
    // host's replaces the console's own. The own panels get `openPanel` only where the host has a
    // view for deals.
    return {
      ...ownPanels(conversation, capabilityViews.deals && openPanel),
      ...capabilityViews,
      ...views,
    };
  }, [talk, client.name, conversationId, module, capabilityViews, views, openPanel]);

  /** Takes what is said in a panel, with what goes along from its field. */
  const fromPanel = useCallback(
    (extras: ConsoleMessageExtras): SendPanelLine =>
      (text, options) => {
        // Such a line has already been dealt with on the spot. It is noted in the conversation
        // with its receipt and counts as sent, without a request to the model.
        if (options?.localReceipt) {
          talk.noteDown(text, options.localReceipt);
          return true;
        }
        // Returns what `talk.send` says, so a refused line can be told from one that was taken.
        // The panel's description goes along as an extra.
        return talk.send(text, { ...extras, panel: options?.panelContext.contextPrefix });
      },
    [talk],
  );
  // For lines that a panel sends by itself, without a field and so without papers.
  const onChatCommand = useMemo(() => fromPanel({}), [fromPanel]);

  const { withTools, without } = HINTS[corporate ? "corporate" : "house"];
  // One element for two places: the console shows it while no panel is open, the split view gets
  // it through the chat bridge.
  const thread = <ConsoleThread messages={talk.messages} toolRuns={toolRuns} hint={tools ? withTools : without} />;
  const items = commands.map(({ label, prompt }) => ({ label, example: prompt }));
  // The bar rests only once the panel has reported what it shows; until then the member can go on
  // writing in it. The focus signal goes to the bar while no panel is open, and to the panel's
  // field otherwise, so the two don't compete for it.
  return (
    <ThreadActionsContext value={actions}>
      <ConsoleBar
        placeholder={placeholder}
        open={expanded}
        onToggle={() => setExpanded(!expanded)}
        workflows={items.length > 0 ? [{ title: "CONNECTED WORKFLOWS", items }] : []}
        onWrite={write}
        waiting={toolRuns.runs.filter(waitsForApproval).length}
        listing={corporate ? null : listing}
        onLetGoListing={() => setListing(null)}
        rests={panelOpen && shown !== undefined}
        talksToOthers={talksToOthers}
        busy={busy}
        focusSignal={panelOpen || !presses ? undefined : String(presses)}
        onSend={talk.send}
        onStop={talk.stop}
        tools={
          tools ? (
            <LazyPart>
              <ConsoleVoice
                talk={talk}
                conversationId={conversationId}
                corporate={corporate}
                onRun={() => void refreshToolRuns()}
              />
            </LazyPart>
          ) : null
        }
      >
        {expanded && !panelOpen ? (
          <ConsolePanel module={module} context={context} onClose={() => setExpanded(false)}>
            {thread}
          </ConsolePanel>
        ) : null}
      </ConsoleBar>
      {command ? (
        <LazyPart>
          <SplitView
            open={panelOpen}
            command={command}
            customViews={panels}
            panelFilters={panelFilters}
            onClose={closePanel}
            onContext={setShown}
            onChatCommand={onChatCommand}
            chatBridge={{
              busy,
              thread,
              count: <MessageCount messages={talk.messages} />,
              // The papers and mentions of this field travel in the sender made by `fromPanel`.
              // The last argument is true only for a line without references.
              field: ({ onSay, ...line }) => (
                <ConsoleField
                  {...line}
                  label={placeholder}
                  busy={busy}
                  focusSignal={presses ? String(presses) : undefined}
                  onSend={(text, extras) => onSay(text, fromPanel(extras), !extras.references)}
                  onStop={talk.stop}
                />
              ),
            }}
          />
        </LazyPart>
      ) : null}
    </ThreadActionsContext>
  );
}
