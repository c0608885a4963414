import type { CSSProperties, ReactNode } from "react";
import { classNames } from "../styles/classNames";
import styles from "./Steps.module.css";

export type StepState = "done" | "current" | "upcoming";

export interface Step {
  key: string;
  /** Stands above the name: a number, or how far it is. */
  mark: ReactNode;
  /** The name says the same, so a phone leaves the mark out. */
  isMarkRepeated?: boolean;
  name: ReactNode;
  state: StepState;
}

interface StepsProps {
  /** What they lead to, for assistive technology. */
  label: string;
  steps: readonly Step[];
  /** Nothing moves at present: the current step looks like those to come. */
  onHold?: boolean;
  "data-testid"?: string;
}

const told = { done: "complete", current: "current", upcoming: "pending" } as const;

/** How far something has come. */
export function Steps({ label, steps, onHold = false, "data-testid": testId }: StepsProps) {
  // One row, else two of them alike: never five steps and one.
  const columns = { "--in-a-row": steps.length, "--in-half-a-row": Math.ceil(steps.length / 2) } as CSSProperties;
  return (
    <div className={styles.frame} style={columns}>
      <ol aria-label={label} data-testid={testId} className={styles.steps}>
        {steps.map(({ key, mark, isMarkRepeated, name, state }) => (
          <li
            key={key}
            aria-current={state === "current" ? "step" : undefined}
            data-stage-state={told[state]}
            className={classNames(state === "done" && styles.done, state === "current" && !onHold && styles.current)}
          >
            <b className={isMarkRepeated ? styles.repeated : undefined}>{mark}</b>
            {name}
          </li>
        ))}
      </ol>
    </div>
  );
}
