/*
 * Offers the ways to begin that suit the mode in force, as chips or as full-width buttons with a
 * heading. Both forms draw on `useSuggestions`, which pairs each label with a click handler. The
 * handler either runs the suggestion's own action or sends its prompt as a turn through the
 * concierge desk.
 */
import { PortalButton } from "../../../ui/primitives/PortalButton";
import { SignGlyph } from "../../../ui/primitives/SignGlyph";
import { modeInForce } from "../../state/terminalStore";
import { useTerminal, useTerminalStore } from "../../state/useTerminal";
import { useConciergeDesk } from "../conciergeDesk";
import { toTurnInput } from "../turn/turnInput";
import styles from "./SuggestionList.module.css";
import { type Suggestion, suggestionsFor } from "./suggestions";

function useSuggestions() {
  const store = useTerminalStore();
  const { sendPressed } = useConciergeDesk();
  // Returns the handler and does nothing itself, so no suggestion is followed during a render.
  const follow = (suggestion: Suggestion) => () => {
    // An entry with `act` sends nothing, even if it had a prompt as well.
    if ("act" in suggestion) suggestion.act();
    else sendPressed(toTurnInput(suggestion.prompt, "suggestion"));
  };
  // Both components use the label as React key, so no two suggestions of one mode may share a
  // label.
  return suggestionsFor(useTerminal(modeInForce), store).map((suggestion) => ({
    label: suggestion.label,
    onClick: follow(suggestion),
  }));
}

/** Ways to begin, as small words above the composer of a wide window. */
export function SuggestionChips() {
  return (
    <div className={styles.chips}>
      {useSuggestions().map(({ label, onClick }) => (
        <PortalButton key={label} small onClick={onClick}>
          {label}
        </PortalButton>
      ))}
    </div>
  );
}

/** The same on a phone, in the place of a conversation that has yet to begin. */
export function EmptyThread() {
  return (
    <section className={styles.empty} aria-label="The House Intelligence">
      <svg aria-hidden="true" viewBox="0 0 48 48" width={48} height={48} className={styles.sun}>
        <path d="M24 4v8M24 36v8M4 24h8M36 24h8M9.9 9.9l5.6 5.6M32.5 32.5l5.6 5.6M38.1 9.9l-5.6 5.6M15.5 32.5l-5.6 5.6M24 17l7 7-7 7-7-7Z" />
      </svg>
      <h2>The House Intelligence</h2>
      {useSuggestions().map(({ label, onClick }) => (
        <PortalButton key={label} full className={styles.way} onClick={onClick}>
          {label}
          <SignGlyph sign="arrowRight" />
        </PortalButton>
      ))}
    </section>
  );
}
