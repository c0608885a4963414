import { useMemo } from "react";
import { changeKeptText, useKeptText } from "../../../session/keptText/useKeptText";
import { asRecord, parsedRecord } from "../../../session/requests/replyFields";
import { fieldsOf } from "../../../ui/fields/useEntry";
import { type CalendarItem, isBlockItem } from "../records/calendarItem";
import { type BookingEntry, entryOf, inMode, newEntry, onDay } from "./bookingEntry";

/** What a press in the calendar asks a form for: an entry that is there, or a new one on a day. */
export type FormWish = { item: CalendarItem } | { day: string; isHouse: boolean; modality?: string };

export interface OpenForm {
  /** The entry that is changed; undefined for a new one. */
  item?: CalendarItem;
  /** The House's own form, not the member's. */
  isHouse: boolean;
  entry: BookingEntry;
  /** What it holds without anything typed. */
  begun: BookingEntry;
}

export interface KeptForm {
  form?: OpenForm;
  /** Counts what was asked for: the form takes the focus each time. */
  asked?: number;
  /** What the member has pressed meanwhile; typed words would be lost for it. */
  next?: FormWish | "close";
}

export const isWritten = ({ entry, begun }: OpenForm) =>
  (Object.keys(begun) as (keyof BookingEntry)[]).some((name) => entry[name] !== begun[name]);

/** Whether an entry opens the House's form: what the member made themselves never does. */
const isOfHouse = (item: CalendarItem) => !item.isOwn && item.kind !== "personal" && !isBlockItem(item);

function begin(wish: FormWish): OpenForm {
  const isHouse = "item" in wish ? isOfHouse(wish.item) : wish.isHouse;
  const begun = "item" in wish ? entryOf(wish.item) : newEntry(wish.day, wish.modality ?? "", isHouse);
  return { ...("item" in wish && { item: wish.item }), isHouse, entry: begun, begun };
}

/** The same in the form and in what it began with: the member has typed nothing of it. */
const changeBoth = (form: OpenForm, change: (entry: BookingEntry) => BookingEntry): OpenForm => ({
  ...form,
  entry: change(form.entry),
  begun: change(form.begun),
});

/**
 * What a press makes of the open form. A new entry goes along to another day with all that is typed; for anything else
 * the member is asked first.
 */
export function askedForm({ form, asked = 0 }: KeptForm, wish: FormWish): KeptForm {
  const opened = { asked: asked + 1 };
  if (!form) return { ...opened, form: begin(wish) };
  if (!form.item && !("item" in wish)) {
    const { day, isHouse, modality } = wish;
    const moved = changeBoth(form, (entry) => onDay(entry, day));
    if (!modality || modality === form.entry.modality) return { ...opened, form: moved };
    return { ...opened, form: changeBoth({ ...moved, isHouse }, (entry) => inMode(entry, modality, isHouse)) };
  }
  if (!isWritten(form)) return { ...opened, form: begin(wish) };
  const isSame = "item" in wish && form.item?.id === wish.item.id;
  return isSame ? { ...opened, form } : { asked, form, next: wish };
}

/** Where the form is kept with all that is typed in it. */
export const KEPT_FORM = "zq_calendar_form";

const readKept = (text: string): KeptForm => {
  const kept: KeptForm = parsedRecord(text);
  return asRecord(kept.form).entry ? kept : {};
};
/** Outside React: an answer may come when the calendar isn't on screen. */
const update = (change: (now: KeptForm) => KeptForm) =>
  changeKeptText(KEPT_FORM, (text) => {
    const now = change(readKept(text));
    return now.form ? JSON.stringify(now) : "";
  });

export const askForm = (wish: FormWish) => update((now) => askedForm(now, wish));

/** The page's one form for entries; what is typed in it outlasts the calendar. */
export function useOpenForm(): KeptForm {
  const [text] = useKeptText(KEPT_FORM);
  return useMemo(() => readKept(text), [text]);
}

const changeForm = (change: (form: OpenForm) => OpenForm) =>
  update((now) => (now.form ? { ...now, form: change(now.form) } : now));

/** A new entry becomes the House's, or the member's own, with all that is typed. */
export const chooseForm = (isHouse: boolean) => changeForm((form) => ({ ...form, isHouse }));

export const changeEntry = (change: Partial<BookingEntry>) =>
  changeForm((form) => ({ ...form, entry: { ...form.entry, ...change } }));

/** A form's fields by their names. */
export const fieldsIn = ({ entry }: OpenForm) => fieldsOf(entry, changeEntry);

/** Another mode is chosen, not typed; of an entry that is there it is a change. */
export const chooseMode = (modality: string) =>
  changeForm((form) =>
    form.item
      ? { ...form, entry: inMode(form.entry, modality, form.isHouse) }
      : changeBoth(form, (entry) => inMode(entry, modality, form.isHouse)),
  );

const leave = ({ next, asked }: KeptForm): KeptForm => (next && next !== "close" ? askedForm({ asked }, next) : {});

/** Goes on to what the member has pressed meanwhile, or closes the form. */
export const leaveForm = () => update(leave);

/** The House has taken what a form held. By then another one may be open. */
export const endForm = ({ item }: OpenForm) => update((now) => (now.form?.item?.id === item?.id ? leave(now) : now));

/** Closes it once nothing typed is lost. */
export const closeForm = () => update((now) => (now.form && isWritten(now.form) ? { ...now, next: "close" } : {}));

export const keepWriting = () => update(({ next: _next, ...now }) => now);

/** The calendar has gone: nobody misses a form that holds nothing. */
export const dropEmptyForm = () => update((now) => (now.form && isWritten(now.form) ? now : {}));

/** The member has let go of whatever it held. */
export const dropForm = () => update(() => ({}));
