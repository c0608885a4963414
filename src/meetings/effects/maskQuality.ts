const BAD_RESULTS = 12;

/** Both pictures as red, green, blue and opacity of each pixel, in one size. */
type Pixels = Uint8ClampedArray;

/**
 * Watches how well the person is told from the room. `judge` says why the edge no longer looks natural, once that has
 * lasted for a while.
 */
export function watchMaskQuality() {
  let uncertainEma = 0.12;
  let flickerEma = 0;
  let badResults = 0;
  let before: { mask: Pixels; camera: Pixels } | undefined;

  return {
    get uncertainEma() {
      return uncertainEma;
    },
    get flickerEma() {
      return flickerEma;
    },

    /** Looks at a mask, whose opacity is the person's share of each pixel, and at the picture that it was made from. */
    judge(mask: Pixels, camera: Pixels): string | undefined {
      const pixels = mask.length / 4;
      let covered = 0;
      let uncertain = 0;
      let flips = 0;
      let moved = 0;
      for (let at = 0; at < mask.length; at += 4) {
        const share = (mask[at + 3] ?? 0) / 255;
        if (share > 0.18) covered += 1;
        if (share > 0.18 && share < 0.82) uncertain += 1;
        if (!before) continue;
        if (share > 0.5 !== (before.mask[at + 3] ?? 0) / 255 > 0.5) flips += 1;
        moved += Math.abs((camera[at] ?? 0) - (before.camera[at] ?? 0)) / 255;
      }
      before = { mask, camera };
      const coverage = covered / pixels;
      // An edge that moves with the person doesn't flicker.
      const flicker = (flips / Math.max(covered, 64)) * Math.max(0, 1 - (10 * moved) / pixels);
      uncertainEma = 0.8 * uncertainEma + 0.2 * (uncertain / Math.max(covered, 64));
      flickerEma = 0.8 * flickerEma + 0.2 * flicker;
      badResults = coverage < 0.02 || uncertainEma > 0.45 || flickerEma > 0.14 ? badResults + 1 : 0;
      if (badResults < BAD_RESULTS) return undefined;
      return coverage < 0.02 ? "low-light subject visibility" : "unstable background lighting";
    },

    forgetBadResults() {
      badResults = 0;
    },
  };
}
