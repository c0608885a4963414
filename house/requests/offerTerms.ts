import { asNumber, asText, isGiven, type ReplyRecord } from "../../src/session/requests/replyFields";
import { askedDay } from "../askedDay";
import { Refusal } from "../refusal";
import type { Offer } from "./offers";

const financing = ["cash", "mortgage_preapproved", "mortgage_required", "installment_plan", "corporate_facility"];

/** A figure that was given has to be one: "4.5m" is refused, not taken for none, and so is what no computer counts exactly. */
export function givenFigure(value: unknown, what: string): number | null {
  const figure = asNumber(value);
  const isRead = figure === undefined ? !isGiven(value) : Math.abs(figure) <= Number.MAX_SAFE_INTEGER;
  if (!isRead) {
    throw new Refusal(400, `The House can’t read ${what} as a number.`);
  }
  return figure ?? null;
}

/** What a member offers for a home, wherever they do. */
export function readOfferTerms(
  given: ReplyRecord,
): Pick<Offer, "price_aed" | "financing_type" | "deposit_pct" | "target_closing_date" | "conditions"> {
  const price_aed =
    givenFigure(given.price_aed, "the price") ?? (givenFigure(given.price_minor, "the price") ?? 0) / 100;
  const deposit_pct = givenFigure(given.deposit_pct, "the deposit");
  const financing_type = asText(given.financing_type);
  const target_closing_date = askedDay(given.target_closing_date);
  // The other side would read less as nothing.
  if (price_aed < 1) throw new Refusal(400, "Enter a price of at least AED 1.");
  if (!financing.includes(financing_type)) throw new Refusal(400, "Say how the purchase is paid for.");
  if (deposit_pct !== null && (deposit_pct < 0 || deposit_pct > 100)) {
    throw new Refusal(400, "A deposit lies between 0 and 100%.");
  }
  if (target_closing_date && target_closing_date < new Date().toISOString().slice(0, 10)) {
    throw new Refusal(400, "The closing date lies behind us: choose a later one.");
  }
  return {
    price_aed,
    financing_type,
    deposit_pct,
    target_closing_date,
    conditions: asText(given.conditions).trim() || null,
  };
}
