/** The parts of a listing's dossier. */
export const DOSSIER_SECTIONS = [
  { id: "all", label: "Full Listing Dossier" },
  { id: "specs", label: "Specifications & Details" },
  { id: "gallery", label: "Property Gallery" },
  { id: "floor_plans", label: "Floor Plans" },
  { id: "intel", label: "Qent Intelligence" },
] as const;
/**
 * Follows from DOSSIER_SECTIONS through its "as const", so a section added there widens this type
 * too.
 */
export type ListingDossierSection = (typeof DOSSIER_SECTIONS)[number]["id"];

const ACTIONS = [
  "book_viewing",
  "buy_property",
  "make_offer",
  "enquire",
  "message_qent",
  "add_notes",
  "request_documents",
] as const;
/** What a member can begin there; "" while nothing is begun. */
export type ListingActionKey = (typeof ACTIONS)[number] | "";

/**
 * Narrows any text to a known section id; the match is exact, case included.
 */
export const isDossierSection = (name: string): name is ListingDossierSection =>
  DOSSIER_SECTIONS.some(({ id }) => id === name);
/**
 * "" belongs to the type but not to ACTIONS, so this answers false for it.
 */
export const isListingAction = (name: string): name is ListingActionKey =>
  (ACTIONS as readonly string[]).includes(name);
