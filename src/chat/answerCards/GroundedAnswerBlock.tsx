// biome-ignore-all lint/suspicious/noArrayIndexKey: what the web brought never changes its order
import { Fragment } from "react";
import { asRecord, asText } from "../../session/requests/replyFields";
import { Card } from "../../ui/panels/Card";
import { ExternalLink } from "../../ui/primitives/ExternalLink";
import { classNames } from "../../ui/styles/classNames";
import { LinkifiedText } from "../markdown/LinkifiedText";
import { hostLabel } from "../media/publicWebAddress";
import { readCitations } from "../webResults/citations";
import { type AnswerLine, answerLines, citedSegments } from "../webResults/citedAnswer";
import type { WebResultsBlock } from "../webResults/webResultsPayload";
import styles from "./GroundedAnswerBlock.module.css";
import blockStyles from "./WebResultBlocks.module.css";

/** An answer drawn from the web, with the sources of what it says. */
export function GroundedAnswerBlock({ block }: { block: WebResultsBlock }) {
  const lines = answerLines(citedSegments(asText(block.answer_markdown), block.supports, block.citations));
  const citations = readCitations(block.citations);
  const suggestions = asText(asRecord(block.search_entry_point).rendered_content);
  return (
    <Card title="Web answer · grounded with Google Search" aria-label="Google Search grounded answer">
      <div dir="auto" className={styles.answer}>
        {lines.map((line, place) => (
          <Line key={place} line={line} />
        ))}
      </div>
      {citations.length > 0 ? (
        <ol className={blockStyles.sources}>
          {citations.map(({ n, href, record }, place) => (
            <li key={place}>
              <span className={blockStyles.number}>[{n}]</span>
              {href ? (
                <ExternalLink href={href} allowHttp={false}>
                  {asText(record.title) || hostLabel(href)}
                </ExternalLink>
              ) : (
                <span className={blockStyles.dimmed}>{asText(record.title) || hostLabel(asText(record.url))}</span>
              )}
            </li>
          ))}
        </ol>
      ) : null}
      {suggestions ? (
        <iframe
          className={styles.suggestions}
          title="Google Search suggestions"
          srcDoc={`<base target="_blank">${suggestions}`}
          sandbox="allow-popups allow-popups-to-escape-sandbox"
          referrerPolicy="no-referrer"
        />
      ) : null}
    </Card>
  );
}

function Line({ line: { kind, parts } }: { line: AnswerLine }) {
  if (kind === "rule") return <hr />;
  const text = parts.map((part, place) => {
    if ("cite" in part) {
      return (
        <sup key={place} className={classNames(!part.href && blockStyles.dimmed)}>
          {part.href ? (
            <ExternalLink href={part.href} allowHttp={false}>
              [{part.cite}]
            </ExternalLink>
          ) : (
            `[${part.cite}]`
          )}
        </sup>
      );
    }
    const Strength = part.bold ? "strong" : Fragment;
    return (
      <Strength key={place}>
        <LinkifiedText text={part.text} />
      </Strength>
    );
  });
  if (kind === "heading") return <h3>{text}</h3>;
  return <p data-kind={kind}>{text}</p>;
}
