/** The desks of the Private Office; a desk's prompt begins its mandate. The first leads. */
export const PRIVATE_OFFICE_DESKS = [
  {
    code: "01",
    label: "MARKET, EVENT & ORDERFLOW DESK",
    sub: "Veyra Flash sub-50ms pre/post-event news, G10 catalysts & orderflow tailored to your holdings",
    prompt:
      "Set up a Private Market, Event & Orderflow Intelligence Desk via Veyra Flash for our portfolio and macro exposures.",
  },
  {
    code: "02",
    label: "LONGEVITY & MEDICAL DOSSIER OFFICE",
    sub: "Veyra MD longitudinal family imaging, biomarkers, genomics & global specialist dossiers",
    prompt:
      "Establish a Private Family Longevity & Medical Dossier Office powered by Veyra MD for longitudinal health stewardship.",
  },
  {
    code: "03",
    label: "SOVEREIGN MEMORY & ZERO-TRAINING VAULT",
    sub: "Tolva live WebSocket & unlimited memory API on Dravelin AG Swiss private infrastructure",
    prompt:
      "Deploy a Sovereign Zero-Training Office Memory Vault via Tolva WebSocket and unlimited memory API on Dravelin private infrastructure.",
  },
  {
    code: "04",
    label: "VENTURE BUILD & PORTFOLIO ENGINEERING",
    sub: "Tolva X turnkey company architecture, software execution & portfolio modernisation",
    prompt:
      "Architect and build a new international venture and proprietary software platform end-to-end with Tolva X.",
  },
  {
    code: "05",
    label: "FAMILY OFFICE & M&A ARCHITECTURE",
    sub: "Swiss, DIFC, ADGM, UK & Delaware holding structures, JVs, diligence & NDA/KYC data rooms",
    prompt:
      "Structure a multi-jurisdiction Family Office holding, SPV architecture, and cross-border M&A data room with chartered counsel.",
  },
  {
    code: "06",
    label: "GLOBAL PROCUREMENT & PRIVATE CREDIT",
    sub: "Verified physical trade, sovereign hardware/FF&E sourcing & first-ranking asset-backed mandates",
    prompt:
      "Scope a Global Institutional Procurement, physical trade, or first-ranking asset-backed Private Credit mandate.",
  },
] as const;

/**
 * Taken from the desks, so a prompt is worded in one place and keeps the desks' order. homePresets
 * spreads these at the head of the corporate presets, which makes the prompt of desk "01" the
 * first one offered; reordering the desks reorders the board's questions too. They are plain
 * strings there, not tied to a panel, so they are offered whatever panels the page has: six of
 * these and two other plain presets make 8, or 10 when both panel presets are available. None
 * equals a command preset's words, so isCommandPreset treats them as questions.
 */
export const DESK_PROMPTS: readonly string[] = PRIVATE_OFFICE_DESKS.map(({ prompt }) => prompt);
