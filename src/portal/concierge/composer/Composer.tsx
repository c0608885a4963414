import { type ComponentProps, useRef, useState } from "react";
import { AttachmentChips } from "../../../chat/attachments/AttachmentChips";
import { useComposerContext } from "../../../chat/composer/useComposerContext";
import { getStoredToken } from "../../../session/sessionStore";
import { API_BASE_URL } from "../../../shell/apiAddresses";
import { NoticeStrip } from "../../../ui/ErrorStrip";
import { LazyPart } from "../../../ui/LazyPart";
import { lazyView } from "../../../ui/lazyView";
import { useNarrowWindow } from "../../../ui/useNarrowWindow";
import { FILING_ACCEPT } from "../../../vault/filing/fileKinds";
import type { CommandSheetGroup } from "../../../workspace/capabilities/CommandSheet";
import { WritingField } from "../../../workspace/composer/WritingField";
import type { TurnContents } from "../turn/runTurn";
import styles from "./Composer.module.css";
import { CONCIERGE_DRAFT } from "./conciergeDraft";
import { useDraft } from "./useDraft";
import { useDrops } from "./useDrops";

const CameraModal = lazyView(async () => (await import("../../../chat/attachments/CameraModal")).CameraModal);
const CommandSheet = lazyView(async () => (await import("../../../workspace/capabilities/CommandSheet")).CommandSheet);

interface ComposerProps {
  busy: boolean;
  /** The conversation is still on its way; a message waits for it. */
  opening?: boolean;
  /** Takes the message and answers whether it did; a message that isn't taken stays. */
  onSend: (text: string, contents: TurnContents) => boolean;
  onStop: () => void;
  /** Each new text puts the caret into the field. */
  focusSignal?: string;
  /** What the member can ask for; "/" shows it. */
  commands?: readonly CommandSheetGroup[];
  /** Makes it the one row of a panel that covers the conversation. Both write the same message. */
  line?: Pick<ComponentProps<typeof WritingField>, "placeholder" | "lead" | "tools" | "sendLabel">;
}

/** Where the member writes to the concierge, with files, folders and pictures of their own. */
export function Composer({ busy, opening = false, onSend, onStop, focusSignal, commands = [], line }: ComposerProps) {
  const context = useComposerContext({
    draft: CONCIERGE_DRAFT,
    apiBase: API_BASE_URL,
    getToken: getStoredToken,
    kinds: "vault,project,property,note",
  });
  const draft = useDraft(context);
  const narrow = useNarrowWindow();
  const folderPicker = useRef<HTMLInputElement>(null);
  const dropping = useDrops(draft.attachDropped, folderPicker);
  const [cameraOpen, setCameraOpen] = useState(false);
  const [commandsOpen, setCommandsOpen] = useState(false);
  const [picks, setPicks] = useState(0);

  const send = (text: string) => {
    if (draft.isEmpty && !text.trim()) return;
    if (onSend(text.trim(), draft.contents())) draft.clear();
    else draft.hold();
  };
  const waitsFor = opening ? "Opening your conversation with the House. " : "";
  const held = draft.isHeld ? `${waitsFor}Your message is still in the composer.` : "";

  return (
    <>
      <NoticeStrip>{[held, draft.notice].filter(Boolean).join(" ")}</NoticeStrip>
      <WritingField
        className={dropping ? styles.dropping : undefined}
        text={draft.text}
        setText={draft.setText}
        context={context}
        isEmpty={draft.isEmpty}
        busy={busy}
        onSend={send}
        onStop={onStop}
        label="Message"
        placeholder="Write to the House"
        attached={draft.attachments.length}
        attach={{
          accept: FILING_ACCEPT,
          onFilesSelected: draft.attachFiles,
          onPickLocalFolder: () => folderPicker.current?.click(),
          onOpenCamera: () => setCameraOpen(true),
        }}
        above={<AttachmentChips attachments={draft.attachments} onRemove={draft.removeAttachment} />}
        onSlash={() => setCommandsOpen(true)}
        onPaste={draft.attachPasted}
        focusSignal={picks > 0 ? `${focusSignal} ${picks}` : focusSignal}
        maxHeight={line ? 96 : narrow ? 132 : undefined}
        micTestId={line ? undefined : "client-composer-mic-btn"}
        inline={line !== undefined}
        {...line}
      />
      <input
        ref={folderPicker}
        hidden
        type="file"
        multiple
        aria-label="Folder"
        {...{ webkitdirectory: "" }}
        onChange={({ target }) => {
          draft.attachFolder(target.files ?? []);
          target.value = "";
        }}
      />
      <LazyPart>
        {commandsOpen ? (
          <CommandSheet
            groups={commands}
            onPick={(words) => {
              draft.setText(words);
              setPicks(picks + 1);
            }}
            onClose={() => setCommandsOpen(false)}
          />
        ) : null}
        {cameraOpen ? <CameraModal onCapture={draft.attachPicture} onClose={() => setCameraOpen(false)} /> : null}
      </LazyPart>
    </>
  );
}
