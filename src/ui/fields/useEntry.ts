import { useState } from "react";

/** What a field for text takes, and what one that is ticked. */
type FieldOf<Value> = Value extends boolean
  ? { checked: boolean; onChange: (event: { target: { checked: boolean } }) => void }
  : { value: string; onChange: (event: { target: { value: string } }) => void };

/** The members that take any text, or yes and no: what is typed fits no narrower type. */
type FieldName<Entry> = {
  [Name in keyof Entry]: string extends Entry[Name] ? Name : boolean extends Entry[Name] ? Name : never;
}[keyof Entry];

/**
 * What a form holds, its fields by their names: `<TextField label="Deposit" {...field("deposit")} />`. Whatever else it
 * holds, or an action fills in, goes through `change`, also after a wait. What has been sent is emptied by `clear`, but for
 * what the member has written there since the press.
 */
export function useEntry<Entry extends object>(initial: Entry | (() => Entry)) {
  const [entry, setEntry] = useState(initial);
  const change = (changed: Partial<Entry>) => setEntry((now) => ({ ...now, ...changed }));
  const clear = (...names: FieldName<Entry>[]) =>
    setEntry((now) => {
      const sent = names.filter((name) => now[name] === entry[name]);
      return { ...now, ...Object.fromEntries(sent.map((name) => [name, ""])) };
    });
  return { entry, field: fieldsOf(entry, change), change, clear };
}

/** The same for an entry that is kept elsewhere. */
export function fieldsOf<Entry extends object>(entry: Entry, change: (changed: Partial<Entry>) => void) {
  return <Name extends FieldName<Entry>>(name: Name) => {
    const value = entry[name];
    const isTicked = typeof value === "boolean";
    const onChange = ({ target }: { target: { value: string; checked: boolean } }) =>
      change({ [name]: isTicked ? target.checked : target.value } as Partial<Entry>);
    return (isTicked ? { checked: value, onChange } : { value, onChange }) as unknown as FieldOf<Entry[Name]>;
  };
}
