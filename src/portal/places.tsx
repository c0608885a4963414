import type { ReactNode } from "react";
import type { ChatExportRow } from "../chat/exports/chatTranscript";
import { useNewInvitations } from "../mandates/invitations/useNewInvitations";
import type { MandateType } from "../mandates/records/mandateRecords";
import { askedBefore, useWithdrawn } from "../mandates/records/recordedMandates";
import { useUnseenRooms } from "../mandates/rooms/roomsSeen";
import { usePendingSignatures } from "../mandates/signatures/pendingSignatures";
import { useUnreadMessages } from "../messaging/conversations/conversationList";
import { openBookPanel, RE_INTELLIGENCE } from "../portfolio/bookPanel";
import type { ClientProfile } from "../session/clientProfile";
import type { HouseMode } from "../session/houseMode";
import { asRecord, asText } from "../session/requests/replyFields";
import { raise } from "../shell/houseEvents";
import { lazyView } from "../ui/lazy/lazyView";
import type { CustomPanelInputs } from "../workspace/splitView/panelCommand";
import type { WayTo } from "./navigation/useWayTo";
import type { SharedPanel } from "./sharedPanels";
import { useClientProfile } from "./state/useClientProfile";

/** The conversation that a panel stands beside. */
export interface PanelConversation {
  /** Its own id, which it has before the House has opened it. */
  id: string;
  convId: string;
  title: string;
  /** The surface that it is held on. */
  source: string;
  /** Undefined while it hasn't been read. */
  transcript: () => readonly ChatExportRow[] | undefined;
}

/** What a place was opened for, and what it may need of the terminal. */
export interface PlaceInputs {
  /** Differs with each request to open the place, so that the same record opens again when it is asked for again. */
  seq: number;
  /** The record to open. */
  record?: string;
  /** The tab or section to begin with. */
  tab?: string;
  /** What its form begins with, until that says that it does. */
  draft?: Readonly<Record<string, unknown>>;
  onDraftTaken: () => void;
  /** As a panel, all that was asked for, with the filters in force. */
  command?: CustomPanelInputs;
  /** As a panel, the conversation beside it. */
  conversation?: PanelConversation;
  client: ClientProfile;
  wayTo: WayTo;
}

export interface Place {
  title: string;
  /** Its key as a panel beside the conversation. */
  panel?: string;
  /** Its key as a view in the conversation's place. */
  view?: string;
  show: (inputs: PlaceInputs) => ReactNode;
  /** It is as high as its frame, and scrolls by itself. */
  fills?: boolean;
  /** As a view it takes all of the page's width, not the column that the others share. */
  isWide?: boolean;
  /** It makes no sense on a screen without the concierge's conversation. */
  needsConversation?: boolean;
  /** The one desk that has it; without it, both do. */
  desk?: HouseMode;
  /** The one desk that has it as a view, where both have the panel. */
  viewDesk?: HouseMode;
  /** Its view has a line in the header's menu, with how much waits there: a hook, which may follow shared records. */
  menu?: { useCount?: (clientId: string) => number };
}

const BlueprintPanel = lazyView(async () => (await import("./concierge/panels/BlueprintPanel")).BlueprintPanel);
const ClientBriefing = lazyView(async () => (await import("./client/ClientBriefing")).ClientBriefing);
const ClientDealRoomList = lazyView(
  async () => (await import("../mandates/rooms/ClientDealRoomList")).ClientDealRoomList,
);
const ClientMessages = lazyView(async () => (await import("../messaging/screen/ClientMessages")).ClientMessages);
const ClientNoticesPanel = lazyView(async () => (await import("./client/ClientNoticesPanel")).ClientNoticesPanel);
const ClientSignaturesList = lazyView(
  async () => (await import("../mandates/signatures/ClientSignaturesList")).ClientSignaturesList,
);
const ClientPortfolioPanel = lazyView(
  async () => (await import("../portfolio/panel/ClientPortfolioPanel")).ClientPortfolioPanel,
);
const ClientCorporateWorkspace = lazyView(
  async () => (await import("../corporate/workspace/ClientCorporateWorkspace")).ClientCorporateWorkspace,
);
const QuotesPanel = lazyView(async () => (await import("../corporate/quotes/QuotesPanel")).QuotesPanel);
const HouseCalendarPage = lazyView(
  async () => (await import("../market/calendar/HouseCalendarPage")).HouseCalendarPage,
);
const LegalPanel = lazyView(async () => (await import("../chat/counsel/LegalPanel")).LegalPanel);
const ListingsPanel = lazyView(async () => (await import("../listings/panel/ListingsPanel")).ListingsPanel);
const MandatesList = lazyView(async () => (await import("../mandates/requirements/MandatesList")).MandatesList);
const MandateWorkspace = lazyView(
  async () => (await import("../mandates/requirements/MandateWorkspace")).MandateWorkspace,
);
const MarketIntelPanel = lazyView(
  async () => (await import("../market/intelligence/MarketIntelPanel")).MarketIntelPanel,
);
const MessagesTabs = lazyView(async () => (await import("../messaging/mail/MessagesTabs")).MessagesTabs);
const NotesPanel = lazyView(async () => (await import("../vault/notes/NotesPanel")).NotesPanel);
const PrivateInvitationsPanel = lazyView(
  async () => (await import("../mandates/invitations/PrivateInvitationsPanel")).PrivateInvitationsPanel,
);
const SharedPanelView = lazyView(async () => (await import("./SharedPanelView")).SharedPanelView);
const TerminalAccount = lazyView(async () => (await import("./client/TerminalAccount")).TerminalAccount);

/** What was filed from the listings may have been withdrawn since. */
const useFiledWithdrawn = (reference: string) => useWithdrawn("purchase", useClientProfile().id, reference);

/** The client's mandates, and where another one is written. */
const mandates = ({ seq, record, client, command, conversation }: PlaceInputs, writes?: MandateType) => (
  <MandateWorkspace
    client={client}
    seq={seq}
    initialId={record}
    initialMode={writes ?? (command?.mandate_mode === "disposal" ? "disposal" : "purchase")}
    opensComposer={writes !== undefined}
    words={writes && asText(command?.draft)}
    thread={conversation && (conversation.convId || conversation.id)}
    conversationId={conversation?.convId}
  />
);

/** The member's conversations and their mail with the House; a record is one of whichever is asked for. */
const messages = ({ seq, record, tab, wayTo }: PlaceInputs) => {
  const isMail = tab === "email";
  return (
    <MessagesTabs
      initialTab={isMail ? "email" : record ? "chat" : undefined}
      initialThreadId={isMail ? record : undefined}
      openSeq={seq}
      onSettings={wayTo("account", undefined, "email")}
      chat={
        <ClientMessages
          openConversation={record && !isMail ? { id: record, seq, reply: tab === "reply" } : undefined}
          onOpenDeals={wayTo("deals")}
        />
      }
    />
  );
};

/** To what there is to sign; beside the conversation in the same panel, whose way back keeps what was typed. */
const toSignatures = (conversation: PlaceInputs["conversation"], wayTo: WayTo) => (id?: string) =>
  conversation ? raise("zq:open-panel", { id: "signatures", entity_id: id }) : wayTo("signatures", id)?.();

/** The client's book, beside the conversation or as large as the terminal. The way from one to the other keeps the tab. */
const portfolio = ({ seq, record, tab, client, command, conversation, wayTo, draft, onDraftTaken }: PlaceInputs) => (
  <ClientPortfolioPanel
    client={client}
    sellDraft={draft}
    onSellDraftConsumed={onDraftTaken}
    openSeq={seq}
    initialEntityId={record}
    initialTab={tab}
    initialQuery={asText(command?.entityQuery) || command?.query}
    focusAction={asText(command?.focus_action) || undefined}
    isFullWorkspace={!command}
    onSignatures={toSignatures(conversation, wayTo)}
    onOpenConciergePrompt={command ? undefined : (prompt) => raise("zq:concierge-prompt", prompt)}
    onToggleFullWorkspace={(subTab, labHome) =>
      command ? wayTo("portfolio", labHome, subTab)?.() : openBookPanel(subTab, labHome)
    }
  />
);

/** A panel that every conversation has. */
const shared =
  (panel: SharedPanel): Place["show"] =>
  ({ command, conversation }) =>
    command && <SharedPanelView panel={panel} command={command} conversation={conversation} />;

/** Only clients come here. */
const SEAT = "client";

/**
 * The terminal's screens but for the conversation, each declared once: whatever shows them or leads to them follows
 * from here. A domain adds its own, each with the code that loads when it is first shown.
 */
export const PLACES: readonly Place[] = [
  {
    title: "Briefing",
    panel: "briefing",
    view: "home",
    desk: "real_estate",
    menu: {},
    show: ({ client, wayTo }) => <ClientBriefing client={client} wayTo={wayTo} />,
  },
  {
    title: "Zorv Qent Listings",
    panel: "zqlistings",
    desk: "real_estate",
    show: ({ seq, record, client, command }) => (
      <ListingsPanel
        role={SEAT}
        seq={seq}
        initialFilter={command?.clear ? null : command?.panelFilters}
        initialEntityId={record}
        initialQuery={asText(command?.entityQuery) || command?.query}
        resolvedEntity={asRecord(command?.resolvedEntity)}
        useWithdrawn={useFiledWithdrawn}
        findFiled={(requirement, onlyStanding) => askedBefore(client.id, requirement, onlyStanding)}
      />
    ),
  },
  {
    title: "My Requirements",
    panel: "requirements",
    view: "requirements",
    desk: "real_estate",
    show: (asked) => mandates(asked),
  },
  {
    title: "File a Requirement",
    panel: "requirement_form",
    desk: "real_estate",
    show: (asked) => mandates(asked, "purchase"),
  },
  {
    title: "Purchase an Asset",
    panel: "purchase_mandate",
    desk: "real_estate",
    show: (asked) => mandates(asked, "purchase"),
  },
  {
    title: "Sell / Dispose of an Asset",
    panel: "disposal_mandate",
    desk: "real_estate",
    show: (asked) => mandates(asked, "disposal"),
  },
  {
    title: "Disposal Form",
    panel: "disposal_form",
    desk: "real_estate",
    show: ({ seq, client, command, conversation, wayTo }) => (
      <ClientPortfolioPanel
        embedded
        initialSell
        client={client}
        openSeq={seq}
        command={command}
        onSignatures={toSignatures(conversation, wayTo)}
      />
    ),
  },
  {
    title: "Mandates",
    panel: "mandates",
    view: "mandates",
    desk: "real_estate",
    show: ({ client, wayTo }) => <MandatesList client={client} onFile={wayTo("requirements")} />,
  },
  {
    title: RE_INTELLIGENCE.title,
    panel: "re_intelligence",
    view: "re_intelligence",
    desk: "real_estate",
    show: portfolio,
  },
  {
    title: "Portfolio",
    panel: "portfolio",
    view: "portfolio",
    desk: "real_estate",
    show: portfolio,
  },
  {
    title: "Deal Rooms",
    panel: "deals",
    view: "deals",
    desk: "real_estate",
    menu: { useCount: useUnseenRooms },
    show: ({ seq, record, client, wayTo }) => (
      <ClientDealRoomList client={client} initialId={record} seq={seq} onGoHome={wayTo("home")} />
    ),
  },
  {
    title: "Signatures",
    panel: "signatures",
    view: "signatures",
    menu: { useCount: usePendingSignatures },
    show: ({ seq, record, client, wayTo }) => (
      <ClientSignaturesList client={client} initialId={record} seq={seq} onGoHome={wayTo("home")} />
    ),
  },
  {
    title: "Private Invitations",
    panel: "invitations",
    view: "invitations",
    desk: "real_estate",
    menu: { useCount: useNewInvitations },
    show: ({ client, record, seq }) => <PrivateInvitationsPanel client={client} initialId={record} seq={seq} />,
  },
  {
    title: "Calendar",
    panel: "calendar",
    view: "calendar",
    isWide: true,
    menu: {},
    show: ({ record, seq }) => <HouseCalendarPage record={record} seq={seq} />,
  },
  {
    title: "Messages & Email",
    panel: "messages",
    view: "messages",
    fills: true,
    menu: { useCount: useUnreadMessages },
    show: (asked) => messages(asked),
  },
  {
    title: "Email",
    panel: "email",
    show: (asked) => messages({ ...asked, tab: "email" }),
  },
  {
    title: "Account",
    panel: "account",
    view: "account",
    menu: {},
    show: ({ seq, tab, record }) => <TerminalAccount focusSection={tab} highlightDocId={record} openSeq={seq} />,
  },
  {
    title: "House Notices",
    panel: "notices",
    view: "notices",
    viewDesk: "real_estate",
    show: ({ client }) => <ClientNoticesPanel client={client} />,
  },
  {
    title: "Project Blueprint",
    panel: "project",
    desk: "corporate",
    fills: true,
    needsConversation: true,
    show: () => <BlueprintPanel />,
  },
  {
    title: "Corporate Projects & Quotations",
    panel: "corporate_quotes",
    desk: "corporate",
    show: ({ record, seq, wayTo }) => <QuotesPanel asked={record} seq={seq} onOpenFull={wayTo("corporate")} />,
  },
  {
    title: "Private Office",
    panel: "corporate_services",
    view: "corporate",
    isWide: true,
    desk: "corporate",
    menu: {},
    show: ({ command, client, wayTo, tab, seq }) => (
      <ClientCorporateWorkspace
        initialTab={tab}
        openSeq={seq}
        section={command ? "services" : "all"}
        memberName={client.name}
        onOpenFull={command && wayTo("corporate")}
      />
    ),
  },
  {
    title: "Zorv Qent Opportunities",
    panel: "corporate_investments",
    desk: "corporate",
    show: ({ wayTo }) => <ClientCorporateWorkspace section="investments" onOpenFull={wayTo("corporate")} />,
  },
  { title: "Market Intelligence", panel: "market_intel", desk: "real_estate", show: () => <MarketIntelPanel /> },
  { title: "Notes", panel: "notes", show: () => <NotesPanel /> },
  { title: "Legal", panel: "legal", show: () => <LegalPanel /> },
  { title: "Meetings", panel: "shared_meetings", show: shared("shared_meetings") },
  { title: "Mailbox Settings", panel: "shared_mailbox", show: shared("shared_mailbox") },
  { title: "Shared Files", panel: "shared_files", show: shared("shared_files") },
  { title: "Chat Files", panel: "shared_chat_files", needsConversation: true, show: shared("shared_chat_files") },
];

export const PANEL_KEYS: readonly string[] = PLACES.flatMap(({ panel }) => panel ?? []);

export const placeOfPanel = (key: string) => PLACES.find(({ panel }) => panel === key);
export const placeOfView = (key: string) => PLACES.find(({ view }) => view === key);
