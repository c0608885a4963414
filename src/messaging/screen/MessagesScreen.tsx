import { type ReactNode, useEffect, useRef, useState, useSyncExternalStore } from "react";
import { useNarrowWindow } from "../../ui/useNarrowWindow";
import { useRecordPanes } from "../../ui/useOpenedRecord";
import { ConversationList } from "./ConversationList";
import { ConversationPane } from "./ConversationPane";
import styles from "./MessagesScreen.module.css";
import { type MessagingCore, startMessaging } from "./messagingCore";
import type { ScreenSettings } from "./screenSettings";

/** A core for as long as the screen is shown; one that comes back has the same conversation open. */
export function useMessagingCore(first: string): MessagingCore | undefined {
  const [core, setCore] = useState<MessagingCore>();
  const last = useRef(first);
  useEffect(() => {
    const started = startMessaging(last.current);
    setCore(started);
    return () => {
      last.current = started.opened.get()?.cid ?? "";
      started.stop();
    };
  }, []);
  return core;
}

interface MessagesScreenProps {
  core: MessagingCore;
  settings: ScreenSettings;
  /** Stands above the list: what begins a conversation. */
  beginnings: ReactNode;
  focusSignal?: string;
}

/** The list of conversations and the open one, side by side or one at a time. */
export function MessagesScreen({ core, settings, beginnings, focusSignal }: MessagesScreenProps) {
  const { mode } = useSyncExternalStore(core.state.subscribe, core.state.get);
  const opened = useSyncExternalStore(core.opened.subscribe, core.opened.get);
  const isPhone = useNarrowWindow() && settings.followsWindow;
  const close = () => core.open("");
  const panes = useRecordPanes(opened?.cid ?? null, {
    besideFrom: isPhone ? undefined : settings.besideFrom,
    onBack: close,
  });
  if (mode === "off") return <p className={styles.off}>Messaging is not available right now.</p>;
  return (
    <div className={styles.screen} style={{ "--list": `${settings.listWidth}px` } as React.CSSProperties}>
      <nav ref={panes.list} data-conversations="" aria-label="Conversations" className={styles.list}>
        {beginnings}
        <ConversationList core={core} openedId={opened?.cid ?? ""} onOpen={core.open} none={settings.noConversations} />
      </nav>
      <section ref={panes.record} aria-label="Conversation" className={styles.conversation}>
        {opened ? (
          <ConversationPane
            key={opened.cid}
            core={core}
            settings={settings}
            opened={opened}
            onBack={close}
            focusSignal={focusSignal}
          />
        ) : (
          <p className={styles.off}>Select a conversation</p>
        )}
      </section>
    </div>
  );
}
