import type { ReactNode } from "react";
import type { ChatExportRow } from "../../chat/exports/chatTranscript";
import { asText } from "../../session/replyFields";
import { lazyView } from "../../ui/lazyView";
import { CLIENT_PANEL_ALIASES } from "../../workspace/panels/seatPanelAliases";
import type { CustomPanelInputs, PanelCustomViews } from "../../workspace/splitView/panelCommand";

const LegalPanel = lazyView(async () => (await import("../../chat/counsel/LegalPanel")).LegalPanel);
const ChatFilesPanel = lazyView(async () => (await import("../../chat/exports/ChatFilesPanel")).ChatFilesPanel);
const NotesPanel = lazyView(async () => (await import("../../vault/notes/NotesPanel")).NotesPanel);
const SharedWithMe = lazyView(async () => (await import("../../vault/sharing/SharedWithMe")).SharedWithMe);

const TerminalAccount = lazyView(async () => (await import("../client/TerminalAccount")).TerminalAccount);
const TerminalNotices = lazyView(async () => (await import("../client/TerminalNotices")).TerminalNotices);

const ListingsPanel = lazyView(async () => (await import("../../listings/panel/ListingsPanel")).ListingsPanel);

/** Only clients come here. */
const SEAT = "client";

/** The conversation that a panel stands beside. */
export interface PanelConversation {
  convId: string;
  title: string;
  /** The surface that it is held on. */
  source: string;
  transcript: () => readonly ChatExportRow[];
}

interface PanelEntry {
  title: string;
  view: (inputs: CustomPanelInputs) => ReactNode;
}

/** An entry that makes no sense on a screen without a conversation. */
interface ConversationPanelEntry {
  title: string;
  conversationView: (inputs: CustomPanelInputs, conversation: PanelConversation) => ReactNode;
}

/** The terminal's panels, by key. A domain adds its own here; phrases, command sheet and replies find it by the key. */
export const PANELS: Readonly<Record<string, PanelEntry | ConversationPanelEntry>> = {
  legal: { title: "Legal", view: () => <LegalPanel /> },
  zqlistings: {
    title: "Zorv Qent Listings",
    view: ({ seq, clear, panelFilters, entity_id, entityQuery, query }) => (
      <ListingsPanel
        role={SEAT}
        seq={seq}
        initialFilter={clear ? null : panelFilters}
        initialEntityId={entity_id}
        initialQuery={asText(entityQuery) || query}
      />
    ),
  },
  account: {
    title: "Account",
    view: ({ seq, focus_section, highlight_doc_id }) => (
      <TerminalAccount focusSection={asText(focus_section)} highlightDocId={asText(highlight_doc_id)} openSeq={seq} />
    ),
  },
  notices: { title: "Notices", view: () => <TerminalNotices /> },
  notes: { title: "Notes", view: () => <NotesPanel /> },
  shared_files: { title: "Shared Files", view: () => <SharedWithMe /> },
  shared_chat_files: {
    title: "Chat Files",
    // Every opening takes the conversation as it stands by then.
    conversationView: ({ seq }, { convId, ...conversation }) => (
      <ChatFilesPanel key={`${convId} ${seq}`} {...conversation} />
    ),
  },
};

/** The panels that a screen can show, as the split view takes them. */
export function panelViews(conversation: PanelConversation | null): PanelCustomViews {
  const views: Record<string, (inputs: CustomPanelInputs) => ReactNode> = {};
  for (const [key, entry] of Object.entries(PANELS)) {
    if ("view" in entry) views[key] = entry.view;
    else if (conversation) views[key] = (inputs) => entry.conversationView(inputs, conversation);
  }
  // The other names of the panels that are there.
  for (const [name, key] of Object.entries(CLIENT_PANEL_ALIASES)) {
    const view = views[key];
    if (view && !Object.hasOwn(views, name)) views[name] = view;
  }
  return views;
}
