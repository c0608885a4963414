import { PickedPicture } from "../../chat/attachments/PickedPicture";
import type { ChatMessageCards } from "../../chat/memory/chatMessage";
import { DiamondGlyph } from "../../ui/primitives/DiamondGlyph";
import styles from "./AttachmentsPart.module.css";

type SentItem = ChatMessageCards["attachments"]["items"][number];

interface AttachmentsPartProps {
  items: readonly SentItem[];
  /** Titles of the records that the member named. */
  named: readonly string[];
}

/** What the member sent along with their words. */
export function AttachmentsPart({ items, named }: AttachmentsPartProps) {
  const records = named.map((name): SentItem => ({ kind: "record", name, dataUrl: null }));
  return (
    <div className={styles.items}>
      {[...items, ...records].map(({ kind, name, file, dataUrl }, at) =>
        kind === "image" && dataUrl ? (
          // biome-ignore lint/suspicious/noArrayIndexKey: the same file may be there twice
          <PickedPicture key={at} name={name} file={file} dataUrl={dataUrl} />
        ) : (
          // biome-ignore lint/suspicious/noArrayIndexKey: the same file may be there twice
          <span key={at} className={styles.file}>
            <DiamondGlyph size={5} />
            {name || "DOCUMENT.PDF"}
          </span>
        ),
      )}
    </div>
  );
}
