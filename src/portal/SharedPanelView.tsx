import { getSessionCacheKey } from "../session/sessionStore";
import { lazyView } from "../ui/lazy/lazyView";
import type { CustomPanelInputs } from "../workspace/splitView/panelCommand";
import type { PanelConversation } from "./places";
import type { SharedPanel } from "./sharedPanels";

const ChatFilesPanel = lazyView(async () => (await import("../chat/exports/ChatFilesPanel")).ChatFilesPanel);
const MailboxSettingsPanel = lazyView(
  async () => (await import("../messaging/mail/member/MailboxSettingsPanel")).MailboxSettingsPanel,
);
const SharedMeetingsPanel = lazyView(
  async () => (await import("../meetings/launch/SharedMeetingsPanel")).SharedMeetingsPanel,
);
const SharedWithMe = lazyView(async () => (await import("../vault/sharing/SharedWithMe")).SharedWithMe);

const NOTHING_SAID = () => [];

interface SharedPanelViewProps {
  panel: SharedPanel;
  command: CustomPanelInputs;
  /** Another one has panels of its own. */
  conversation?: PanelConversation;
}

/** One of the panels that every conversation shares, beside its conversation. */
export function SharedPanelView({ panel, command, conversation }: SharedPanelViewProps) {
  const { id, convId, title, source = "", transcript = NOTHING_SAID } = conversation ?? {};
  // React prints keys in its warnings: the person, never their session.
  const keyOf = (...scope: unknown[]) => JSON.stringify([getSessionCacheKey(), source, ...scope]);
  // Its own id stays when the House opens the conversation, and with it what was begun in a panel.
  const key = keyOf(id);
  switch (panel) {
    case "shared_files":
      return <SharedWithMe key={key} />;
    case "shared_meetings":
      return <SharedMeetingsPanel key={key} />;
    case "shared_mailbox":
      return <MailboxSettingsPanel key={key} />;
    // An export needs what the House remembers, and every opening takes the conversation as it stands by then.
    case "shared_chat_files":
      return <ChatFilesPanel key={keyOf(convId, command.seq)} transcript={transcript} title={title} source={source} />;
  }
}
