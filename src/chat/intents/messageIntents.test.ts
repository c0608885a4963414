import { describe, expect, it } from "vitest";
import { isCorporateServicesPrompt } from "./corporateServicesPrompt";
import { extractListingDetailCommand } from "./dossierCommands";
import { isInventoryAvailabilityQuestion } from "./inventoryQuestions";
import { isListingImportRequest } from "./listingImportRequest";
import { isMarketEvidenceOnlyPrompt } from "./marketEvidencePrompt";
import { isResetOrBrowseAllPrompt, isSellerIntentPrompt } from "./propertyWords";

const LINK = "https://homes.example/for-sale/list/12";

describe.each([
  {
    kind: "an inventory question",
    matches: isInventoryAvailabilityQuestion,
    yes: [
      "Do you have 3 bedroom villas in Dubai Hills?",
      "  do   you have\nany off plan options",
      "What apartments are available?",
      "I’m looking for something by the sea",
      "im looking for a 2br",
      "Any penthouses?",
      "Is there an apartment available in Downtown?",
      "I need a villa overlooking the sea",
      "My wife asked: is there a townhouse near Emirates Hills",
    ],
    no: [
      "What is the average price of villas in Dubai Hills?",
      "Do you have a video of the villa?",
      "Do you have the documents for the villa?",
      "Do you have villas vs. townhouses figures?",
      "Do you have time in March?",
      "I need a residence visa",
      "I need home insurance",
      "My villa is lovely",
      "There is a company with homes",
      "",
      null,
    ],
  },
  {
    kind: "a link import",
    matches: isListingImportRequest,
    yes: [
      LINK,
      `What do you think of ${LINK}`,
      `We visited this one yesterday with the whole family and would like you to upload it for us please ${LINK}`,
      `This is the flat that my brother told you about on Monday when he called from London: put it ${LINK} into my stock`,
      "Add it to my inventory",
    ],
    no: [
      `We visited this one yesterday with the whole family and wondered whether you know the people who own it ${LINK}`,
      "Add a villa",
      "Import duties on cars",
      "www.homes.example",
      "",
      null,
    ],
  },
  {
    kind: "a corporate-services request",
    matches: isCorporateServicesPrompt,
    yes: [
      "Set up a DIFC SPV for my villa purchase",
      "We need custom software",
      "Build an app for our drivers",
      "A go-to-market strategy, please",
      "Can you draft a non disclosure agreement?",
      "Golden visa for my wife",
      "Business consulting before we buy a villa",
    ],
    no: [
      "Buy a villa through a holding company",
      "A trust deed for the apartment I rent",
      "Build a villa",
      "Show me villas in DIFC",
      "",
      null,
    ],
  },
  {
    kind: "a request for market evidence only",
    matches: isMarketEvidenceOnlyPrompt,
    yes: [
      "Show me DLD registered sales in JVC",
      "What did the 2.5m villa next door sell for?",
      "AED / sq ft in Marina",
      "median sale prices this year",
    ],
    no: [
      "Show me available listings with DLD data",
      "Find me all the Zorv Qent units with Ejari contracts",
      "List properties for sale and their transaction volume",
      "What do you sell?",
      "Show me villas in JVC",
      "",
      null,
    ],
  },
  {
    kind: "a wish to sell",
    matches: isSellerIntentPrompt,
    yes: [
      "I want the house to sell my villa",
      "I would like ZorvQent to sell",
      "Put my flat in the Marina up for sale",
      "Put my flat away. Put our villa on the market!",
      "list our villa in JVC for sale",
    ],
    no: ["Put my flat. On the market", "Which villas do you sell", "List the villas for sale", "", null],
  },
  {
    kind: "a fresh start",
    matches: isResetOrBrowseAllPrompt,
    yes: [
      "never mind",
      "Nevermind that",
      "Show me all available listings",
      "clear all filters",
      "what else do you have",
      "forget about that",
    ],
    no: ["forget about it", "Show me the villas", "I forgot", "remind me to browse", "", null],
  },
])("$kind", ({ matches, yes, no }) => {
  it.each(yes)("is %j", (text) => expect(matches(text)).toBe(true));
  it.each(no)("is not %j", (text) => expect(matches(text)).toBe(false));
});

it.each([
  ["Download the floor plans", "floor_plans"],
  ["Analyse this villa", "intel"],
  ["Please analyse the property market in JVC", null],
  ["Compare this property, please", "compare"],
  ["Compare this property with my flat", null],
  ["show all the photos", "gallery"],
  ["show the photos", "gallery"],
  ["save this villa", "save_property"],
  ["Back to the listings", "back"],
  ["Book a private viewing on Monday", "book_viewing"],
  ["I'd like to make an offer", "make_offer"],
  ["Ask about this property", "enquire"],
  ["Message the Qent", "message_qent"],
  ["add to my shortlist", "save_property"],
  ["I love it! Can you add this to my shortlist, please?", "save_property"],
  ["shortlist this one", "save_property"],
  ["put this home on my shortlist now", "save_property"],
  ["shortlist villas in Meydan", null],
  ["I want to save the unit from damp", null],
  ["I want a home where I can save the property tax", null],
  ["my wife wants me to save this villa", null],
  ["Compare these properties", "compare"],
  ["Add a personal note to this listing", "add_notes"],
  ["Request the brochure", "request_documents"],
  ["Compare it with all listings", "back"],
  ["don't book a viewing", null],
  ["Please don’t make an offer", null],
  ["Is there a video tour with the floor plan?", null],
  ["Make a video call about an offer", null],
  ["Book a table", null],
  ["", null],
  [undefined, null],
])("%j asks an open dossier for %j", (text, command) => {
  expect(extractListingDetailCommand(text)).toBe(command);
});
