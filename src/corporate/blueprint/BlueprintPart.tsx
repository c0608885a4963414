/*
 * Holds the building blocks that a blueprint's sections share: a titled section, a text and a
 * list, each of the latter two either editable or only readable. A Sheet carries the brief
 * together with the way to change it, and editorOf turns one field of it into the props of an
 * editor. Whether amend is there is the one switch between reading and editing.
 */
import type { ReactNode } from "react";
import type { CorporateBrief } from "../../chat/corporatePrompts/corporateBrief";
import { DiamondList } from "../../ui/lists/DiamondList";
import { HiddenText } from "../../ui/primitives/HiddenText";
import { classNames } from "../../ui/styles/classNames";
import { isMeaningfulBriefValue } from "../brief/briefValues";
import { BlueprintFieldEditor, type WrittenText } from "./editors/BlueprintFieldEditor";
import { BlueprintListEditor, type ListField } from "./editors/BlueprintListEditor";
import styles from "./ProjectPresentation.module.css";

/** A blueprint as its parts show it. */
export interface Sheet {
  brief: CorporateBrief;
  /**
   * Null or undefined while the blueprint has no draft yet.
   */
  draftId: string | null | undefined;
  /** Corrects some fields; without it, they can only be read. */
  amend: ((patch: Partial<CorporateBrief>) => void) | undefined;
}

/** What an editor of the sheet needs of its field. */
export const editorOf = <Field extends keyof CorporateBrief>({ brief, draftId, amend }: Sheet, field: Field) => ({
  ...{ draftId, field, value: brief[field] },
  // Sends a patch of just this field: for "timeline", committing "By June" calls amend with {
  // timeline: "By June" }. On a sheet that can only be read, it does nothing.
  onCommit: (value: CorporateBrief[Field]) => amend?.({ [field]: value }),
});

interface BlueprintPartProps {
  title: string;
  /** On a line of its own below it. */
  subtitle?: string;
  /** At the end of the first line. */
  tag?: ReactNode;
  className?: string;
  children: ReactNode;
}

/**
 * The hidden " · " keeps title and subtitle apart where the heading is read as text, since only
 * the layout puts them on separate lines.
 */
export function BlueprintPart({ title, subtitle, tag, className, children }: BlueprintPartProps) {
  return (
    <section className={className}>
      <header>
        <h3>
          {title}
          {subtitle ? (
            <>
              <HiddenText> · </HiddenText>
              <small>{subtitle}</small>
            </>
          ) : null}
        </h3>
        {tag}
      </header>
      {children}
    </section>
  );
}

interface BriefTextProps {
  sheet: Sheet;
  field: WrittenText;
  label: string;
  placeholder?: string;
  multiline?: boolean;
}

export function BriefText({ sheet, ...props }: BriefTextProps) {
  // Read-only text is returned bare, so the caller supplies the element around it.
  if (!sheet.amend) return sheet.brief[props.field];
  return <BlueprintFieldEditor {...editorOf(sheet, props.field)} {...props} />;
}

interface BriefListProps extends Pick<BlueprintPartProps, "title" | "subtitle" | "className"> {
  sheet: Sheet;
  field: ListField;
  /** It is there to be filled in while it is empty. */
  isOffered: boolean;
  addLabel: string;
  placeholder: string;
  emptyHint?: string;
}

export function BriefList({ sheet, field, isOffered, title, subtitle, className, ...words }: BriefListProps) {
  // The filtered items decide whether the part appears and are what a reader sees. The editor gets
  // the stored list unfiltered through editorOf, so its rows match what is saved.
  const items = sheet.brief[field].filter(isMeaningfulBriefValue);
  // A list with content is shown even where it isn't offered. Offer an empty one only on a sheet
  // with amend, or a heading without items appears.
  if (items.length === 0 && !isOffered) return null;
  return (
    <BlueprintPart title={title} subtitle={subtitle} className={classNames(styles.half, className)}>
      {sheet.amend ? (
        <BlueprintListEditor {...editorOf(sheet, field)} label={title} {...words} />
      ) : (
        <DiamondList items={items} color="var(--zq-gold-dim)" />
      )}
    </BlueprintPart>
  );
}
