import { type ComponentProps, useRef, useSyncExternalStore } from "react";
import { AttachMenuButton } from "../../../chat/attachments/AttachMenuButton";
import type { VaultPack } from "../../../chat/attachments/VaultPackChips";
import { useComposerContext } from "../../../chat/composer/useComposerContext";
import { useKeptValue } from "../../../session/keptText/keptList";
import { readKeptText } from "../../../session/keptText/useKeptText";
import { getStoredToken } from "../../../session/sessionStore";
import { API_BASE_URL } from "../../../shell/apiAddresses";
import { liveValue } from "../../../shell/liveValue";
import { LazyPart } from "../../../ui/lazy/LazyPart";
import { lazyView } from "../../../ui/lazy/lazyView";
import { NoticeStrip } from "../../../ui/primitives/ErrorStrip";
import { PROPERTY_PACK_LISTING_PROMPT } from "../../../vault/filing/propertyPack";
import { AttachmentPreviews } from "../../../workspace/composer/AttachmentPreviews";
import {
  attachDropped,
  attachFiles,
  awaitedMessages,
  type FolderVisibility,
} from "../../../workspace/composer/draftFiles";
import type { DraftContents } from "../../../workspace/composer/messageDraft";
import { clearCarried, readCarried } from "../../../workspace/composer/messageDraft";
import { useDraft } from "../../../workspace/composer/useDraft";
import { useDrops } from "../../../workspace/composer/useDrops";
import { WritingField } from "../../../workspace/composer/WritingField";
import type { BrowserLiveTalk, ShownLiveTalk } from "./browserLiveTalk";
import styles from "./Composer.module.css";
import { CONCIERGE_DRAFT } from "./conciergeDraft";

interface ComposerProps
  extends Pick<
    ComponentProps<typeof WritingField>,
    "lead" | "beside" | "tools" | "sendLabel" | "maxHeight" | "focusSignal" | "onSlash" | "className"
  > {
  busy: boolean;
  /** Answers the conversation's id: a message that waits for its files goes into no other. */
  threadNow?: () => string | undefined;
  /** The conversation is still on its way; a message waits for it. */
  opening?: boolean;
  /** What is around it says already why a message isn't taken. */
  isTold?: boolean;
  /** Takes the message and answers whether it did; a message that isn't taken stays. */
  onSend: (text: string, contents: DraftContents) => boolean;
  onStop: () => void;
  placeholder?: string;
  /** It is the one row of a panel that covers the conversation. Both write the same message. */
  inline?: boolean;
  onOpenFolder?: (pack: VaultPack) => void;
  /** The member has dropped a folder or links. */
  onGathered?: () => void;
  /** Who sees what goes into the Vault before the message does. */
  seenBy?: FolderVisibility;
  /** Hands-free is on. */
  liveTalk?: BrowserLiveTalk | null;
}

const LiveVoicePill = lazyView(async () => (await import("../../../meetings/voice/LiveVoicePill")).LiveVoicePill);

const NOBODY = liveValue<ShownLiveTalk>({ turn: "nobody", heard: "", isNew: false });
const voiceStatus = { member: "listening", house: "speaking", nobody: "connecting" } as const;

/** Where the member writes to the concierge, with files, folders and pictures of their own. */
export function Composer({
  busy,
  threadNow,
  opening = false,
  isTold = false,
  onSend,
  onStop,
  placeholder = "Write to the House",
  inline = false,
  onOpenFolder = () => {},
  onGathered,
  seenBy,
  liveTalk,
  className,
  tools,
  ...field
}: ComposerProps) {
  const context = useComposerContext({
    draft: CONCIERGE_DRAFT,
    apiBase: API_BASE_URL,
    getToken: getStoredToken,
    kinds: "vault,project,property,note",
    seenBy,
  });
  const draft = useDraft(CONCIERGE_DRAFT, context);
  const place = useRef<HTMLDivElement>(null);
  const dropping = useDrops(async (data) => {
    if (await attachDropped(CONCIERGE_DRAFT, data, seenBy)) onGathered?.();
  }, place);

  const awaited = useKeptValue(awaitedMessages, CONCIERGE_DRAFT);

  const { shown } = liveTalk ?? { shown: NOBODY };
  const { turn, heard } = useSyncExternalStore(shown.subscribe, shown.get);

  /** Sends at once, or when all that was picked is attached. */
  const sendWhole = (send: () => void, isUnchanged = () => true) => {
    if (!draft.isReading) return send();
    const thread = threadNow?.();
    const isSame = () => threadNow?.() === thread && isUnchanged();
    awaitedMessages.change(CONCIERGE_DRAFT, () => ({ isSame, send }));
  };
  const send = (text: string) => {
    if (heard) return liveTalk?.submit();
    if (draft.isEmpty && !text.trim()) return;
    // With what was dictated into it.
    if (draft.isReading) draft.setText(text);
    sendWhole(
      () => {
        if (onSend(text.trim(), draft.contents())) draft.clear();
        else draft.hold();
      },
      () => readKeptText(CONCIERGE_DRAFT) === text,
    );
  };
  /** The folder goes along; what the member is writing stays. */
  const createListing = () =>
    sendWhole(() => {
      if (onSend(PROPERTY_PACK_LISTING_PROMPT, readCarried(CONCIERGE_DRAFT))) clearCarried(CONCIERGE_DRAFT);
    });
  const waitsFor = opening ? "Opening your conversation with the House. " : "";
  const held = draft.isHeld && !isTold ? `${waitsFor}Your message is still in the composer.` : "";
  const reading = awaited?.isSame() ? "Your files are still being read. The message goes out as soon as they are." : "";
  const notice = [reading, held, draft.notice].filter(Boolean).join(" ");

  return (
    <div ref={place} className={styles.composer}>
      <NoticeStrip>{notice}</NoticeStrip>
      <WritingField
        {...field}
        className={[dropping && styles.dropping, className].filter(Boolean).join(" ")}
        // What is spoken stands in place of what was written, which stays.
        text={heard || draft.text}
        readOnly={heard !== ""}
        setText={draft.setText}
        context={context}
        isEmpty={draft.isEmpty && !heard}
        isMuted={Boolean(liveTalk)}
        busy={busy}
        onSend={send}
        onStop={onStop}
        sendName="Instruct"
        label="Message"
        placeholder={placeholder}
        attached={draft.attachments.length}
        attach={
          <AttachMenuButton
            iconOnly
            disabled={busy}
            count={draft.attachments.length + context.contextItems.length}
            onFilesSelected={(files) => attachFiles(CONCIERGE_DRAFT, files)}
            onOpenVault={() => context.setVaultOpen(true)}
          />
        }
        above={
          draft.attachments.length > 0 ? (
            <AttachmentPreviews
              attachments={draft.attachments}
              onRemove={draft.removeAttachment}
              onOpenFolder={onOpenFolder}
              onCreateListing={createListing}
            />
          ) : null
        }
        tools={
          liveTalk ? (
            <LazyPart>
              <LiveVoicePill
                iconOnly
                status={voiceStatus[turn]}
                state={busy ? "Considering…" : undefined}
                onInterrupt={liveTalk.interrupt}
                onEnd={() => liveTalk.end()}
              />
            </LazyPart>
          ) : (
            tools
          )
        }
        onPaste={draft.attachPasted}
        micTestId={inline ? undefined : "client-composer-mic-btn"}
        inline={inline}
      />
    </div>
  );
}
