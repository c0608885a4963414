import { DiamondGlyph } from "../../ui/primitives/DiamondGlyph";
import styles from "./AttachmentsPart.module.css";

interface AttachmentsPartProps {
  items: readonly { kind: string; name: string; dataUrl: string | null }[];
  /** Titles of the records that the member named. */
  named: readonly string[];
}

/** What the member sent along with their words. */
export function AttachmentsPart({ items, named }: AttachmentsPartProps) {
  const records = named.map((name) => ({ kind: "record", name, dataUrl: null }));
  return (
    <div className={styles.items}>
      {[...items, ...records].map(({ kind, name, dataUrl }, at) =>
        kind === "image" && dataUrl ? (
          // biome-ignore lint/suspicious/noArrayIndexKey: the same file may be there twice
          <img key={at} src={dataUrl} alt={name} />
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
