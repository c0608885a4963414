import { asList } from "../../session/requests/replyFields";
import { raise } from "../../shell/houseEvents";
import { SignGlyph } from "../../ui/primitives/SignGlyph";
import styles from "./WebResultBlocks.module.css";

declare module "../../shell/houseEvents" {
  interface HouseEvents {
    /** The member chose a suggestion to ask next. */
    "zorv:chat-followup": { prompt: string };
  }
}

interface FollowUpChipsProps {
  suggestions: unknown;
  onFollowUp?: (suggestion: string) => void;
}

/** Questions to go on with. */
export function FollowUpChips({ suggestions, onFollowUp }: FollowUpChipsProps) {
  const texts = asList(suggestions).filter((text): text is string => typeof text === "string" && text.trim() !== "");
  if (texts.length === 0) return null;
  return (
    <ul className={styles.chips}>
      {texts.map((suggestion, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes its order
        <li key={place}>
          <button
            type="button"
            className={styles.chip}
            onClick={(click) => {
              click.stopPropagation();
              onFollowUp?.(suggestion);
              raise("zorv:chat-followup", { prompt: suggestion });
            }}
          >
            <SignGlyph sign="arrowReply" size={10} /> {suggestion}
          </button>
        </li>
      ))}
    </ul>
  );
}
