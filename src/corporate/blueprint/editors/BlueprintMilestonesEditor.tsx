/*
 * Shows a project's milestones as a timeline and, once opened, as cards whose texts can be
 * written, moved and removed. The main component holds the rows through `useOpenEditor`; a card
 * keeps no state and reports a changed row, a new place or its removal upwards. Rows are known by
 * their index alone, so the focus has to be moved by hand when two of them change places.
 */
import { useState } from "react";
import type { BriefMilestone } from "../../../chat/corporatePrompts/corporateBrief";
import { TextAreaField, TextField } from "../../../ui/fields/Field";
import { useFocusKept } from "../../../ui/focus/useFocusKept";
import { SignButton, WordButton } from "../../../ui/primitives/WordButton";
import { EditorFoot } from "./EditorFoot";
import styles from "./editors.module.css";
import { MilestoneTimeline, readMilestones } from "./MilestoneTimeline";
import { replaced, without } from "./rows";
import { type EditedField, useOpenEditor } from "./useOpenEditor";

type BlueprintMilestonesEditorProps = Omit<EditedField<"milestones">, "field" | "label">;

/**
 * `at` counts from 0, so a row added after two others is "Phase 3". The phase is ordinary text
 * from then on: moving a row carries it along and renumbers nothing.
 */
const newRow = (at: number): BriefMilestone => ({
  phase: `Phase ${at + 1}`,
  title: "",
  timeline: "",
  deliverable: "",
  detail: "",
  status: "pending",
});

/**
 * Fills a blank phase from the milestone's place and a blank status with "pending", so that rows
 * from a saved brief start like new ones. A second milestone without a phase becomes "Phase 2".
 */
const rowsOf = (milestones: unknown): BriefMilestone[] =>
  readMilestones(milestones).map((milestone, at) => ({
    ...milestone,
    phase: milestone.phase || `Phase ${at + 1}`,
    status: milestone.status || "pending",
  }));

interface MilestoneRowProps {
  row: BriefMilestone;
  at: number;
  isLast: boolean;
  takesFocus: boolean;
  onChange: (row: BriefMilestone) => void;
  /**
   * Takes the index to move to, not a number of steps.
   */
  onMove: (to: number) => void;
  onRemove: () => void;
}

function MilestoneRow({ row, at, isLast, takesFocus, onChange, onMove, onRemove }: MilestoneRowProps) {
  const name = `Milestone ${at + 1}`;
  // Builds the props that the five fields of a card share. The card's number is part of the hidden
  // label, which tells the same field of two cards apart.
  const field = (member: keyof BriefMilestone, label: string, placeholder: string) => ({
    label: `${name}, ${label}`,
    labelHidden: true,
    placeholder,
    value: row[member],
    // Reports the whole row with one member replaced, so members without a field here, such as the
    // status, are kept.
    onChange: ({ target }: { target: { value: string } }) => onChange({ ...row, [member]: target.value }),
  });
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would bring a frame
    <div role="group" aria-label={name} className={styles.milestone}>
      <div className={styles.row}>
        <span className={styles.name}>MILESTONE {at + 1}</span>
        <SignButton
          sign="arrowUp"
          size={10}
          label={`Move milestone ${at + 1} up`}
          disabled={at === 0}
          onClick={() => onMove(at - 1)}
        />
        <SignButton
          sign="arrowDown"
          size={10}
          label={`Move milestone ${at + 1} down`}
          disabled={isLast}
          onClick={() => onMove(at + 1)}
        />
        <SignButton sign="close" size={10} label={`Remove milestone ${at + 1}`} onClick={onRemove} />
      </div>
      <TextField {...field("phase", "phase", "Phase (e.g. Phase 1)")} />
      <TextField {...field("timeline", "window", "Window / Timeline (e.g. Weeks 1–2)")} />
      <TextField {...field("title", "title", "Milestone title (required)")} focusOnOpen={takesFocus} />
      <TextField {...field("deliverable", "deliverable", "Key deliverable (optional)")} />
      <TextAreaField {...field("detail", "detail", "Scope & acceptance detail (optional)")} rows={2} />
    </div>
  );
}

/** The milestones of a project, which are written, ordered and taken out in their place. */
export function BlueprintMilestonesEditor(props: BlueprintMilestonesEditorProps) {
  // `as const` keeps the field's name a literal type, which the editor's types need to settle on
  // milestones.
  const edited = { ...props, field: "milestones", label: "Milestones" } as const;
  const editor = useOpenEditor(edited);
  const [newest, setNewest] = useState(0);
  const rows = editor.working;
  const group = useFocusKept<HTMLDivElement>(rows?.length);
  if (!rows) {
    const isEmpty = edited.value.length === 0;
    return (
      <>
        <MilestoneTimeline milestones={edited.value} />
        <WordButton
          quiet
          ref={editor.opener}
          className={styles.opener}
          onClick={() => editor.open(isEmpty ? [newRow(0)] : rowsOf(edited.value))}
        >
          {isEmpty ? "+ ADD MILESTONE" : "AMEND MILESTONES"}
        </WordButton>
      </>
    );
  }
  // Both rows are read before either is replaced. Moving C up in A, B, C gives A, B, B and then A,
  // C, B. If either place holds no row, nothing is changed.
  const swap = (at: number, to: number) => {
    const [one, other] = [rows[at], rows[to]];
    if (one && other) editor.change(replaced(replaced(rows, at, other), to, one));
    // The focus goes along, so that the same key moves it on.
    const card = group.current?.children[to];
    // Cards are keyed by place, so the card at `to` stays in the page and takes over the moved
    // row's texts. `children[to]` counts on the cards being the group's first children.
    const isFirst = to === 0;
    const isLast = to === rows.length - 1;
    // 0 is the card's up button and 1 its down button, by their order in the card. At either end
    // the button just used is disabled and couldn't take the focus, so the opposite one gets it:
    // moving the second row to the top focuses down.
    const next = to < at ? (isFirst ? 1 : 0) : isLast ? 0 : 1;
    card?.querySelectorAll("button")[next]?.focus();
  };
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would bring a frame
    <div ref={group} tabIndex={-1} role="group" aria-label={edited.label} className={styles.editor}>
      {rows.map((row, at) => (
        <MilestoneRow
          // biome-ignore lint/suspicious/noArrayIndexKey: a row has no other name than its place
          key={at}
          row={row}
          at={at}
          isLast={at === rows.length - 1}
          takesFocus={editor.isPressed && at === newest}
          onChange={(changed) => editor.change(replaced(rows, at, changed))}
          onMove={(to) => swap(at, to)}
          onRemove={() => editor.change(without(rows, at))}
        />
      ))}
      <EditorFoot refusal={editor.refusal} saveLabel="SAVE MILESTONES" onSave={editor.save} onCancel={editor.cancel}>
        <WordButton
          quiet
          onClick={() => {
            // The new card will stand at the old length. Its title takes the focus, as the phase
            // is already filled in.
            setNewest(rows.length);
            editor.change([...rows, newRow(rows.length)]);
          }}
        >
          + ADD MILESTONE
        </WordButton>
      </EditorFoot>
    </div>
  );
}
