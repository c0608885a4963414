/** The panel where a client describes a home in full for the House to sell. */
export const SALE_FORM = "disposal_form";
