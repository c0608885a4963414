/*
 * Shows the summary of a conversation and, below it, a titled list for each kind of entry that was
 * found. One load feeds both: the summary goes through the loading view, while the lists read the
 * answer directly and so have to cope with its absence. The refresh button repeats that load and
 * is disabled while it runs.
 */
import { LoadedView } from "../../session/loading/LoadedView";
import { useLoaded } from "../../session/loading/useLoaded";
import { Part } from "../../ui/panels/Part";
import { WordButton } from "../../ui/primitives/WordButton";
import styles from "./IntelligencePanel.module.css";
import { ToolPanel } from "./ToolPanel";
import { askIntelligence } from "./toolRequests";

/**
 * Pairs a heading with the field of the answer that fills it. The order here is the order on the
 * screen.
 */
const SECTIONS = [
  ["PROPERTIES", "properties"],
  ["PEOPLE", "contacts"],
  ["COMMITMENTS", "commitments"],
  ["DATES", "dates"],
  ["TASKS", "tasks"],
] as const;

/** What a conversation comes to: the homes, people, promises and days that were spoken of. */
export function IntelligencePanel({ cid }: { cid: string }) {
  const intelligence = useLoaded(cid, (signal) => askIntelligence(cid, signal));
  const { loading, reload } = intelligence;
  return (
    <ToolPanel label="Conversation intelligence">
      <Part
        title="CONVERSATION INTELLIGENCE"
        actions={
          <WordButton aria-label="Refresh" disabled={loading} onClick={() => void reload()}>
            {loading ? "…" : "Refresh"}
          </WordButton>
        }
      >
        <LoadedView loaded={intelligence} loadingText="Reading the conversation…">
          {({ summary }) => (summary ? <p className={styles.summary}>{summary}</p> : null)}
        </LoadedView>
      </Part>
      {SECTIONS.map(([title, name]) => {
        // No answer yet counts as no entries, so the headings appear only together with something
        // to list.
        const entries = intelligence.answer?.[name] ?? [];
        return entries.length > 0 ? (
          <Part key={name} title={title}>
            <ul className={styles.entries}>
              {entries.map((entry, at) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: an entry has no other name than its place
                <li key={at}>
                  {entry.title}
                  {entry.about ? <small>{entry.about}</small> : null}
                </li>
              ))}
            </ul>
          </Part>
        ) : null;
      })}
    </ToolPanel>
  );
}
