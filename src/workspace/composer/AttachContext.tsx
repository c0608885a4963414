import { AttachMenuButton } from "../../chat/attachments/AttachMenuButton";
import type { ComposerContext } from "../../chat/composer/useComposerContext";

/** The way to attach something where files go into the vault, and the message only refers to them. */
export function AttachContext({ context, busy }: { context: ComposerContext; busy: boolean }) {
  return (
    <AttachMenuButton
      iconOnly
      disabled={busy}
      count={context.contextItems.length}
      onFilesSelected={(files) => void context.uploadFilesFromComputer(files)}
      onOpenVault={() => context.setVaultOpen(true)}
    />
  );
}
