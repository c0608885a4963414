import { cutText } from "../../ui/formats/cutText";
import { Card } from "../../ui/panels/Card";
import { SignGlyph } from "../../ui/primitives/SignGlyph";
import styles from "./PlaceCards.module.css";
import type { PlaceResult } from "./searchPlaces";

interface PlaceCardsProps {
  results: readonly PlaceResult[];
  /** What was searched for. */
  query: string;
  onSelect: (place: PlaceResult) => void;
}

const LETTERS = ["A", "B", "C", "D", "E", "F", "G", "H"];

/** The places that a reply found; choosing one shows it on the map. */
export function PlaceCards({ results, query, onSelect }: PlaceCardsProps) {
  if (!results.length) return null;
  return (
    <Card flush title={`ON YOUR MAP · ${cutText(query.toUpperCase(), 60)}`} aria-label="Places">
      <ol className={styles.places}>
        {results.slice(0, LETTERS.length).map((place, index) => (
          <li key={place.id}>
            <button type="button" className={styles.place} onClick={() => onSelect(place)}>
              <span className={styles.letter}>{LETTERS[index]}</span>
              <span className={styles.name}>{place.name}</span>
              <span className={styles.facts}>
                {place.rating ? (
                  <span className={styles.rating}>
                    {place.rating}
                    <SignGlyph sign="star" size={11} />
                    {place.ratings === undefined ? null : ` (${place.ratings})`}
                  </span>
                ) : null}
                {place.types[0] ? <span className={styles.type}>{place.types[0].replaceAll("_", " ")}</span> : null}
              </span>
              <span className={styles.address}>{place.address}</span>
            </button>
          </li>
        ))}
      </ol>
    </Card>
  );
}
