/*
 * Shows which rows of a paged list are in view and offers the ways to other pages and page sizes.
 * It first works out the number of pages, the current page and the first row from the props, then
 * renders from those figures. Presses are only reported to the caller, who has to pass the new
 * page or size back in.
 */
import { HiddenText } from "../../ui/primitives/HiddenText";
import { WordButton } from "../../ui/primitives/WordButton";
import { LISTINGS_PAGE_SIZES, zqlPageWindow } from "../listingRoutes";
import styles from "./ListingsPager.module.css";

interface ListingsPagerProps {
  page?: number;
  pageSize?: number;
  /** Rows on all pages; without it there is no pager. */
  total?: number | null;
  /** When the caller knows how many pages there are. */
  pages?: number;
  /** Only the newest part of what matches is there. */
  truncated?: boolean;
  loading?: boolean;
  pageSizes?: readonly number[];
  onPageChange?: (page: number) => void;
  onPageSizeChange?: (size: number) => void;
  /** What the rows are. */
  label?: string;
}

/** The bar under a list in pages. It never turns the page itself. */
export function ListingsPager({
  page = 1,
  pageSize = 20,
  total,
  pages,
  truncated = false,
  loading = false,
  pageSizes = LISTINGS_PAGE_SIZES,
  onPageChange,
  onPageSizeChange,
  label = "properties",
}: ListingsPagerProps) {
  if (total === undefined || total === null) return null;
  // Keeps a page size of 0 from dividing by zero below.
  const size = Math.max(1, pageSize);
  // There is at least one page, even without rows. 620 rows at 50 a page make 12.4, so 13 pages.
  const count = Math.max(1, pages ?? Math.ceil(total / size));
  // A page out of range is pulled in: page 9 of 3 is shown as 3, and page 0 as 1.
  const current = Math.min(count, Math.max(1, page));
  // Page 3 at 50 a page starts at (3 - 1) * 50 + 1 = 101, and of 620 rows it ends at min(620, 150)
  // = 150. Without rows it reads 0 instead of 1.
  const first = total === 0 ? 0 : (current - 1) * size + 1;
  // Math.min of nothing is Infinity, so an empty list of sizes falls back to the current size.
  const smallest = pageSizes.length > 0 ? Math.min(...pageSizes) : size;
  // Measured by the smallest size, not the current one: with sizes 20 and 50, 25 rows fit on one
  // page of 50, but the bar stays so that the member can go back to 20. A truncated list keeps the
  // bar for its notice.
  if (total <= smallest && !truncated && count <= 1) return null;

  return (
    <nav className={styles.pager} aria-label="Listings pages">
      <span className={styles.summary}>
        {`SHOWING ${first}–${Math.min(total, current * size)} OF ${total} ${label.toUpperCase()}`}
        {truncated ? ` · NEWEST ${total} ONLY — NARROW WITH FILTERS` : ""}
        {loading ? " · LOADING…" : ""}
      </span>
      <div className={styles.pages}>
        <WordButton disabled={loading || current <= 1} onClick={() => onPageChange?.(current - 1)}>
          ‹ Previous
        </WordButton>
        {zqlPageWindow(current, count).map((each, at) =>
          each === "…" ? (
            // biome-ignore lint/suspicious/noArrayIndexKey: the marks differ only by their place
            <span key={`gap ${at}`} className={styles.gap}>
              …
            </span>
          ) : (
            <WordButton
              key={each}
              aria-current={each === current ? "page" : undefined}
              disabled={loading}
              onClick={() => {
                // The button of the current page stays enabled so that ListingsList can put the
                // focus on it; a press on it therefore has to do nothing.
                if (each !== current) onPageChange?.(each);
              }}
            >
              <HiddenText>Page </HiddenText>
              {each}
            </WordButton>
          ),
        )}
        <WordButton disabled={loading || current >= count} onClick={() => onPageChange?.(current + 1)}>
          Next ›
        </WordButton>
      </div>
      <select
        aria-label="Listings per page"
        className={styles.size}
        value={pageSize}
        disabled={loading}
        onChange={(event) => onPageSizeChange?.(Number(event.target.value))}
      >
        {pageSizes.map((each) => (
          <option key={each} value={each}>
            {each} / page
          </option>
        ))}
      </select>
    </nav>
  );
}
