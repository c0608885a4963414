/** Each marker stands before a one-line JSON object that the member never sees. */
export const PLACES_MARK = "§PLACES§";
export const OPEN_MARK = "§OPEN§";
export const NAV_MARK = "§NAV§";
export const WEB_MARK = "§WEB§";
export const MAIL_MARK = "§MAIL§";
export const VIEW_MARK = "§VIEW§";
export const MARKET_PUBLIC_MARK = "§MARKET_PUBLIC§";
export const MARKET_MARK = "§MARKET§";
export const NEXT_MARK = "§NEXT§";
export const BRIEF_MARK = "§BRIEF§";
export const IMPORT_MARK = "§IMPORT§";
export const CHART_MARK = "§CHART§";
export const OFFPLAN_VALUATION_MARK = "§OFFPLAN_VALUATION§";
export const PROPERTY_DOSSIER_MARK = "§PROPERTY_DOSSIER§";

/** Read and cut by the surfaces that know them, before the reply comes here. */
export const SURFACE_MARKS = ["§MANDATE§", "§ITEM§", "§CMD§", "§ACTION_CARD§"];
