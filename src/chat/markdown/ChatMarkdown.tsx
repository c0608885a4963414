// biome-ignore-all lint/suspicious/noArrayIndexKey: a reply grows at its end only, so a piece's place is its key
import { memo } from "react";
import { SideScroll } from "../../ui/tables/SideScroll";
import styles from "./ChatMarkdown.module.css";
import { type ChatBlock, type ChatList, parseChatBlocks } from "./chatBlocks";
import { settledText } from "./growingText";
import { InlineMarkdown } from "./InlineMarkdown";

/** Said here rather than left to "auto": style sheets that older browsers read can't ask which way a text runs. */
const RUNS_LEFTWARDS = /^\P{L}*[\p{Script=Arabic}\p{Script=Hebrew}]/u;

interface ChatMarkdownProps {
  text: string | null | undefined;
  /** The text still arrives, or broke off: what its end has only begun to mark isn't shown as signs. */
  unfinished?: boolean;
}

/**
 * A model's text as members read it. It may be given every prefix of a reply that arrives: only the texts that changed
 * are read and drawn again.
 */
export const ChatMarkdown = memo(function ChatMarkdown({ text, unfinished = false }: ChatMarkdownProps) {
  return (
    <div className={styles.markdown} dir={RUNS_LEFTWARDS.test(text ?? "") ? "rtl" : "ltr"}>
      {parseChatBlocks(unfinished && text ? settledText(text) : text).map((block, place) => (
        <Block key={place} block={block} />
      ))}
    </div>
  );
});

function Block({ block }: { block: ChatBlock }) {
  switch (block.kind) {
    case "heading":
      return <Heading {...block} />;
    case "list":
      return <List {...block} />;
    case "table":
      return <Table {...block} />;
    case "code":
      return (
        <SideScroll aria-label="Code" className={styles.code} dir="ltr">
          <pre>{block.text}</pre>
        </SideScroll>
      );
    case "quote":
      return (
        <blockquote>
          <InlineMarkdown text={block.text} />
        </blockquote>
      );
    case "paragraph":
      return (
        <p>
          <InlineMarkdown text={block.text} />
        </p>
      );
  }
}

/** A reply's headings lie below those of the page around it. */
const headings = ["h3", "h4", "h5", "h6"] as const;

function Heading({ level, text }: { level: number; text: string }) {
  const Level = headings[level - 1] ?? "h6";
  return (
    <Level className={level > 2 ? styles.minor : undefined}>
      <InlineMarkdown text={text} />
    </Level>
  );
}

function List({ ordered, items, start }: ChatList) {
  const Kind = ordered ? "ol" : "ul";
  return (
    <Kind start={start}>
      {items.map((item, place) => (
        <li key={place}>
          <InlineMarkdown text={item} />
        </li>
      ))}
    </Kind>
  );
}

const cellClass = (cell: string) => (cell.length <= 24 ? styles.short : undefined);

function Table({ rows, hasHeader }: { rows: string[][]; hasHeader: boolean }) {
  const [header, ...others] = rows;
  const body = hasHeader ? others : rows;
  return (
    <SideScroll aria-label="Table" className={styles.table}>
      <table>
        {hasHeader && header ? (
          <thead>
            <tr>
              {header.map((cell, place) => (
                <th key={place} className={cellClass(cell)}>
                  <InlineMarkdown text={cell} />
                </th>
              ))}
            </tr>
          </thead>
        ) : null}
        <tbody>
          {body.map((row, place) => (
            <tr key={place}>
              {row.map((cell, column) => (
                <td key={column} className={cellClass(cell)}>
                  <InlineMarkdown text={cell} />
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </SideScroll>
  );
}
