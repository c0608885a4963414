import { asRecord, asText, firstGiven, type ReplyRecord } from "../../session/requests/replyFields";
import { SQFT_PER_SQM } from "../../ui/formats/areaUnits";
import { groupedFigure } from "../../ui/formats/moneyText";
import { detectPriceCurrency, parsePriceAmount, rentalSuffix } from "./priceText";
import { currencyCode, positiveField, readWebField, strictPositiveNumber } from "./webFields";

/** A listing's price, area and price per area, as figures and as they are shown; null where unknown. */
export interface PropertyMetrics {
  currency: string;
  priceAmount: number | null;
  priceDisplay: string | null;
  sqft: number | null;
  sqm: number | null;
  sqftDisplay: string | null;
  sqmDisplay: string | null;
  areaDisplay: string | null;
  pricePerSqft: number | null;
  pricePerSqm: number | null;
  pricePerSqftDisplay: string | null;
  pricePerSqmDisplay: string | null;
  isRental: boolean;
  /** " / mo", " / wk", " / night", " / yr" or empty. */
  rentalSuffix: string;
}

interface Price {
  currency: string;
  amount: number | null;
}

interface Area {
  sqft: number | null;
  sqm: number | null;
}

const AREA_UNIT = /sq(?:uare|\.)?\s*(m|f)|(m|ft)[²2]/i;

function readPrice(card: ReplyRecord): Price {
  const currency = currencyCode(card.currency) ?? "AED";
  const fieldAmount = positiveField(card.fields, "price");
  if (fieldAmount !== null) {
    return { amount: fieldAmount, currency: currencyCode(readWebField(card.fields, "price")?.currency) ?? currency };
  }
  const given = ["price_amount", "price_aed", "price"].find((member) => typeof card[member] === "number");
  const amount = given ? strictPositiveNumber(card[given]) : null;
  if (amount !== null) return { amount, currency: given === "price_aed" ? "AED" : currency };
  if (typeof card.price !== "string") return { amount: null, currency };
  return { amount: parsePriceAmount(card.price), currency: detectPriceCurrency(card.price, currency) };
}

/** A size as a number; the "m" of its unit is no million. */
function areaAmount(value: unknown): number | null {
  return parsePriceAmount(typeof value === "string" ? value.replace(/m²/gi, "sqm") : value);
}

/** Whether a size is in square metres. A text with both units has its first number in the first of them. */
function isInSquareMetres(value: unknown): boolean {
  const [, spelledOut, short] = AREA_UNIT.exec(asText(value)) ?? [];
  return (spelledOut ?? short)?.toLowerCase() === "m";
}

function readArea(card: ReplyRecord): Area {
  let sqft = positiveField(card.fields, "size_sqft");
  let sqm = positiveField(card.fields, "size_sqm");
  if (sqft === null) {
    const size = firstGiven(card, "size_sqft_value", "sqft", "bua_sqft", "size_sqft", "area");
    if (isInSquareMetres(size)) sqm = areaAmount(size) ?? sqm;
    else sqft = areaAmount(size);
  }
  sqm ??= areaAmount(firstGiven(card, "size_sqm_value", "sqm", "area_sqm", "size_sqm"));
  return { sqft, sqm };
}

function roundedTo2(value: number): number {
  return Math.round(value * 100) / 100;
}

/** The area in both units; the one that is given stays as exact as it came. */
function shownArea({ sqft, sqm }: Area): Area {
  if (sqft !== null) return { sqft: roundedTo2(sqft), sqm: roundedTo2(sqm ?? sqft / SQFT_PER_SQM) };
  return sqm === null ? { sqft, sqm } : { sqft: Math.round(sqm * SQFT_PER_SQM), sqm: roundedTo2(sqm) };
}

/** The price of a square foot and of a square metre, unrounded. */
function pricePerArea(card: ReplyRecord, amount: number | null, { sqft, sqm }: Area): Area {
  const exactSqft = sqft ?? (sqm === null ? null : sqm * SQFT_PER_SQM);
  if (amount !== null && exactSqft !== null) {
    return { sqft: amount / exactSqft, sqm: (amount * SQFT_PER_SQM) / exactSqft };
  }
  const given = (name: string) => positiveField(card.fields, name) ?? strictPositiveNumber(card[name]);
  const perSqft = given("price_per_sqft");
  const perSqm = given("price_per_sqm");
  return {
    sqft: perSqft ?? (perSqm === null ? null : perSqm / SQFT_PER_SQM),
    sqm: perSqm ?? (perSqft === null ? null : perSqft * SQFT_PER_SQM),
  };
}

/** What a listing card costs and measures, from its extracted fields or else from its loose members. */
export function computePropertyMetrics(property: unknown): PropertyMetrics {
  const card = asRecord(property);
  const { currency, amount } = readPrice(card);
  const area = readArea(card);
  const { sqft, sqm } = shownArea(area);
  const perArea = pricePerArea(card, amount, area);
  const suffix = rentalSuffix(card, card.fields);
  const priced = (figure: number | null, unit = "") =>
    figure === null ? null : `${currency} ${groupedFigure(figure)}${unit}${suffix}`;
  const sqftDisplay = sqft === null ? null : `${groupedFigure(sqft)} sq ft`;
  const sqmDisplay = sqm === null ? null : `${groupedFigure(sqm, 2)} m²`;
  return {
    currency,
    priceAmount: amount,
    priceDisplay: priced(amount),
    sqft,
    sqm,
    sqftDisplay,
    sqmDisplay,
    areaDisplay: sqftDisplay && sqmDisplay ? `${sqftDisplay} (${sqmDisplay})` : null,
    pricePerSqft: perArea.sqft && Math.round(perArea.sqft),
    pricePerSqm: perArea.sqm && Math.round(perArea.sqm),
    pricePerSqftDisplay: priced(perArea.sqft, " / sq ft"),
    pricePerSqmDisplay: priced(perArea.sqm, " / m²"),
    isRental: suffix !== "",
    rentalSuffix: suffix,
  };
}
