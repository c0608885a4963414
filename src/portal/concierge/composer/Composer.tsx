import { type FormEvent, type KeyboardEvent, lazy, Suspense, useRef, useState } from "react";
import { AttachMenuButton } from "../../../chat/attachments/AttachMenuButton";
import { AttachmentChips } from "../../../chat/attachments/AttachmentChips";
import { AtContextPicker } from "../../../chat/composer/AtContextPicker";
import { ContextChipStrip } from "../../../chat/composer/ContextChipStrip";
import { atInputAttributes } from "../../../chat/composer/useAtMenu";
import { useComposerContext } from "../../../chat/composer/useComposerContext";
import { AutoGrowInput } from "../../../chat/widgets/AutoGrowInput";
import { getStoredToken } from "../../../session/sessionStore";
import { API_BASE_URL } from "../../../shell/apiAddresses";
import { classNames } from "../../../ui/classNames";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import { SignGlyph } from "../../../ui/primitives/SignGlyph";
import { FILING_ACCEPT } from "../../../vault/filing/fileKinds";
import type { TurnContents } from "../turn/runTurn";
import styles from "./Composer.module.css";
import { useDraft } from "./useDraft";

const VaultPickerModal = lazy(async () => {
  const { VaultPickerModal: view } = await import("../../../chat/attachments/VaultPickerModal");
  return { default: view };
});
const CameraModal = lazy(async () => {
  const { CameraModal: view } = await import("../../../chat/attachments/CameraModal");
  return { default: view };
});

interface ComposerProps {
  busy: boolean;
  /** Takes the message and answers whether it did; a message that isn't taken stays. */
  onSend: (text: string, contents: TurnContents) => boolean;
  onStop: () => void;
  /** A message that came back for another try. */
  unsent: { text: string } | null;
}

/** Where the member writes, attaches and names things with "@". */
export function Composer({ busy, onSend, onStop, unsent }: ComposerProps) {
  const context = useComposerContext({ apiBase: API_BASE_URL, getToken: getStoredToken });
  const draft = useDraft(context);
  const folderPicker = useRef<HTMLInputElement>(null);
  const [cameraOpen, setCameraOpen] = useState(false);
  const [dragging, setDragging] = useState(false);
  const [returned, setReturned] = useState(unsent);
  if (unsent !== returned) {
    setReturned(unsent);
    // Whatever the member has begun meanwhile is worth more than the old words.
    if (unsent && !draft.text) draft.setText(unsent.text);
  }

  const send = () => {
    if (!busy && !draft.isEmpty && onSend(draft.text.trim(), draft.contents())) draft.clear();
  };
  const onKeys = (event: KeyboardEvent<HTMLElement>) => {
    const input = event.target;
    if (!(input instanceof HTMLTextAreaElement)) return;
    if (context.handleKeyDownForAt(event, draft.text, draft.setText, input)) event.stopPropagation();
  };
  const onTyped = (event: FormEvent<HTMLElement>) => {
    const input = event.target;
    if (input instanceof HTMLTextAreaElement) context.handleTextChangeForAt(input.value, input.selectionStart);
  };

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: a place to drop files, which the menu attaches as well
    <div
      className={classNames(styles.box, dragging && styles.dragging)}
      onDragOver={(event) => {
        event.preventDefault();
        setDragging(true);
      }}
      onDragLeave={() => setDragging(false)}
      onDrop={(event) => {
        setDragging(false);
        void draft.onDrop(event);
      }}
      onKeyDownCapture={onKeys}
      onInput={onTyped}
    >
      <AtContextPicker
        menu={context.atMenu}
        onSelect={(item) => context.selectAtItem(item, draft.text, draft.setText)}
        onClose={context.closeAtMenu}
      />
      <ContextChipStrip
        items={context.contextItems}
        onRemove={context.removeContextItem}
        onRetry={(key) => void context.retryContextItem(key)}
      />
      <AttachmentChips attachments={draft.attachments} onRemove={draft.removeAttachment} />
      <AutoGrowInput
        {...atInputAttributes(context.atMenu)}
        className={styles.input}
        value={draft.text}
        onChange={draft.setText}
        onSend={send}
        onPaste={draft.onPaste}
        placeholder="Write to the House"
        aria-label="Message"
      />
      <div className={styles.tools}>
        <AttachMenuButton
          iconOnly
          accept={FILING_ACCEPT}
          count={draft.attachments.length}
          onFilesSelected={draft.attachFiles}
          onOpenVault={() => context.setVaultOpen(true)}
          onPickLocalFolder={() => folderPicker.current?.click()}
          onOpenCamera={() => setCameraOpen(true)}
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
        {busy ? (
          <PortalButton circular className={styles.send} aria-label="Stop" onClick={onStop}>
            <span className={styles.stop} />
          </PortalButton>
        ) : (
          <PortalButton
            primary
            circular
            className={styles.send}
            aria-label="Send"
            disabled={draft.isEmpty}
            onClick={send}
          >
            <SignGlyph sign="arrowUp" size={14} />
          </PortalButton>
        )}
      </div>
      <Suspense fallback={null}>
        {context.vaultOpen ? (
          <VaultPickerModal
            open
            apiBase={API_BASE_URL}
            getToken={getStoredToken}
            onClose={() => context.setVaultOpen(false)}
            onSelect={(document) => {
              context.attachContextItem(document, "vault");
              context.setVaultOpen(false);
            }}
          />
        ) : null}
        {cameraOpen ? <CameraModal onCapture={draft.attachPicture} onClose={() => setCameraOpen(false)} /> : null}
      </Suspense>
    </div>
  );
}
