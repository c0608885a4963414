import type { HouseMode } from "../../session/houseMode";
import { raise } from "../../shell/houseEvents";
import type { SignName } from "../../ui/primitives/SignGlyph";
import { pageHasPanel, terminalHasView } from "../../workspace/panels/pageViews";
import { DESK_PROMPTS } from "./privateOfficeDesks";

const MANDATES_TABLE = "Show my mandates as a table";
const LATEST_DOCUMENT = "Open my latest document";

/** These have the terminal show something, as if the member had typed them; the other presets are questions. */
export const isCommandPreset = (words: string): boolean => [MANDATES_TABLE, LATEST_DOCUMENT].includes(words);

/** A question that the home board offers; one that leads to a panel is offered when that is there. */
type Preset = string | { ask: string; panel: string };

const PRESETS: Readonly<Record<HouseMode, readonly Preset[]>> = {
  real_estate: [
    {
      ask: "Summarize my Real Estate Intelligence portfolio, live DLD valuations, and net yield",
      panel: "re_intelligence",
    },
    "Show my off-plan portfolio, verified construction progress, and stage-adjusted valuation",
    "Compare my properties against live DLD sales comps and Ejari rental yields",
    "When is my next construction-linked off-plan milestone due?",
    MANDATES_TABLE,
    "What does my acquisition contract say about obligations and dates?",
    "Has anything I hold appreciated or depreciated?",
    "A quiet restaurant for a private dinner this week",
    "Acquire a build-ready Palm Jumeirah frond plot under AED 22M",
    LATEST_DOCUMENT,
  ],
  corporate: [
    ...DESK_PROMPTS,
    {
      ask: "Show my formal House quotations (CQ-*), fee schedules, and bank settlement status",
      panel: "corporate_quotes",
    },
    "Where do my active Private Office mandates, projects, and milestones stand?",
    { ask: "Review curated Zorv Qent asset-backed opportunities", panel: "corporate_investments" },
    LATEST_DOCUMENT,
  ],
};

/** What a member may ask the House from the home board of a mode. */
export const homePresets = (mode: HouseMode): string[] =>
  PRESETS[mode].flatMap((preset) => {
    if (typeof preset === "string") return preset;
    return pageHasPanel(preset.panel) ? preset.ask : [];
  });

export interface HomeFact {
  label: string;
  value: string;
  /** The value's colour. */
  accent?: string;
  /** What pressing it asks the House. */
  ask?: string;
}

const MOST_FACTS = 3;

/** Where the client's first mandates stand. */
export const homeFacts = (mandates: readonly { id: string; state: string }[]): HomeFact[] =>
  mandates.slice(0, MOST_FACTS).map(({ id, state }) => ({
    label: id,
    value: state.replaceAll("_", " ").toUpperCase(),
    ask: `Where does mandate ${id} stand and what happens next?`,
  }));

export interface HomeFeature {
  icon: SignName;
  label: string;
  onClick: () => void;
}

/** Where the tiles lead. A way that isn't given has no tile. */
interface HomeWays {
  ask: (words: string) => void;
  openPanel: (key: string, title: string) => void;
  goto: (view: string) => void;
  openVault?: () => void;
  openMap?: () => void;
  /** The conversation has a blueprint at work. */
  hasBlueprint?: boolean;
}

type Tile = HomeFeature | undefined;

/** The tiles of a mode's home board: those whose panel or view is there. */
export function homeFeatures(mode: HouseMode, ways: HomeWays): HomeFeature[] {
  const { ask, openPanel, goto, openVault, openMap, hasBlueprint = false } = ways;
  const way = (icon: SignName, label: string, onClick?: () => void): Tile => onClick && { icon, label, onClick };
  const panel = (icon: SignName, label: string, key: string, title: string): Tile =>
    pageHasPanel(key) ? way(icon, label, () => openPanel(key, title)) : undefined;
  const view = (icon: SignName, label: string, key: string): Tile =>
    terminalHasView(key) ? way(icon, label, () => goto(key)) : undefined;
  /** The conversation decides what it shows: a mandate has a card there, and needs no panel. */
  const request = (icon: SignName, label: string, id: string, title: string): Tile =>
    way(icon, label, () => raise("zq:open-panel", { id, title }));

  const tiles: Record<HouseMode, () => Tile[]> = {
    real_estate: () => [
      pageHasPanel("re_intelligence")
        ? request("spark", "REAL ESTATE INTELLIGENCE", "re_intelligence", "Real Estate Intelligence & Management")
        : undefined,
      panel("chat", "MESSAGES", "messages", "Messages"),
      request("buy", "PURCHASE ASSET", "purchase_mandate", "Purchase an Asset"),
      request("sell", "SELL / DISPOSE", "disposal_mandate", "Sell / Dispose of an Asset"),
      panel("menu", "MY REQUIREMENTS", "requirements", "My Requirements"),
      way("folder", "VAULT", openVault),
      way("pin", "MAP", openMap),
      panel("pen", "NOTES", "notes", "Notes"),
      panel("scales", "LEGAL", "legal", "Legal"),
      view("home", "DEAL ROOMS", "deals"),
      view("pen", "SIGNATURES", "signatures"),
    ],
    corporate: () => [
      way("spark", "AI ENGINEERING", () =>
        ask(
          "I want to build an AI-powered business platform for my company. Interview me on architecture, integrations, security, and delivery.",
        ),
      ),
      panel("house", "SERVICES", "corporate_services", "Corporate Services"),
      way("menu", "BLUEPRINT", () => {
        if (hasBlueprint && pageHasPanel("project")) openPanel("project", "Project Blueprint");
        else {
          ask(
            "I want to build a new project. Interview me and build the technical and commercial blueprint step by step.",
          );
        }
      }),
      panel("star", "OPPORTUNITIES", "corporate_investments", "Zorv Qent Opportunities"),
      panel("paper", "QUOTATIONS", "corporate_quotes", "Corporate Projects & Quotations"),
      panel("chat", "MESSAGES", "messages", "Messages"),
    ],
  };
  return tiles[mode]().filter((tile) => tile !== undefined);
}
