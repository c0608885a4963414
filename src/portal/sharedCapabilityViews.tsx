import type { ChatExportRow } from "../chat/exports/chatTranscript";
import { getSessionCacheKey } from "../session/sessionStore";
import { lazyView } from "../ui/lazy/lazyView";
import type { CustomPanelInputs, PanelView } from "../workspace/splitView/panelCommand";
import type { PanelConversation } from "./places";

const ChatFilesPanel = lazyView(async () => (await import("../chat/exports/ChatFilesPanel")).ChatFilesPanel);
const MailboxSettingsPanel = lazyView(
  async () => (await import("../messaging/mail/member/MailboxSettingsPanel")).MailboxSettingsPanel,
);
const SharedMeetingsPanel = lazyView(
  async () => (await import("../meetings/launch/SharedMeetingsPanel")).SharedMeetingsPanel,
);
const SharedWithMe = lazyView(async () => (await import("../vault/sharing/SharedWithMe")).SharedWithMe);

export const SHARED_CAPABILITY_PANELS = [
  "shared_files",
  "shared_meetings",
  "shared_mailbox",
  "shared_chat_files",
] as const;
export type SharedPanel = (typeof SHARED_CAPABILITY_PANELS)[number];

interface SharedViewsOptions {
  /** Names the conversation that the panels stand beside: another one has panels of its own. */
  scopeKey?: string;
  transcript?: () => readonly ChatExportRow[];
  title?: string;
  /** The surface that the conversation is held on. */
  source?: string;
}

const NOTHING_SAID = () => [];

/** The panels that every conversation with the House shares, whoever holds it. */
export function sharedCapabilityViews({
  scopeKey = "",
  transcript = NOTHING_SAID,
  title,
  source = "",
}: SharedViewsOptions): Record<SharedPanel, PanelView> {
  // React prints keys in its warnings: the person, never their session.
  const scope = JSON.stringify([getSessionCacheKey(), scopeKey]);
  return {
    shared_files: () => <SharedWithMe key={scope} />,
    shared_meetings: () => <SharedMeetingsPanel key={scope} />,
    shared_mailbox: () => <MailboxSettingsPanel key={scope} />,
    // Every opening takes the conversation as it stands by then.
    shared_chat_files: ({ seq }) => (
      <ChatFilesPanel key={`${scope}:${seq}`} transcript={transcript} title={title} source={source} />
    ),
  };
}

interface SharedPanelViewProps {
  panel: SharedPanel;
  command: CustomPanelInputs;
  conversation?: PanelConversation;
}

/** One of them beside a conversation of the concierge. */
export function SharedPanelView({ panel, command, conversation }: SharedPanelViewProps) {
  // Its own id stays when the House opens the conversation, and with it what was begun in a panel; an export needs what
  // the House remembers of it.
  const id = panel === "shared_chat_files" ? conversation?.convId : conversation?.id;
  return sharedCapabilityViews({ ...conversation, scopeKey: `${id}:${conversation?.source}` })[panel](command);
}
