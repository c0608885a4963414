import { Refusal } from "../refusal";
import type { Routes } from "../requests";
import type { Store } from "../store";

const digest = [
  "The Private Office builds software and platforms for members, forms and structures their companies, sources and procures for them, and advises on contracts and market entry.",
  "Every engagement begins with a brief that the member confirms; an officer then answers with a proposal and a quotation.",
  "Prices are quoted in AED. Nothing is promised before the quotation is accepted.",
].join(" ");

const CURRENCIES = ["AED", "USD", "EUR", "GBP", "CHF"];
const REAL_ESTATE = { id: "real_estate", title: "Real Estate" };
const PRIVATE_OFFICE = { id: "corporate", title: "Private Office" };

/** Members are offered the Private Office only once its own screens are there, or when the Desk says so. */
export const isPrivateOfficeOpen = (store: Store) => store.readSetting("private office") === "open";

/** What the Private Office has approved for its replies, and whether members may choose it. */
export const corporateRoutes: Routes = ({ members }, { store }) => {
  members.get("/corporate/catalog", () => ({ prompt_digest: digest }));

  members.get("/corporate/config", () => ({
    supported_currencies: CURRENCIES,
    desks: isPrivateOfficeOpen(store) ? [REAL_ESTATE, PRIVATE_OFFICE] : [REAL_ESTATE],
  }));

  members.post("/corporate/desk-preference", ({ given: { desk } }) => {
    if (desk !== REAL_ESTATE.id && desk !== PRIVATE_OFFICE.id) throw new Refusal(400, "The House has no such desk.");
    return {};
  });
};

export const corporateDeskRoutes: Routes = ({ anyone }, { store }) => {
  anyone.post("/private-office", ({ given: { on } }) => {
    if (typeof on !== "boolean") throw new Refusal(400, 'Say whether the Private Office is "on": true or false.');
    store.writeSetting("private office", on ? "open" : "");
    return { on };
  });
};
