/*
 * Puts the conversations and the House mail under two tabs and decides which is in front. The
 * first choice comes from the caller or else from the page's address; later the member's clicks
 * and each new request from the caller change it. Both panes are hidden rather than removed, so
 * their state outlives a change of tab, but the mail isn't built until it is first wanted.
 */
import { type ReactNode, useEffect, useState } from "react";
import { takeFromAddress } from "../../shell/takeFromAddress";
import { Tabs } from "../../ui/panels/Tabs";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { HouseMirror } from "./house/HouseMirror";
import styles from "./MessagesTabs.module.css";

type MessageTab = "chat" | "email";

interface EmailTabProps {
  threadId?: string;
  seq: number;
  onSettings?: () => void;
}

function EmailTab({ threadId, seq, onSettings }: EmailTabProps) {
  return (
    <div className={styles.mail} data-testid="messages-email">
      {onSettings ? (
        <PortalButton small data-testid="email-settings-link" onClick={onSettings}>
          Email settings
        </PortalButton>
      ) : null}
      <HouseMirror
        title="EMAIL WITH THE HOUSE"
        source="From the House mailbox"
        off={<p data-testid="email-house-off">Email with the House is not switched on yet.</p>}
        initialThreadId={threadId}
        seq={seq}
      />
    </div>
  );
}

interface MessagesTabsProps {
  /** The conversations. They go on while the mail is in front. */
  chat: ReactNode;
  /** The tab that is asked for, anew with each `openSeq`. */
  initialTab?: MessageTab;
  initialThreadId?: string;
  openSeq?: number;
  /** Leads to where mailboxes are looked after. */
  onSettings?: () => void;
}

/**
 * The mere presence of `email` counts, whatever its value: `?email`, `?email=1` and `?email=0` all
 * open the mail.
 */
const wishOfAddress = (): MessageTab => (new URLSearchParams(window.location.search).has("email") ? "email" : "chat");

/** Conversations and mail, side by side. */
export function MessagesTabs({ chat, initialTab, initialThreadId, openSeq = 0, onSettings }: MessagesTabsProps) {
  // Read once, on the first render, and so before the effect below takes the word out of the
  // address.
  const [tab, setTab] = useState<MessageTab>(() => initialTab ?? wishOfAddress());
  // Goes from false to true and not back, so mail once opened stays mounted behind the chat.
  const [hasMail, setHasMail] = useState(tab === "email");
  const [heard, setHeard] = useState({ initialTab, openSeq });
  // Compares with the request last heard, during render, so the old tab isn't painted first. With
  // `initialTab` still "email", `openSeq` going from 1 to 2 brings the mail forward again, even if
  // the member had gone to the chat.
  if (heard.initialTab !== initialTab || heard.openSeq !== openSeq) {
    // Has to happen along with the change of tab: otherwise the condition would stay true and
    // React would render without end.
    setHeard({ initialTab, openSeq });
    if (initialTab) setTab(initialTab);
  }
  if (tab === "email" && !hasMail) setHasMail(true);

  // A link's word counts once.
  useEffect(() => void takeFromAddress("email"), []);

  return (
    <div className={styles.tabs} data-testid="messages-tabs">
      <Tabs
        label="Messages and email"
        selected={tab}
        tabs={[
          { id: "chat", label: "Chat", "data-testid": "messages-tab-chat" },
          { id: "email", label: "Email", "data-testid": "messages-tab-email" },
        ]}
        onSelect={setTab}
      >
        <div hidden={tab !== "chat"} className={styles.chat} data-testid="messages-chat">
          {chat}
        </div>
        {hasMail ? (
          <div hidden={tab !== "email"} className={styles.pane}>
            <EmailTab threadId={initialThreadId} seq={openSeq} onSettings={onSettings} />
          </div>
        ) : null}
      </Tabs>
    </div>
  );
}
