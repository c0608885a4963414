/*
 * Holds the pieces that the import card is put together from: a headed block, a notice for when
 * importing isn't possible, a table of what was read and a single question. None of them keeps
 * state; values come in as props and choices go out through callbacks. The notice is built on the
 * block, while the table and the question are placed inside one by the caller.
 */
import type { ReactNode } from "react";
import { TextField } from "../../ui/fields/Field";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { classNames } from "../../ui/styles/classNames";
import type { ImportQuestionRecord, ImportReadCard } from "./importConsole";
import styles from "./linkImport.module.css";

interface BlockProps {
  /**
   * Serves as the visible title and as the accessible name of the section.
   */
  heading: string;
  /** Something is amiss. */
  warns?: boolean;
  children?: ReactNode;
}

export const ImportBlock = ({ heading, warns = false, children }: BlockProps) => (
  <section aria-label={heading} className={classNames(styles.block, warns && styles.warns)}>
    <h4>{heading}</h4>
    {children}
  </section>
);

/**
 * A state that isn't listed, "outage" among them, gets the heading that says link import could not
 * be reached.
 */
const HEADINGS: Readonly<Record<string, string>> = {
  not_enabled: "LINK IMPORT NOT ENABLED",
  not_permitted: "LINK IMPORT NOT PERMITTED FROM THIS SEAT",
  terms_required: "NETWORK TERMS NOT YET ACCEPTED",
};

interface ImportStateNoticeProps {
  state: string;
  message: string;
  /**
   * Used for "outage" and "terms_required" only; in other states no TRY AGAIN appears, even if
   * this is given.
   */
  onRetry?: () => void;
  /**
   * Takes nothing but an empty string, as the notice has no name or purpose to offer.
   */
  onFileToVault?: (filing: "") => void;
}

/** Why a link can't be imported now. */
export function ImportStateNotice({ state, message, onRetry, onFileToVault }: ImportStateNoticeProps) {
  const mayRetry = state === "outage" || state === "terms_required";
  return (
    <ImportBlock warns heading={HEADINGS[state] ?? "LINK IMPORT COULD NOT BE REACHED"}>
      <p role="alert">{message}</p>
      {mayRetry && onRetry ? <PortalButton onClick={onRetry}>TRY AGAIN</PortalButton> : null}
      {state === "not_permitted" && onFileToVault ? (
        <PortalButton onClick={() => onFileToVault("")}>SAVE LINK TO VAULT</PortalButton>
      ) : null}
    </ImportBlock>
  );
}

/** What was read on the page, and where. */
export function ImportFoundFields({ card: { found, description } }: { card: ImportReadCard }) {
  if (found.length === 0) return <p className={styles.note}>NOTHING WAS READ FROM THIS PAGE</p>;
  // A description may come as a found field and again on the card itself. The extra row at the end
  // is added only when the first is absent, so it isn't shown twice.
  const isDescribed = found.some(({ field }) => field === "description");
  // One leading underscore is dropped from a field's name for display, so "_price" reads PRICE.
  // Pointers are cut to 80 characters.
  return (
    <table className={styles.found}>
      <tbody>
        {found.map(({ field, value, uncertain, rung, pointer }, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a field may be found twice, and none moves
          <tr key={at}>
            <th scope="row">{field.replace(/^_/, "").toUpperCase()}</th>
            <td className={field === "description" ? styles.long : undefined}>
              {value}
              {uncertain ? <span className={styles.amber}> · UNCERTAIN</span> : null}
            </td>
            <td className={styles.note}>
              {rung.toUpperCase()}
              {pointer ? ` · ${pointer.slice(0, 80)}` : ""}
            </td>
          </tr>
        ))}
        {description && !isDescribed ? (
          <tr>
            <th scope="row">DESCRIPTION</th>
            <td className={styles.long}>{description}</td>
            <td className={styles.note}>RUNG 1 · DESCRIPTION</td>
          </tr>
        ) : null}
      </tbody>
    </table>
  );
}

interface ImportQuestionProps {
  q: ImportQuestionRecord;
  /**
   * Undefined until answered; it then counts as an empty string, which keeps the text field
   * controlled.
   */
  value?: string;
  onChange: (id: string, answer: string) => void;
  disabled?: boolean;
}

/**
 * Says where a question comes from. With a count of 3 and evidence a, b and c it gives "RAISED BY
 * 3 PAGE(S) · e.g. a · b"; without evidence the part after the count is left out.
 */
function originOf({ count, evidence }: ImportQuestionRecord): string {
  // For a single page the evidence speaks for itself. If there is none the result is empty, and
  // ImportQuestion then leaves the line out.
  if (count <= 1) return evidence.join(" · ").slice(0, 180);
  const quoted = evidence.slice(0, 2).join(" · ").slice(0, 160);
  return `RAISED BY ${count} PAGE(S)${quoted && ` · e.g. ${quoted}`}`;
}

/** What the House has to know before it imports. */
export function ImportQuestion({ q, value = "", onChange, disabled = false }: ImportQuestionProps) {
  // A kind other than "choice" is answered in a text field. A choice such as "not_sure" is shown
  // as NOT SURE, but onChange receives it unaltered, and the pressed state compares that raw form.
  const { id, prompt, blocking, answer_kind, choices } = q;
  const origin = originOf(q);
  // Disabling the fieldset disables the buttons and the field inside it as well.
  return (
    <fieldset className={styles.question} disabled={disabled}>
      <legend>
        {blocking ? <span className={styles.amber}>· REQUIRED · </span> : null}
        {prompt}
      </legend>
      {origin ? <p className={styles.note}>{origin}</p> : null}
      {answer_kind === "choice" ? (
        <div className={styles.ways}>
          {choices.map((choice) => (
            <PortalButton key={choice} aria-pressed={value === choice} onClick={() => onChange(id, choice)}>
              {choice.replaceAll("_", " ").toUpperCase()}
            </PortalButton>
          ))}
        </div>
      ) : (
        <TextField labelHidden label={prompt} value={value} onChange={({ target }) => onChange(id, target.value)} />
      )}
    </fieldset>
  );
}
