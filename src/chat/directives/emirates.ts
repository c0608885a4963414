import { plainText } from "./payloadFields";

const MARKET_EMIRATES: Record<string, string[]> = {
  Dubai: ["dubai", "dxb"],
  "Abu Dhabi": ["abu dhabi", "abudhabi", "auh"],
};

const PUBLIC_EMIRATES: Record<string, string[]> = {
  ...MARKET_EMIRATES,
  Sharjah: ["sharjah", "shj"],
  Ajman: ["ajman", "ajm"],
  "Ras Al Khaimah": ["ras al khaimah", "ras alkhaimah", "ras-al-khaimah", "rak"],
  "Umm Al Quwain": ["umm al quwain", "umm al-quwain", "umm alquwain", "uaq"],
  Fujairah: ["fujairah", "fuj"],
};

/** As members write them, in small letters. */
export const EMIRATE_NAMES = Object.values(PUBLIC_EMIRATES).flat();

function emirateIn(emirates: Record<string, string[]>, name: unknown): string {
  const wanted = plainText(name).toLowerCase().trim().replace(/\s+/g, " ");
  return Object.keys(emirates).find((emirate) => emirates[emirate]?.includes(wanted)) ?? "";
}

/** The emirate's name where the House holds registered market data, else an empty text. */
export function marketEmirate(name: unknown): string {
  return emirateIn(MARKET_EMIRATES, name);
}

/** The name of any of the seven emirates, else an empty text. */
export function publicEmirate(name: unknown): string {
  return emirateIn(PUBLIC_EMIRATES, name);
}
