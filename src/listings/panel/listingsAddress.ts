import { LISTINGS_DEFAULT_PAGE_SIZE, LISTINGS_PAGE_SIZES } from "../listingRoutes";

/** What the page's address keeps of a search, so that a reload and the way back find it again. */
interface ListingsSearch {
  text: string;
  /** "" for any, "0" for a studio. */
  beds: string;
  /** "", "ready" or "offplan". */
  tenure: string;
  page: number;
  pageSize: number;
}

const FIRST: ListingsSearch = { text: "", beds: "", tenure: "", page: 1, pageSize: LISTINGS_DEFAULT_PAGE_SIZE };
const KEYS: Readonly<Record<keyof ListingsSearch, string>> = {
  text: "zql_q",
  beds: "zql_beds",
  tenure: "zql_tenure",
  page: "zql_page",
  pageSize: "zql_ps",
};

export function readListingsUrlState(address = window.location.search): ListingsSearch {
  const query = new URLSearchParams(address);
  const text = (name: keyof ListingsSearch) => query.get(KEYS[name]) ?? "";
  const whole = (name: keyof ListingsSearch, otherwise: number) => {
    const number = Math.floor(Number(text(name)));
    return Number.isFinite(number) && number >= 1 ? number : otherwise;
  };
  const pageSize = whole("pageSize", FIRST.pageSize);
  return {
    text: text("text"),
    beds: text("beds"),
    tenure: text("tenure"),
    page: whole("page", 1),
    pageSize: LISTINGS_PAGE_SIZES.includes(pageSize) ? pageSize : FIRST.pageSize,
  };
}

export function writeListingsUrlState(search: ListingsSearch): void {
  const address = new URL(window.location.href);
  for (const name of Object.keys(KEYS) as (keyof ListingsSearch)[]) {
    const value = String(search[name]);
    if (value && value !== String(FIRST[name])) address.searchParams.set(KEYS[name], value);
    else address.searchParams.delete(KEYS[name]);
  }
  if (address.href === window.location.href) return;
  try {
    window.history.replaceState(window.history.state, "", address);
  } catch {
    // Some browsers refuse a hundred changes in half a minute; the next one takes everything along.
  }
}
