/*
 * Joins the composer to the terminal's store and to the tools that surround it. What the member
 * writes becomes a turn input and goes to the concierge desk, whose answer decides whether the
 * composer keeps the message. Notices, the active listing and the open state of the drawer and the
 * command sheet live in the store, while the camera and hands-free are local state. Narrow
 * conversations get a compact composer with a drawer of tools; wider ones get a toolbar and a hint
 * below it.
 */
import { use, useState } from "react";
import { ChatToggleBar } from "../../../chat/widgets/ChatToggleBar";
import { useKeptList } from "../../../session/keptText/keptList";
import { checkIsDesktop } from "../../../shell/deviceTests";
import { LazyPart } from "../../../ui/lazy/LazyPart";
import { lazyView } from "../../../ui/lazy/lazyView";
import { ErrorStrip } from "../../../ui/primitives/ErrorStrip";
import { useNarrowWindow } from "../../../ui/window/useNarrowWindow";
import { attachmentsOf, attachPicture } from "../../../workspace/composer/draftFiles";
import { isListingsPanelKey } from "../../../workspace/panels/listingPanelKeys";
import { changeConcierge, currentThread, modeInForce } from "../../state/terminalStore";
import { useTerminal, useTerminalStore } from "../../state/useTerminal";
import { useVoiceLines } from "../../state/useVoiceLines";
import { useConciergeDesk } from "../conciergeDesk";
import { NarrowConversation } from "../layout/narrowConversation";
import { transcriptActions } from "../layout/transcript";
import { showFolder } from "../state/openPanelRequests";
import { isOpening } from "../state/threadHistory";
import { draftVisibility } from "../turn/filingVisibility";
import { NOT_OPENED, stopTurn } from "../turn/sendConciergeTurn";
import { toTurnInput } from "../turn/turnInput";
import { ActiveContextBar } from "./ActiveContextBar";
import { Composer } from "./Composer";
import styles from "./ComposerRegion.module.css";
import { composerToolbar, drawerTiles } from "./composerToolbar";
import { CONCIERGE_DRAFT } from "./conciergeDraft";
import { PhoneTools } from "./PhoneTools";

/**
 * These parts are loaded on demand, so each is rendered inside a LazyPart.
 */
const ConciergeCameraModal = lazyView(async () => (await import("./ConciergeCameraModal")).ConciergeCameraModal);
const TalkToQentButton = lazyView(
  async () => (await import("../../../meetings/voice/TalkToQentButton")).TalkToQentButton,
);
const HandsFree = lazyView(async () => (await import("./HandsFree")).HandsFree);
const ToolsDrawer = lazyView(async () => (await import("./ToolsDrawer")).ToolsDrawer);
const CommandSheet = lazyView(async () => (await import("../../../workspace/capabilities/CommandSheet")).CommandSheet);

/**
 * Looked up by the mode in force, so a new mode needs an entry here. Narrow conversations use
 * shorter words instead.
 */
const EXAMPLES = {
  corporate:
    "Describe a corporate mandate, AI platform, entity setup, or procurement brief (type @ to reference Vault or blueprints)",
  real_estate:
    'e.g. "Acquire a build-ready frond plot on the Palm under AED 22M" (type @ to reference Vault or properties)',
};

interface ComposerRegionProps {
  /** Counts what puts the caret into the composer. */
  presses: number;
  onSave: () => void;
}

/** Where the member writes to the House, with the tools around it. */
export function ComposerRegion({ presses, onSave }: ComposerRegionProps) {
  const store = useTerminalStore();
  // send answers whether the message was taken, which the composer relies on to clear or keep it;
  // the listing bar's ready-made messages go through sendPressed.
  const { workflows, send, sendPressed, beginMessage, startConversation } = useConciergeDesk();
  // Joined with presses to make the composer's focus signal: thread "a" after 2 presses gives "a
  // 2", so a change in either makes a new signal. It is empty while the conversation opens and off
  // desktop.
  const threadId = useTerminal((record) => currentThread(record)?.id);
  const mode = useTerminal(modeInForce);
  const opening = useTerminal(isOpening);
  const busy = useTerminal(({ concierge }) => concierge.running !== null);
  const isLost = useTerminal((record) => currentThread(record)?.convError);
  const told = useTerminal(({ concierge }) => concierge.notice);
  // A notice in the store goes before the thread's own error. Only the former can be dismissed,
  // since emptying the stored notice would leave the error standing. Either one sets isTold, which
  // keeps the composer from adding its own line about a message it still holds.
  const notice = told || (isLost ? NOT_OPENED : "");
  // The bar for it is drawn only if it has a ref and the window isn't a phone's.
  const listing = useTerminal(({ concierge }) => concierge.activeListing);
  const home = useTerminal(({ concierge }) => concierge.home === true);
  const panelOpen = useTerminal(({ concierge }) => concierge.panel.open);
  // Undefined when the panel has no context. It tells the listing bar whether its viewing and
  // offer buttons have listings to act on, and the toolbar gets it as well.
  const panelKey = useTerminal(({ concierge }) => concierge.panel.context?.key);
  // The drawer also needs a narrow conversation, so this flag alone shows nothing in a wide one.
  const toolsOpen = useTerminal(({ concierge }) => concierge.toolsOpen);
  const commandsOpen = useTerminal(({ concierge }) => concierge.commandsOpen);
  // Counts the folders attached to the draft, not its other files, for the toolbar.
  const folders = useKeptList(attachmentsOf, CONCIERGE_DRAFT).filter(({ kind }) => kind === "folder").length;
  const convId = useTerminal((record) => currentThread(record)?.convId);
  const voiceLines = useVoiceLines();
  // Comes from the layout around it and picks the compact form, whereas isPhone below goes by the
  // window. The two are asked separately: the listing bar depends on isPhone alone.
  const narrow = use(NarrowConversation);
  const isPhone = useNarrowWindow();
  const liveTalk = useTerminal(({ concierge }) => concierge.liveTalk);
  // Turned on from the toolbar or the drawer, and off by the same toggle or when HandsFree closes
  // itself.
  const [handsFree, setHandsFree] = useState(false);
  const toggleHandsFree = () => setHandsFree(!handsFree);
  // Kept as state and not as a ref: the element exists only after the first render, and setting it
  // renders again so that the talk button receives it.
  const [voiceErrorPlace, setVoiceErrorPlace] = useState<HTMLElement | null>(null);
  const [cameraOpen, setCameraOpen] = useState(false);
  const openCamera = () => setCameraOpen(true);
  // Run when the member has dropped a folder or links, so that home gives way to the conversation.
  const leaveHome = () => changeConcierge(store, { home: false });

  return (
    <div className={styles.foot} data-writing-foot>
      <ErrorStrip
        onDismiss={told ? () => changeConcierge(store, { notice: "" }) : undefined}
        dismissLabel="Dismiss notice"
      >
        {notice}
      </ErrorStrip>
      {listing?.ref && !isPhone ? (
        <ActiveContextBar
          listing={listing}
          isShown={isListingsPanelKey(panelKey)}
          onSend={(text) => sendPressed(toTurnInput(text))}
          onWrite={beginMessage}
          onLetGo={() => changeConcierge(store, { activeListing: null })}
        />
      ) : null}
      <div ref={setVoiceErrorPlace} className={styles.voiceError} />
      {handsFree ? (
        <LazyPart>
          <HandsFree onClose={() => setHandsFree(false)} />
        </LazyPart>
      ) : null}
      <Composer
        liveTalk={liveTalk}
        seenBy={() => draftVisibility(store)}
        busy={busy}
        threadNow={() => currentThread(store.get())?.id}
        opening={opening}
        isTold={notice !== ""}
        // On phones the keyboard would cover what is there to read.
        focusSignal={!opening && checkIsDesktop() ? `${threadId} ${presses}` : ""}
        placeholder={narrow ? (mode === "corporate" ? "Ask Corporate…" : "Ask The Qent…") : EXAMPLES[mode]}
        className={narrow ? styles.capsule : undefined}
        maxHeight={narrow ? 132 : undefined}
        beside={narrow ? <PhoneTools /> : null}
        tools={
          <span className={styles.talk}>
            <LazyPart>
              <TalkToQentButton
                iconOnly
                houseMode={mode}
                convId={convId}
                errorPlace={voiceErrorPlace}
                testId="client-talk-to-qent-btn"
                {...voiceLines}
              />
            </LazyPart>
          </span>
        }
        sendLabel={narrow ? undefined : "Instruct"}
        onSlash={() => changeConcierge(store, { commandsOpen: true })}
        onStop={() => stopTurn(store)}
        onSend={(text, contents) => send(toTurnInput(text), contents)}
        onGathered={leaveHome}
        onOpenFolder={(pack) => showFolder(store, pack)}
      />
      {narrow ? null : (
        <div>
          <ChatToggleBar
            items={composerToolbar(store, {
              home,
              panelOpen,
              panelKey,
              folders,
              openCamera,
              handsFree,
              toggleHandsFree,
            })}
          />
          <p className={styles.hint}>
            Attach documents, photographs, floor plans, or contracts (PDF). The House examines what you show it.
          </p>
        </div>
      )}
      <LazyPart>
        {toolsOpen && narrow ? (
          <ToolsDrawer
            tiles={drawerTiles(store, { openCamera, toggleHandsFree, startConversation, isPhone })}
            exports={[...transcriptActions(store, "Concierge"), { label: "SAVE", onClick: onSave }]}
            onClose={() => changeConcierge(store, { toolsOpen: false })}
          />
        ) : null}
        {commandsOpen ? (
          <CommandSheet
            groups={workflows.commands}
            onPick={beginMessage}
            onClose={() => changeConcierge(store, { commandsOpen: false })}
          />
        ) : null}
        {cameraOpen ? (
          <ConciergeCameraModal
            onCapture={(picture) => attachPicture(CONCIERGE_DRAFT, picture)}
            onClose={() => setCameraOpen(false)}
          />
        ) : null}
      </LazyPart>
    </div>
  );
}
