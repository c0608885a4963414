import type { PanelWish } from "../splitView/panelCommand";

/** The panel where a client describes a home in full for the House to sell. */
export const SALE_FORM = "disposal_form";

interface SaleDraft {
  /** The home's papers. */
  docs?: readonly unknown[];
  /** The one that is its title deed. */
  deed_node_id?: string | null;
}

/** Asks for the form with what is known of the home. */
export const saleForm = ({ docs = [], deed_node_id, ...prefill }: SaleDraft): PanelWish => ({
  type: "custom",
  key: SALE_FORM,
  title: "Disposal Form",
  prefill,
  docs,
  ...(deed_node_id && { deed_node_id }),
});
