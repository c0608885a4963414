import { useState } from "react";
import { checkIsDesktop } from "../../../shell/deviceTests";
import { ErrorStrip } from "../../../ui/ErrorStrip";
import { LazyPart } from "../../../ui/LazyPart";
import { lazyView } from "../../../ui/lazyView";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import { SpacedLabel } from "../../../ui/primitives/SpacedLabel";
import { useNarrowWindow } from "../../../ui/useNarrowWindow";
import { isListingsPanelKey } from "../../../workspace/panels/listingPanelKeys";
import { changeConcierge, currentThread, surfaceOf } from "../../state/terminalStore";
import { useTerminal, useTerminalStore } from "../../state/useTerminal";
import { ActiveContextBar } from "../composer/ActiveContextBar";
import { Composer } from "../composer/Composer";
import { useConciergeDesk } from "../conciergeDesk";
import { setPanelOpen } from "../state/openPanelRequests";
import { isOpening } from "../state/threadHistory";
import { ThreadView } from "../thread/ThreadView";
import { stopTurn } from "../turn/sendConciergeTurn";
import { toTurnInput } from "../turn/turnInput";
import styles from "./Conversation.module.css";

const ConversationFiles = lazyView(async () => (await import("../ConversationFiles")).ConversationFiles);

/** The conversation on screen, from its head to the composer. `presses` counts what puts the caret into the composer. */
export function Conversation({ presses }: { presses: number }) {
  const store = useTerminalStore();
  const desk = useConciergeDesk();
  const thread = useTerminal(currentThread);
  const surface = useTerminal(surfaceOf);
  const opening = useTerminal(isOpening);
  const busy = useTerminal(({ concierge }) => concierge.running !== null);
  const notice = useTerminal(({ concierge }) => concierge.notice);
  const listing = useTerminal(({ concierge }) => concierge.activeListing);
  const panelOpen = useTerminal(({ concierge }) => concierge.panel.open);
  const panelKey = useTerminal(({ concierge }) => concierge.panel.context?.key);
  const clientName = useTerminal(({ member }) => member?.name ?? "");
  const narrow = useNarrowWindow();
  const [filesOpen, setFilesOpen] = useState(false);
  const closeFiles = () => setFilesOpen(false);
  const messages = thread && store.messagesOf(thread.id);
  return (
    <main className={styles.talk} aria-label="Concierge" aria-busy={opening}>
      <header className={styles.head}>
        <SpacedLabel>
          The Concierge <span>· speak plainly, show anything — the House will structure it</span>
        </SpacedLabel>
        <PortalButton small aria-pressed={panelOpen} onClick={() => setPanelOpen(store, !panelOpen)}>
          Panel
        </PortalButton>
        <PortalButton small disabled={!messages} onClick={() => setFilesOpen(true)}>
          Save
        </PortalButton>
      </header>
      {messages ? <ThreadView key={thread.id} messages={messages} /> : <div />}
      <div className={styles.foot}>
        <ErrorStrip>{notice}</ErrorStrip>
        {listing?.ref && !narrow ? (
          <ActiveContextBar
            listing={listing}
            isShown={isListingsPanelKey(panelKey)}
            onSend={(text) => desk.sendPressed(toTurnInput(text))}
            onWrite={desk.beginMessage}
            onLetGo={() => changeConcierge(store, { activeListing: null })}
          />
        ) : null}
        <Composer
          busy={busy}
          // On phones the keyboard would cover what is there to read.
          focusSignal={!opening && checkIsDesktop() ? `${thread?.id} ${presses}` : ""}
          opening={opening}
          commands={desk.workflows.commands}
          onStop={() => stopTurn(store)}
          onSend={(text, contents) => desk.send(toTurnInput(text), contents)}
        />
      </div>
      {filesOpen && messages ? (
        <LazyPart dialog={{ label: "Save or export conversation", onClose: closeFiles }}>
          <ConversationFiles messages={messages} clientName={clientName} surface={surface} onClose={closeFiles} />
        </LazyPart>
      ) : null}
    </main>
  );
}
