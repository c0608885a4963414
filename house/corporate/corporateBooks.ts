import { jsonRecords } from "../jsonRecords";
import type { Store } from "../store";

/** Money is in hundredths of the currency. */
interface Quote {
  title: string;
  status: "draft" | "sent" | "accepted" | "declined";
  currency: string;
  line_items: { description: string; amount_minor: number }[];
  subtotal_minor: number;
  tax_label: string;
  tax_minor: number;
  total_minor: number;
  terms: "full_advance" | "milestone";
  schedule: { label: string; amount_minor: number }[];
}

interface Proposal {
  title: string;
  body: string;
  status: "draft" | "sent" | "accepted" | "declined";
  fields: { fee?: string; timeline?: string; blueprint_amendment?: object };
}

interface Payment {
  quote_id: string;
  sequence: number;
  label: string;
  currency: string;
  amount_minor: number;
  status: "due" | "claimed" | "partially_paid" | "paid";
}

/** What the Private Office has under way for a member, list by list. */
export const corporateBooks = {
  proposals: jsonRecords<Proposal>("proposal"),
  quotes: jsonRecords<Quote>("quotation", "CQ-1001"),
  payments: jsonRecords<Payment>("payment"),
  projects: jsonRecords<{ title: string; status: string }>("engagement"),
};

const SETTING = "private office";

/** Members are offered the Private Office only once its own screens are there, or when the Desk says so. */
export const isPrivateOfficeOpen = (store: Store) => store.readSetting(SETTING) === "open";
export const openPrivateOffice = (store: Store, on: boolean) => store.writeSetting(SETTING, on ? "open" : "");
