import { formatAedAmount } from "../../src/listings/listingFormats";
import type { Kept } from "../jsonRecords";
import { numbered } from "../membership/agreements/agreementPdf";
import type { SignedMatter } from "../signatures/signatureRequests";
import type { Disposal } from "./disposals";

/** Of a home, or of a plot. */
export const numberOf = ({ unit_no, plot_no }: Pick<Disposal, "unit_no" | "plot_no">) => unit_no || plot_no;

/** "Ironwood Court 1108, Business Bay" */
export const propertyName = ({ building, community, ...sale }: Disposal) =>
  [[building, numberOf(sale)].filter(Boolean).join(" "), community].filter(Boolean).join(", ");

/** What the mandate states and the market shows; null where the price is agreed with each offer. */
export const askingPriceOf = ({ asking_price_aed, house_figure_aed }: Disposal): number | null =>
  asking_price_aed ?? house_figure_aed ?? null;

/** The mandate that a client signs before the House puts their property on the market. */
export function mandatePaper(disposal: Kept<Disposal>, version = 1) {
  const { id, title_deed_ref, marketing_preferences, disposal_timeline } = disposal;
  const title = `Disposal mandate, ${propertyName(disposal)}`;
  const price = askingPriceOf(disposal);
  const matter: SignedMatter = { kind: "disposal", disposal_id: id };
  return {
    title,
    doc_name: `disposal-mandate-${id}-v${version}.pdf`,
    matter,
    paper: {
      title,
      reference: id,
      version: String(version),
      signatures: [],
      body: {
        preamble: "The client owns the property below and gives the House alone the mandate to sell it.",
        parties_note: "This mandate is given by the client named in the appendix to Zorv Qent (the House).",
        clauses: numbered([
          ["The property", `${propertyName(disposal)}, title deed ${title_deed_ref || "in the client’s Vault"}.`],
          ["Price", price ? `The asking price is ${formatAedAmount(price)}.` : "The price is agreed with each offer."],
          ["Marketing", marketing_preferences || "The House offers it to its members first."],
          ["Time", disposal_timeline || "The mandate lasts for six months."],
          ["Commission", "Two per cent of the price, plus value added tax, when the transfer is registered."],
        ]),
      },
    },
  };
}
