/*
 * Puts a ready-made request or a typed question about one conversation to the assistant and shows
 * what comes back. Buttons and form both go through `ask`, which runs as a single action and
 * disables them while it is busy. The answer then sits in state until the next request, to be
 * copied or handed to the caller as a reply.
 */
import { useState } from "react";
import { TextField } from "../../ui/fields/Field";
import { copyText } from "../../ui/files/copyText";
import { Part } from "../../ui/panels/Part";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { WordButton } from "../../ui/primitives/WordButton";
import { useBriefly } from "../../ui/timing/useBriefly";
import { useSingleAction } from "../../ui/timing/useSingleAction";
import styles from "./HouseAiPanel.module.css";
import { ToolPanel } from "./ToolPanel";
import { askHouseAi } from "./toolRequests";

/**
 * Each pair is the mode sent with the request and the words on its button. `as const` keeps the
 * modes as literal types, which `ask` needs to accept them.
 */
const WAYS = [
  ["summary", "Summarise"],
  ["actions", "Outstanding actions"],
  ["draft", "Draft a reply"],
] as const;

interface HouseAiPanelProps {
  cid: string;
  /** The member takes the answer into what they write. */
  onReply: (text: string) => void;
}

/** The House's assistant, asked about one conversation. */
export function HouseAiPanel({ cid, onReply }: HouseAiPanelProps) {
  const [question, setQuestion] = useState("");
  const [answer, setAnswer] = useState("");
  // Told only after the copy has succeeded; a failed copy is passed over and the button keeps its
  // plain look.
  const [wasCopied, tellCopied] = useBriefly();
  const [runOnce, busy] = useSingleAction();
  // The type is taken from the request function, so a mode that it doesn't accept fails to compile
  // here.
  const ask = (asked: Parameters<typeof askHouseAi>[1]) =>
    void runOnce(async () => {
      // Takes the old answer and its two buttons away, so that it can't be used as the reply to
      // the new question.
      setAnswer("");
      try {
        // Empty text would draw nothing at all, so it is replaced by words that show the request
        // has ended.
        setAnswer((await askHouseAi(cid, asked)) || "(no answer)");
      } catch {
        setAnswer("The House AI is unavailable right now.");
      }
    });
  return (
    <ToolPanel label="House AI">
      <Part>
        <div className={styles.ways}>
          {WAYS.map(([mode, label]) => (
            <WordButton key={mode} disabled={busy} onClick={() => ask({ mode })}>
              {label}
            </WordButton>
          ))}
        </div>
        <form
          className={styles.ask}
          onSubmit={(event) => {
            // Without this the browser would submit the form itself and load the page anew.
            event.preventDefault();
            // Blank input asks nothing, and outer spaces are cut: "  Who signs? " is sent as "Who
            // signs?".
            if (question.trim()) ask({ mode: "ask", question: question.trim() });
          }}
        >
          <TextField
            label="Question"
            labelHidden
            autoComplete="off"
            enterKeyHint="send"
            placeholder="Ask about this conversation…"
            value={question}
            onChange={({ target }) => setQuestion(target.value)}
          />
          <PortalButton type="submit" disabled={busy || !question.trim()}>
            Ask
          </PortalButton>
        </form>
        <div role="status">
          {busy ? <p className={styles.waiting}>The House is thinking…</p> : null}
          {answer ? (
            <p dir="auto" className={styles.answer}>
              {answer}
            </p>
          ) : null}
        </div>
        {answer ? (
          <div className={styles.ways}>
            <WordButton onClick={() => onReply(answer)}>Use as reply</WordButton>
            <WordButton
              quiet
              sign={wasCopied ? "check" : undefined}
              onClick={() => void copyText(answer).then(tellCopied, () => {})}
            >
              Copy
            </WordButton>
          </div>
        ) : null}
      </Part>
    </ToolPanel>
  );
}
