import { RESIDENTIAL_UNIT_PATTERN } from "./propertyWords";
import { wholeWords } from "./wholeWords";

const SOFTWARE_AND_AI = wholeWords`
  software (build|building|development|engineering|project|architecture|platform) |
  (build|building) ((a|an|custom) )?(software|app|application|ai platform|saas|platform|mvp|system) |
  ai (project plan|project blueprint|system build|automation build|platform build) |
  project plan generation | technical blueprint | custom software | system architecture plan
`;

const PROCUREMENT = wholeWords`
  global procurement | strategic sourcing | supply chain (sourcing|procurement|advisory|mandate) |
  vendor (sourcing|qualification|procurement) | trade procurement | equipment sourcing | bulk procurement |
  industrial sourcing | commodity sourcing | procurement mandate | supplier qualification
`;

const CONSULTANCY = wholeWords`
  business (consultancy|consulting) | management (consultancy|consulting) | market entry (strategy|advisory|plan) |
  feasibility study | commercial strategy | corporate strategy | operating model design | corporate advisory |
  business restructuring | go[\s-]+to[\s-]+market strategy
`;

const LEGAL = wholeWords`
  legal (consultancy|consulting) | contract law | commercial contracts? | commercial contract (drafting|review) |
  shareholders? agreement | joint venture agreement | memorandum of association | moa | aoa |
  non[\s-]+disclosure agreement | nda | regulatory opinion | dispute resolution | commercial arbitration |
  legal (opinion|structuring|advisory|counsel) | corporate governance framework | contract drafting | contract review
`;

const COMPANIES_AND_TAX = wholeWords`
  corporate (structuring|services|setup|formation|incorporation|banking|tax|compliance) |
  company (formation|incorporation|setup|registration) |
  (difc|adgm|rak icc|jafza|dmcc|meydan free zone)
    (spv|foundation|holding|entity|company|license|incorporation|setup|structuring|prescribed company|trust) |
  spv( (setup|formation|structure|incorporation|in difc|in adgm))? |
  foundation (setup|structure|charter|in difc|in adgm) | holding company |
  free zone (company|license|setup|incorporation) | mainland (license|company|setup) |
  trade license | commercial license | golden visa | corporate banking | corporate bank account |
  bank account opening | mlro | aml compliance | kyc onboarding | corporate tax (registration|structuring|advisory) |
  vat (registration|compliance|advisory) | tax structuring | tax advisory | escrow (arrangement|structure|trust) |
  trust (deed|structure|setup) | family office (structuring|setup|governance)
`;

export const CORPORATE_SERVICE_PATTERNS = [SOFTWARE_AND_AI, PROCUREMENT, CONSULTANCY, LEGAL, COMPANIES_AND_TAX];

const PROPERTY_DEAL_PATTERN = wholeWords`
  buy | purchase | rent | lease | viewing | apartment | villa | penthouse | townhouse
`;

/** Words that keep a request corporate although it speaks of a home. The phrases may go on: "business consulting". */
const CORPORATE_KEYWORD_PATTERN = wholeWords`
  software | procurement | sourcing | spv | foundation | mlro | business consult\w* | legal consult\w* |
  contract law\w* | trade license\w* | company formation\w* | corporate bank\w* | corporate tax\w* | project plan\w*
`;

/** Whether the member asks for corporate services and not for a property. */
export function isCorporateServicesPrompt(text?: string | null): boolean {
  const message = text ?? "";
  if (!CORPORATE_SERVICE_PATTERNS.some((pattern) => pattern.test(message))) return false;
  const isAboutHome = RESIDENTIAL_UNIT_PATTERN.test(message) && PROPERTY_DEAL_PATTERN.test(message);
  return !isAboutHome || CORPORATE_KEYWORD_PATTERN.test(message);
}
