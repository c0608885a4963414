import type { HomeWish } from "../../chat/intents/homeWish";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { WordButton } from "../../ui/primitives/WordButton";
import { ListingBlock } from "../ListingBlock";
import { formatAedAmount } from "../listingFormats";
import type { ListingRecord } from "../listingRecord";
import styles from "./RequirementMatches.module.css";

const MOST_SHOWN = 8;

export interface RequirementMatchesProps {
  /** What the member asked the conversation for, and the homes that fit, the best first. */
  wish?: HomeWish | null;
  matchedRows?: readonly ListingRecord[];
  onSelectMatch?: (ref: string) => void;
  role: string;
  /** How far the House has the requirement. */
  reqFilingState?: "" | "busy" | "done";
  /** Leaves the search to the House, where it can look for that. */
  onFileRequirement?: () => void;
}

function headingOf(count: number, wish?: HomeWish | null): string {
  return [
    `CHAT REQUIREMENT MATCHES (${count})`,
    wish?.areas.join(", ").toUpperCase(),
    wish?.beds === undefined ? "" : `${wish.beds} BR`,
    wish?.priceMost ? `≤ ${formatAedAmount(wish.priceMost)}` : "",
  ]
    .filter(Boolean)
    .join(" · ");
}

/** The other homes that fit what the member told the concierge, and the way to leave the search to the House. */
export function RequirementMatches({ refId, ...given }: RequirementMatchesProps & { refId: string }) {
  const { wish, matchedRows = [], onSelectMatch, reqFilingState = "", onFileRequirement } = given;
  if (!matchedRows.length) return null;

  return (
    <ListingBlock
      className={styles.matches}
      heading={headingOf(matchedRows.length, wish)}
      right={
        !onFileRequirement ? null : reqFilingState === "done" ? (
          <span role="status" className={styles.filed}>
            ✓ REQUIREMENT FILED WITH ZORV QENT DESK
          </span>
        ) : (
          <PortalButton small disabled={reqFilingState === "busy"} onClick={onFileRequirement}>
            {reqFilingState === "busy" ? "Filing with Desk…" : "Submit Requirement to House Desk"}
          </PortalButton>
        )
      }
    >
      <div className={styles.row}>
        {matchedRows.slice(0, MOST_SHOWN).map((match) => (
          <WordButton
            key={match.ref}
            aria-current={match.ref === refId || undefined}
            onClick={() => onSelectMatch?.(match.ref)}
          >
            {match.title || match.building || match.ref} · {formatAedAmount(match.price)}
          </WordButton>
        ))}
      </div>
    </ListingBlock>
  );
}
