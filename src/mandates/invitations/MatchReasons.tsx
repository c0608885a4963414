/*
 * Lists why a home suits the client, drawing nothing for an empty list; repeated reasons are
 * dropped because each text is also its item's React key, which must be unique.
 */
import { DiamondGlyph } from "../../ui/primitives/DiamondGlyph";
import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
import styles from "./invitations.module.css";

/** Why the desk thinks that a home suits the client. */
export function MatchReasons({ reasons }: { reasons: readonly string[] }) {
  if (reasons.length === 0) return null;
  return (
    <div>
      <SpacedLabel>Why this matches</SpacedLabel>
      <ul className={styles.reasons}>
        {[...new Set(reasons)].map((reason) => (
          <li key={reason}>
            <DiamondGlyph size={4} />
            {reason}
          </li>
        ))}
      </ul>
    </div>
  );
}
