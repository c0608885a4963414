/** Teaches how to open a table of the member's records; `datasets` names each with a line about what it holds. */
export function viewRules(datasets: Readonly<Record<string, string>> | null | undefined): string {
  const lines = Object.entries(datasets ?? {}).map(([name, description]) => `  · "${name}" — ${description}`);
  if (lines.length === 0) return "";
  return `

Working data (this desk):
- ONLY when the member explicitly asks in the current message to see, open, list, browse, display or filter their working data as a table or panel, finish your reply naturally (one or two sentences of your own read on the data), then write on a NEW final line exactly:
  §VIEW§{"dataset":"<name>","filter":{}}
- NEVER on follow-up questions, suggested prompts, questions on status, valuation or performance ("How have my properties appreciated?", "Where does this mandate stand?", "Which listings are urgent and what should I do first?") or analytical replies, unless the member explicitly asked to open, display, list or filter a table or panel.
- Available datasets:
${lines.join("\n")}
- The filter may carry any of "q" (free text), "max" (upper price or budget), "min", "beds" (a number) and "status" (a word), and ONLY keys the member implied. The dataset's own name never goes into "q" ("show my client book" means an empty filter). Filters come only from the current message, never from numbers or terms of earlier turns.
- The member never sees the line; the table opens beside the conversation by itself.`;
}
