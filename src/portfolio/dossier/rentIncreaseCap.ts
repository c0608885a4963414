/** How far a rent lies below the market, in per cent of it, and by how much it may then rise. */
const RENT_INCREASE_TIERS = [
  { above: 40, allowed: 20, decreeTier: "Tier 4: Rent is >40% below market average (Max +20% allowable)" },
  { above: 30, allowed: 15, decreeTier: "Tier 3: Rent is 31–40% below market average (Max +15% allowable)" },
  { above: 20, allowed: 10, decreeTier: "Tier 2: Rent is 21–30% below market average (Max +10% allowable)" },
  { above: 10, allowed: 5, decreeTier: "Tier 1: Rent is 11–20% below market average (Max +5% allowable)" },
];
const NONE = { allowed: 0, decreeTier: "No increase permitted (Within 10% of market average)" };

export interface RentIncreaseCap {
  allowableIncreasePct: number;
  decreeTier: string;
  maxNewRent: number;
  rentDelta: number;
}

/** By how much a rent may rise at renewal; undefined without both figures. */
export function computeRentIncreaseCap(current: number, benchmark: number): RentIncreaseCap | undefined {
  if (!current || !benchmark) return undefined;
  // In this order: another one puts a gap of exactly thirty per cent into the next tier.
  const gap = ((benchmark - current) / benchmark) * 100;
  const { allowed, decreeTier } = RENT_INCREASE_TIERS.find(({ above }) => gap > above) ?? NONE;
  const maxNewRent = current * (1 + allowed / 100);
  return { allowableIncreasePct: allowed, decreeTier, maxNewRent, rentDelta: maxNewRent - current };
}
