import { useState } from "react";
import { tabStorage } from "../../shell/browserStorage";
import { SignButton, WordButton } from "../../ui/primitives/WordButton";
import type { ResumableTask } from "../../workspace/capabilities/resumableTask";
import styles from "./ResumePill.module.css";

const DISMISSED_TASK = "zq.dismissed.cmdResumableTask";

const keyOf = ({ id, draft_id, label, step }: ResumableTask) => id || draft_id || `${label || "task"}:${step || 1}`;

/** The task to remind the member of. One that they dismiss stays away in this tab until it has moved on. */
export function useTaskReminder(task?: ResumableTask | null): [task: ResumableTask | null, dismiss: () => void] {
  const [dismissed, setDismissed] = useState(() => tabStorage.read(DISMISSED_TASK));
  const key = task ? keyOf(task) : "";
  const dismiss = () => {
    tabStorage.write(DISMISSED_TASK, key);
    setDismissed(key);
  };
  return [task && key !== dismissed ? task : null, dismiss];
}

interface ResumePillProps {
  task: ResumableTask;
  onResume?: (task: ResumableTask) => void;
  onDismiss: () => void;
}

/** The task that the member left half done, until they go on with it or let it go. */
export function ResumePill({ task, onResume, onDismiss }: ResumePillProps) {
  return (
    <fieldset aria-label="Resumable task" className={styles.task}>
      <WordButton data-testid="command-resumable-task-pill" onClick={() => onResume?.(task)}>
        <span>
          RESUME: {task.label || "IN-PROGRESS TASK"} ({task.step || 1}/{task.total_steps || 3})
        </span>
      </WordButton>
      <SignButton
        sign="close"
        size={10}
        label="Dismiss resumable task"
        title="Dismiss banner for this session"
        data-testid="dismiss-command-resumable-task"
        onClick={onDismiss}
      />
    </fieldset>
  );
}
