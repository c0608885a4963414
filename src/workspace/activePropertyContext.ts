declare module "../shell/houseEvents" {
  interface HouseEvents {
    /** Another property was opened on screen; null once none is. */
    "zq:active-property-context": ActivePropertyContext | null;
    "zq:active-listing-context": ActivePropertyContext | null;
    /** Homes stand otherwise than a moment ago: whatever shows them reads them again. */
    "zorv:homes-changed": undefined;
    /** An instruction for the property on screen: a tab, a viewing, an offer. */
    "zq:listings-detail-command": { action?: string; section?: string; ref?: string | null; query?: string };
  }
}

/** The property open on screen, as far as the view that shows it knows it: for the workspace and for the model. */
export interface ActivePropertyContext {
  ref: string;
  title: string;
  id?: string;
  community?: string;
  building?: string;
  project?: string;
  unit_no?: string;
  unit_type?: string;
  beds?: number | null;
  baths?: number | null;
  size_sqft?: number | null;
  /** Whole AED. */
  price?: number | null;
  currency?: string;
  priceFormatted?: string;
  tenure?: string;
  payment_plan?: string;
  handover?: string;
  evidence_status?: string | null;
  valuation_status?: string;
  qualifying_comps_count?: number;
  yield_status?: string;
  location_status?: string;
  estimated_value_aed?: number | null;
  gross_yield_pct?: number | null;
  net_yield_pct?: number | null;
}
