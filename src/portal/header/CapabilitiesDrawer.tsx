/*
 * Shows a dialog in which the member searches the desk's capabilities and picks one. It holds no
 * state of its own: the search text and its setter come from the owner, so the text can outlast
 * the dialog, and choosing or closing is only reported through callbacks. Each render filters the
 * cards by the current text and lists the matches, or a status line when there are none. A house
 * selector stands above the results if the owner passes a choice of houses.
 */
import { useDrawerOpenFlag } from "../../shell/services/drawerFlag";
import { Dialog } from "../../ui/dialogs/Dialog";
import { SearchList } from "../../ui/lists/SearchList";
import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
import styles from "./CapabilitiesDrawer.module.css";
import { type HouseChoice, HouseSelector } from "./HouseSelector";

/** Something that the desk offers, and the panel or view that it opens. */
export interface CapabilityCard {
  /**
   * Serves as the React key and within the test id, so it must be unique among the cards of one
   * list.
   */
  id: string;
  title: string;
  subtitle?: string;
  group?: string;
}

interface CapabilitiesDrawerProps {
  deskName: string;
  cards: readonly CapabilityCard[];
  houses?: HouseChoice;
  search: string;
  onSearch: (search: string) => void;
  onChoose: (card: CapabilityCard) => void;
  onClose: () => void;
}

/**
 * Looks for the whole search as one phrase, ignoring case, in each field separately. Blank input
 * returns all cards, but other input isn't trimmed: "residences " with its trailing space misses
 * the subtitle "Browse residences".
 */
function matching(cards: readonly CapabilityCard[], search: string): readonly CapabilityCard[] {
  if (!search.trim()) return cards;
  const words = search.toLowerCase();
  return cards.filter(({ id, title, subtitle, group }) =>
    [title, id, group, subtitle].some((text) => text?.toLowerCase().includes(words)),
  );
}

/** All that the desk offers, to search and to open. */
export function CapabilitiesDrawer(props: CapabilitiesDrawerProps) {
  const { deskName, cards, houses, search, onSearch, onChoose, onClose } = props;
  // Constant, because the header mounts this component only while the drawer is open.
  useDrawerOpenFlag(true);
  const shown = matching(cards, search);
  return (
    <Dialog
      label={`${deskName} WORKFLOWS`}
      closeLabel="ESC"
      width={680}
      className={styles.drawer}
      onClose={onClose}
      data-testid="capabilities-drawer"
    >
      <SearchList
        placeholder="Search any desk capability, dossier, or workspace view…"
        data-testid="capabilities-search-input"
        search={search}
        onSearch={onSearch}
        takesFirst
      >
        {houses ? (
          <HouseSelector
            {...houses}
            data-testid="capabilities-house-selector"
            testIds={{ real_estate: "capabilities-mode-real_estate", corporate: "capabilities-mode-corporate" }}
          />
        ) : null}
        {shown.length > 0 ? (
          <ul className={styles.cards}>
            {shown.map((card) => (
              <li key={card.id}>
                <button
                  type="button"
                  aria-label={card.id === "calendar" ? "Calendar" : card.title}
                  data-testid={`capability-card-${card.id}`}
                  className={styles.card}
                  onClick={() => onChoose(card)}
                >
                  {card.group ? <SpacedLabel>{card.group}</SpacedLabel> : null}
                  <strong>{card.title}</strong>
                  {card.subtitle ? <span className={styles.about}>{card.subtitle}</span> : null}
                  <span className={styles.way}>OPEN IN SPLIT VIEW →</span>
                </button>
              </li>
            ))}
          </ul>
        ) : (
          <p role="status" className={styles.about}>
            No matching capabilities found.
          </p>
        )}
      </SearchList>
    </Dialog>
  );
}
