// biome-ignore-all lint/suspicious/noArrayIndexKey: a text grows at its end only, so a piece's place is its key
import { memo } from "react";
import styles from "./ChatMarkdown.module.css";
import { type InlineToken, parseInline } from "./inlineTokens";
import { LinkifiedText } from "./LinkifiedText";

/** A text with code, emphasis and live links. */
export const InlineMarkdown = memo(function InlineMarkdown({ text }: { text: string }) {
  return parseInline(text).map((token, place) => <Marked key={place} {...token} />);
});

function Marked({ kind, text }: InlineToken) {
  if (kind === "mono") return <code className={styles.mono}>{text}</code>;
  const words = <LinkifiedText text={text} />;
  switch (kind) {
    case "bold_italic":
      return (
        <strong className={styles.strong}>
          <em>{words}</em>
        </strong>
      );
    case "bold":
      return <strong className={styles.strong}>{words}</strong>;
    case "italic":
      return <em>{words}</em>;
    default:
      return words;
  }
}
