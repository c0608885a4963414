import type { QuestionRequest } from "../../../src/chat/questions/questionRequest";
import { latestMonths } from "../../market/marketFigures";

/** Stands before each mark of the House’s own until the reply leaves; nobody whom it quotes can know it. */
const OWN = crypto.randomUUID();

const json = (payload: object) => JSON.stringify(payload).replaceAll("§", "\\u00a7");

/** A line that the page acts on and the member never sees. */
export const line = (marker: string, payload: object) => `${OWN}§${marker}§${json(payload)}`;

export const nextQuestions = (...questions: string[]) => line("NEXT", { questions });

/** A reply ends with its question card. */
export const card = (request: QuestionRequest) => `${OWN}§ASK§${json(request)}§/ASK§`;

/** Prose first, then the lines for the page. */
export const replyText = (prose: string, ...lines: (string | undefined)[]) =>
  [prose, ...lines.filter((each) => each !== undefined)].join("\n");

const MARKS = new RegExp(String.raw`${OWN}([^\n]*)|[§{](?=\s*["/A-Z])`, "g");

/** A reply as it leaves: marks in what it quotes, such as a letter or a file’s name, look the same and order nothing. */
export const asSent = (text: string) => text.replace(MARKS, (sign, own?: string) => own ?? `${sign}\u2060`);

/** What a reply says where its cards can't stand. "Confirm it" speaks of one, "3% below what you paid" doesn't. */
export function withoutCards(text: string): string {
  const speaksOfCard = /\b(?:draft\w*|confirm|below(?! what))\b/i;
  const sentences = text.split(/(?<=[.!?]\s+)/);
  const said = sentences.filter((sentence) => !speaksOfCard.test(sentence));
  if (said.length === sentences.length) return text;
  const does = /\b(?:mandate|sale)\b/i.test(text) ? "drafts the mandate for it" : "has more on that";
  return `${said.join("").trimEnd()} The concierge ${does}: write the same there.`.trimStart();
}

const lastYear = () => latestMonths(13).slice(0, 12);

/** One of each kind of mark-up that replies can end with, by its marker. */
export const samples: Record<string, () => string> = {
  ASK: () =>
    card({
      introduction: "Two things would help me choose.",
      questions: [
        {
          id: "purpose",
          prompt: "Is the home for you or an investment?",
          options: ["A home for us", "An investment"],
          mode: "single",
          free_text_placeholder: "Something else, such as a home for a parent",
        },
        {
          id: "near",
          prompt: "What should be close by?",
          options: ["The sea", "A good school", "The metro", "A golf course"],
          mode: "multiple",
          free_text_placeholder: "Any other place that matters",
        },
      ],
    }),
  PLACES: () => line("PLACES", { query: "restaurants in Dubai Marina" }),
  OPEN: () => line("OPEN", { query: "title deed" }),
  NAV: () => line("NAV", { route: "vault" }),
  WEB: () => line("WEB", { url: "https://gulf-property-review.example/monthly" }),
  MAIL: () => line("MAIL", { query: "viewing on Thursday" }),
  VIEW: () => line("VIEW", { dataset: "mandates", filter: { state: "active" } }),
  MARKET: () => line("MARKET", { kind: "comps_and_rents", emirate: "Dubai", area: "Dubai Marina", rooms: "2" }),
  MARKET_PUBLIC: () =>
    line("MARKET_PUBLIC", { emirate: "Sharjah", months: lastYear().slice(-3), area: "", rooms: "", focus: "monthly" }),
  NEXT: () =>
    nextQuestions("What do two-bedroom homes in Dubai Marina cost?", "Which schools are close to Dubai Marina?"),
  BRIEF: () =>
    line("BRIEF", {
      title: "A member’s booking platform",
      workflow_stage: "requirements",
      objective: "Let guests book the family’s boats without a call",
      scope: "Calendar, payments and a crew rota",
      timeline: "Five months",
      budget: "AED 600,000",
      services: ["Software engineering"],
      platforms: ["Web"],
      deliverables: ["Booking site", "Crew app"],
      unanswered_questions: ["Which payment provider is in use?"],
      milestones: [
        {
          phase: "Discovery",
          title: "Agree the journeys",
          timeline: "3 weeks",
          deliverable: "A plan",
          status: "pending",
        },
      ],
      completeness: 55,
    }),
  IMPORT: () => line("IMPORT", { url: "https://harbour-homes.example/dubai-marina/heron-tower-2-bed" }),
  CHART: () =>
    line("CHART", {
      dataset: "market_trend",
      emirate: "Dubai",
      metric: "avg_price_per_sqft",
      from: lastYear()[0],
      to: lastYear().at(-1),
      area: "Dubai Marina",
      rooms: "",
      usage: "Residential",
      title: "Dubai Marina: price of a square foot",
    }),
  OFFPLAN_VALUATION: () =>
    line("OFFPLAN_VALUATION", {
      project: "Creek Lanterns",
      unit: "3-bedroom 1804",
      purchase_price: 3_850_000,
      current_valuation: 4_180_000,
      appreciation_pct: 8.6,
      trajectory: [
        { stage: "Launch (Q1 2025)", value: 3_850_000 },
        { stage: "Current (Q4 2026)", value: 4_180_000 },
        { stage: "Handover Exit (Q2 2028 Est.)", value: 4_600_000 },
      ],
      next_milestone: {
        name: "Structure complete",
        due_date: "2027-04-30",
        amount_aed: 385_000,
        escrow: "First Dune Bank 204-88",
      },
    }),
  PROPERTY_DOSSIER: () =>
    line("PROPERTY_DOSSIER", {
      areas: ["Dubai Marina"],
      budget_max: 3_000_000,
      beds_min: 2,
      property_type: "apartment",
      tenure: "either",
      query: "Dubai Marina",
      auto_submit: false,
    }),
};
