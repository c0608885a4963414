import { type ComponentProps, useState } from "react";
import { CheckField, SelectField, TextField } from "../../../ui/fields/Field";
import { WordButton } from "../../../ui/primitives/WordButton";
import { atATime, type BookingEntry, fromDay, lastDay, VIDEO_CALL } from "./bookingEntry";
import styles from "./forms.module.css";
import { changeEntry, chooseMode, fieldsIn, type OpenForm } from "./openForm";

/** What can be chosen. An entry may hold something that its form doesn't offer. */
const withChosen = (choices: readonly string[], chosen: string) =>
  !chosen || choices.includes(chosen) ? choices : [...choices, chosen];

/** A field whose name stands in it. */
export const PlainField = ({ label, ...input }: { label: string } & ComponentProps<typeof TextField>) => (
  <TextField autoComplete="off" placeholder={label} {...input} label={label} labelHidden />
);

interface ChoiceProps extends ComponentProps<"select"> {
  label: string;
  choices: readonly string[];
  value: string;
}

export const ChoiceField = ({ label, choices, value, ...select }: ChoiceProps) => (
  <SelectField
    label={label}
    labelHidden
    title={label}
    options={withChosen(choices, value).map((each) => ({ value: each, label: each }))}
    value={value}
    {...select}
  />
);

const MODES = [
  ["in_person", "IN-PERSON"],
  ["video_call", "VIDEO CALL (AUTO-ROOM)"],
  ["phone", "PHONE"],
  ["block", "BLOCK / OOO"],
] as const;

/** How people meet, or that nobody may book. */
export const ModeChoice = ({ entry }: { entry: BookingEntry }) => (
  // biome-ignore lint/a11y/useSemanticElements: a fieldset can't stand in a line
  <div role="group" aria-label="Kind of entry" className={styles.modes}>
    {MODES.map(([mode, name]) => (
      <WordButton key={mode} quiet aria-pressed={entry.modality === mode} onClick={() => chooseMode(mode)}>
        {name}
      </WordButton>
    ))}
  </div>
);

/**
 * A later day than the first makes whole days of a block at an hour. What is typed on the way there is none yet, and
 * stands as long as nothing else changes the days.
 */
function EndDateField({ entry }: { entry: BookingEntry }) {
  const { date, allDay } = entry;
  const [typed, setTyped] = useState<{ date: string; text: string }>();
  if (typed && (allDay || typed.date !== date)) setTyped(undefined);
  const choose = (text: string) => {
    if (allDay || text > date) changeEntry({ endDate: text, allDay: true });
    else setTyped({ date, text });
  };
  return (
    <TextField
      type="date"
      label="End Date"
      labelHidden
      title="End Date"
      min={date}
      value={typed?.text ?? lastDay(entry)}
      onChange={({ target }) => choose(target.value)}
    />
  );
}

/** From which day to which nobody may book, and why. */
export function BlockFields({ form, reasons }: { form: OpenForm; reasons: readonly string[] }) {
  const { entry } = form;
  const field = fieldsIn(form);
  const setAllDay = (allDay: boolean) => changeEntry(allDay ? { allDay } : atATime(entry));
  return (
    <>
      <div className={styles.range}>
        <TextField
          type="date"
          label="Start Date"
          labelHidden
          title="Start Date"
          value={entry.date}
          onChange={({ target }) => changeEntry(fromDay(entry, target.value))}
        />
        <span aria-hidden="true">──►</span>
        <EndDateField entry={entry} />
      </div>
      <CheckField label="ALL DAY" checked={entry.allDay} onChange={({ target }) => setAllDay(target.checked)} />
      <ChoiceField label="Reason" choices={reasons} {...field("reason")} />
    </>
  );
}

export const TimeField = ({ entry }: { entry: BookingEntry }) => (
  <TextField
    type="time"
    label="Time"
    labelHidden
    title="Time, on the House's clock"
    value={entry.time}
    onChange={({ target }) => changeEntry({ time: target.value, allDay: false, minutes: atATime(entry).minutes })}
  />
);

/** When an entry begins, and how long it takes. */
export function TimeFields({ entry, lengths }: { entry: BookingEntry; lengths: readonly number[] }) {
  const offered = withChosen(lengths.map(String), entry.minutes).toSorted((one, other) => Number(one) - Number(other));
  const options = offered.map((value) => ({ value, label: `${value} min` }));
  return (
    <>
      <TimeField entry={entry} />
      <SelectField
        label="Duration"
        labelHidden
        title="Duration"
        options={entry.minutes ? options : [{ value: "", label: "All day" }, ...options]}
        value={entry.minutes}
        onChange={({ target }) => changeEntry(atATime({ ...entry, minutes: target.value }))}
      />
    </>
  );
}

/** What a call is about. */
export function CallFields({ form }: { form: OpenForm }) {
  if (form.entry.modality !== VIDEO_CALL) return null;
  const field = fieldsIn(form);
  return (
    <>
      <PlainField label="Agenda / Topic (optional)" {...field("agenda")} />
      <PlainField label="Deal Room / Listing Ref (optional)" {...field("dealRoom")} />
    </>
  );
}
