// biome-ignore-all lint/suspicious/noArrayIndexKey: an answer doesn't change
import type { ReactNode } from "react";
import { ChatMarkdown } from "../../../chat/markdown/ChatMarkdown";
import { asList, asRecord, asText, firstText, isRecord, type ReplyRecord } from "../../../session/requests/replyFields";
import { ExternalLink } from "../../../ui/primitives/ExternalLink";
import styles from "./MeetingTranscriptPanel.module.css";
import type { MeetingAiAction } from "./meetingAi";

/** A task with whose it is and by when; what is no task stands as it came. */
function taskText(item: unknown): string {
  // For example, a task "Send the plan" with owner "Nadia" and due "Friday" reads "Send the plan —
  // Nadia · Friday"; a missing owner or due takes its separator with it.
  if (!isRecord(item)) return asText(item);
  const { task, owner, due } = item;
  // A record without a readable task is shown as JSON, so that what it does hold still reaches the
  // member.
  const text = asText(task) || JSON.stringify(item);
  return `${text}${owner ? ` — ${owner}` : ""}${due ? ` · ${due}` : ""}`;
}

/**
 * `textOf` turns one entry into words. Plain lists use asText, while lists of tasks pass taskText
 * to get owner and date as well.
 */
const listed = (items: unknown, sign: string, textOf: (item: unknown) => string = asText) => (
  <ul>
    {asList(items).map((item, at) => (
      <li key={at}>
        {sign} {textOf(item)}
      </li>
    ))}
  </ul>
);

/**
 * The caller has made the `shown` element either way, but React renders its component only if it
 * is returned from here.
 */
const orNone = (items: unknown, none: string, shown: ReactNode) => (asList(items).length > 0 ? shown : <p>{none}</p>);

function Minutes({ reply }: { reply: ReplyRecord }) {
  // An empty array is truthy, so lists are judged by their length and everything else by its
  // truth. Decisions of [] and an outcome of "" both leave out the heading along with the content.
  const section = (title: string, given: unknown, shown: ReactNode) =>
    (Array.isArray(given) ? given.length > 0 : given) ? (
      <section>
        <h3>{title}</h3>
        {shown}
      </section>
    ) : null;
  return (
    <>
      {section("OUTCOME", reply.outcome, <p>{asText(reply.outcome)}</p>)}
      {section("DECISIONS", reply.decisions, listed(reply.decisions, "•"))}
      {section("NEXT ACTIONS", reply.next_actions, listed(reply.next_actions, "◆", taskText))}
      {section("NOTES", reply.notes, listed(reply.notes, "–"))}
    </>
  );
}

/**
 * Entries pass through asRecord before they are taken apart, since destructuring a null entry
 * would throw and take the tab down.
 */
function Chapters({ chapters }: { chapters: unknown }) {
  return (
    <ol>
      {asList(chapters)
        .map(asRecord)
        .map(({ title, summary }, at) => (
          <li key={at}>
            <b>
              {at + 1}. {asText(title)}
            </b>
            <p>{asText(summary)}</p>
          </li>
        ))}
    </ol>
  );
}

/**
 * Only a `grounded` of exactly true goes without the warning sign: false, a missing value and the
 * text "true" all get it.
 */
function Facts({ results }: { results: unknown }) {
  return (
    <ul>
      {asList(results)
        .map(asRecord)
        .map(({ claim, grounded, finding, citations }, at) => (
          <li key={at}>
            <p>“{asText(claim)}”</p>
            <p>
              {grounded !== true && "⚠ "}
              {asText(finding)}
            </p>
            {asList(citations)
              .map(asRecord)
              .map((citation, place) => {
                // A citation may carry its address under either name. Without a title, the address
                // also serves as the words of the link.
                const address = firstText(citation, "uri", "url");
                return (
                  <p key={place}>
                    <ExternalLink href={address}>↗ {asText(citation.title) || address}</ExternalLink>
                  </p>
                );
              })}
          </li>
        ))}
    </ul>
  );
}

/** What the House made of the meeting. */
export function MeetingAiResult({ action, reply }: { action: MeetingAiAction; reply: ReplyRecord }) {
  const { summary, script, answer, translated, actions, chapters, results } = reply;
  // The Record type makes the compiler ask for an entry when an action is added. The entries are
  // functions so that only the chosen one is built. Each reads its own member of the reply, for
  // example `results` for "factcheck", so the caller must pass a reply that belongs to the action;
  // with another one the view comes out empty or says that nothing was found.
  const shown: Record<MeetingAiAction, () => ReactNode> = {
    summary: () => <ChatMarkdown text={asText(summary)} />,
    teleprompter: () => <ChatMarkdown text={asText(script)} />,
    ask: () => <ChatMarkdown text={asText(answer)} />,
    translate: () => <p className={styles.kept}>{asText(translated)}</p>,
    actions: () => orNone(actions, "No action items found.", listed(actions, "◆", taskText)),
    chapters: () => orNone(chapters, "No chapters found.", <Chapters chapters={chapters} />),
    factcheck: () => orNone(results, "No checkable claims found.", <Facts results={results} />),
    minutes: () => <Minutes reply={reply} />,
  };
  return shown[action]();
}
