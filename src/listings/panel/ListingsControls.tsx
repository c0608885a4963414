/*
 * Renders the search field, the bedroom and tenure choices, and the buttons for the shortlist, the
 * comparison and the layout. The values are controlled from outside: a change to the search goes
 * up as a partial search with just the changed field, and the new value comes back through the
 * props. For bedrooms and tenure the member's own choice comes first, then the conversation's
 * wish, then the empty option.
 */
import type { HomeWish } from "../../chat/intents/homeWish";
import { SelectField, TextField } from "../../ui/fields/Field";
import { WordButton } from "../../ui/primitives/WordButton";
import styles from "./ListingsPanel.module.css";
import type { ListingsSearch } from "./useListingsSearch";
import type { MemberLists } from "./useMemberLists";

export type ListingsFace = "list" | "cards";

/**
 * The choices end here unless the wish asks for more: a select can't show a value that has no
 * option, so a wish for 7 stretches them to Math.max(5, 7) = 7.
 */
const MOST_BEDS = 5;
/**
 * The values are strings, as a select gives them back. A studio is "0", which has to stay distinct
 * from "" for any number.
 */
const bedsUpTo = (most: number) => [
  { value: "", label: "ANY BEDS" },
  { value: "0", label: "STUDIO" },
  ...Array.from({ length: most }, (_, at) => ({ value: String(at + 1), label: `${at + 1} BR` })),
];
/**
 * The values are the words that the wish uses for its readiness, so that it can stand in the
 * select unchanged.
 */
const TENURES = [
  { value: "", label: "ALL TENURES" },
  { value: "ready", label: "READY" },
  { value: "offplan", label: "OFF-PLAN" },
];

interface ListingsControlsProps {
  /** What the conversation asks for stands in the choices until the member makes theirs. */
  wish: HomeWish | null;
  search: ListingsSearch;
  onSearch: (changed: Partial<ListingsSearch>) => void;
  lists: MemberLists;
  face: ListingsFace;
  onFace: (face: ListingsFace) => void;
}

/** How a member narrows the listings themselves. */
export function ListingsControls({ wish, search, onSearch, lists, face, onFace }: ListingsControlsProps) {
  // Without a choice by the member, beds and tenure are nullish and the wish shows through. An
  // empty string is a choice: with a wish for 2 beds, undefined shows 2 BR but "" shows ANY BEDS,
  // because ?? passes over null and undefined alone.
  const { text, beds, tenure, savedOnly } = search;
  const { saved, compared, matrixShown } = lists;
  return (
    <div className={styles.controls}>
      <div className={styles.search}>
        <TextField
          label="Search ZORV QENT listings"
          labelHidden
          type="search"
          placeholder="Search community, building, project, ref…"
          value={text}
          onChange={(event) => onSearch({ text: event.target.value })}
        />
      </div>
      <SelectField
        label="Bedrooms"
        labelHidden
        options={bedsUpTo(Math.max(MOST_BEDS, wish?.beds ?? 0))}
        value={beds ?? String(wish?.beds ?? "")}
        onChange={(event) => onSearch({ beds: event.target.value })}
      />
      <SelectField
        label="Tenure"
        labelHidden
        options={TENURES}
        value={tenure ?? wish?.readiness ?? ""}
        onChange={(event) => onSearch({ tenure: event.target.value })}
      />
      <div className={styles.choices}>
        <WordButton sign="star" aria-pressed={savedOnly} onClick={() => onSearch({ savedOnly: !savedOnly })}>
          {`Saved (${saved.length})`}
        </WordButton>
        <WordButton
          sign="swap"
          aria-pressed={matrixShown}
          disabled={compared.length === 0}
          onClick={() => lists.setMatrixShown(!matrixShown)}
        >
          {`Compare (${compared.length})`}
        </WordButton>
        {/* biome-ignore lint/a11y/useSemanticElements: no form's fields */}
        <span role="group" aria-label="Listings view mode" className={styles.faces}>
          <WordButton aria-pressed={face === "list"} onClick={() => onFace("list")}>
            List
          </WordButton>
          <WordButton aria-pressed={face === "cards"} onClick={() => onFace("cards")}>
            Cards
          </WordButton>
        </span>
      </div>
    </div>
  );
}
