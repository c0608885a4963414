import type { Routes } from "../requests";

const digest = [
  "The Private Office builds software and platforms for members, forms and structures their companies, sources and procures for them, and advises on contracts and market entry.",
  "Every engagement begins with a brief that the member confirms; an officer then answers with a proposal and a quotation.",
  "Prices are quoted in AED. Nothing is promised before the quotation is accepted.",
].join(" ");

/** What the Private Office has approved for its replies. */
export const corporateRoutes: Routes = ({ members }) => {
  members.get("/corporate/catalog", () => ({ prompt_digest: digest }));
};
