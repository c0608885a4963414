import { type ReactNode, useCallback, useEffect, useRef, useState, useSyncExternalStore } from "react";
import { moveFocusByArrows } from "../../ui/focus/focusKeys";
import { recentPress } from "../../ui/focus/recentPress";
import { useFocusBack } from "../../ui/focus/useFocusBack";
import { LazyPart } from "../../ui/lazy/LazyPart";
import { lazyView } from "../../ui/lazy/lazyView";
import { useRecordPanes } from "../../ui/lists/useOpenedRecord";
import { PanelHead } from "../../ui/panels/PanelHead";
import { SignButton } from "../../ui/primitives/WordButton";
import { useNarrowWindow } from "../../ui/window/useNarrowWindow";
import type { Conversation } from "../conversations/conversationRecords";
import { ConversationList } from "./ConversationList";
import { ConversationPane } from "./ConversationPane";
import styles from "./MessagesScreen.module.css";
import { type MessagingCore, startMessaging } from "./messagingCore";
import type { ScreenSettings } from "./screenSettings";

const ConversationSearch = lazyView(async () => (await import("../tools/ConversationSearch")).ConversationSearch);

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
  /** Stands above the list: what begins a conversation. What does so at once may end the search. */
  beginnings: (endSearch: () => void) => ReactNode;
  /** Stands beside the list's title, for the member's own. */
  own?: ReactNode;
  /** Stands beside an open conversation's title. */
  about?: (cid: string, conversation: Conversation | undefined) => ReactNode;
  focusSignal?: string;
  /** Leads to the member's deals; without it nothing does. */
  onOpenDeals?: () => void;
}

/** The list of conversations and the open one, side by side or one at a time. */
export function MessagesScreen({
  core,
  settings,
  beginnings,
  own,
  about,
  focusSignal,
  onOpenDeals,
}: MessagesScreenProps) {
  const { mode } = useSyncExternalStore(core.state.subscribe, core.state.get);
  const opened = useSyncExternalStore(core.opened.subscribe, core.opened.get);
  const isNarrow = useNarrowWindow();
  const isPhone = isNarrow && settings.followsWindow;
  const openedId = opened?.cid ?? "";
  /** How often the member has opened it from the list, to go on in its field: a phone's keyboard would cover it. */
  const [chosen, setChosen] = useState({ cid: openedId, times: 0 });
  // Another button may have opened it. What opens otherwise takes the caret from nobody.
  if (chosen.cid !== openedId) setChosen({ cid: openedId, times: !isNarrow && recentPress() ? 1 : 0 });
  const open = useCallback(
    (cid: string) => {
      core.open(cid);
      if (!isNarrow) setChosen(({ times }) => ({ cid, times: times + 1 }));
    },
    [core, isNarrow],
  );
  const close = () => core.open("");
  const panes = useRecordPanes(opened?.cid ?? null, {
    besideFrom: isPhone ? undefined : settings.besideFrom,
    onBack: close,
  });
  const [isSearching, setSearching] = useState(false);
  useFocusBack(isSearching);
  if (mode === "off") return <p className={styles.off}>Messaging is not available right now.</p>;
  const list = <ConversationList core={core} openedId={openedId} onOpen={open} settings={settings} />;
  return (
    <div className={styles.screen} style={{ "--list": `${settings.listWidth}px` } as React.CSSProperties}>
      <nav ref={panes.list} data-conversations="" aria-label="Conversations" className={styles.list}>
        <PanelHead title="Messages">
          {own}
          <SignButton
            sign="search"
            size={15}
            label="Search all messages"
            aria-expanded={isSearching}
            onClick={() => setSearching(!isSearching)}
          />
        </PanelHead>
        {beginnings(() => setSearching(false))}
        {isSearching ? (
          <LazyPart>
            <ConversationSearch onOpen={core.open} onClose={() => setSearching(false)}>
              {list}
            </ConversationSearch>
          </LazyPart>
        ) : (
          // biome-ignore lint/a11y/noStaticElementInteractions: hears the keys of its rows
          <div onKeyDown={(event) => moveFocusByArrows(event, event.currentTarget.querySelectorAll("button"))}>
            {list}
          </div>
        )}
      </nav>
      <section ref={panes.record} aria-label="Conversation" className={styles.conversation}>
        {opened ? (
          <ConversationPane
            key={opened.cid}
            core={core}
            settings={settings}
            opened={opened}
            about={about}
            onBack={close}
            focusSignal={chosen.times ? `${focusSignal} ${chosen.times}` : focusSignal}
            onOpenDeals={onOpenDeals}
          />
        ) : (
          <p className={styles.off}>Select a conversation</p>
        )}
      </section>
    </div>
  );
}
