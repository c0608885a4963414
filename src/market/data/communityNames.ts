/** Communities by the names that members, agents and the registers give them. */
const NAMES: Readonly<Record<string, readonly string[]>> = {
  "dubai marina": ["marina", "marsa dubai"],
  "jumeirah beach residence": ["jbr"],
  "downtown dubai": ["downtown", "burj khalifa"],
  "jumeirah village circle": ["jvc", "al barsha south fourth"],
  "jumeirah village triangle": ["jvt", "al barsha south fifth"],
  arjan: ["al barsha south third"],
  "jumeirah lakes towers": ["jlt", "al thanyah fifth"],
  "dubai harbour": ["emaar beachfront"],
  "bluewaters island": ["bluewaters"],
  "dubai creek harbour": ["creek harbour", "al khairan first"],
  "sobha hartland": ["sobha heartland"],
  "tilal al ghaf": [],
  "dubai hills estate": ["dubai hills", "hadaeq sheikh mohammed bin rashid"],
  difc: ["trade center first", "trade center second", "trade centre first", "trade centre second"],
  "city walk": [],
  "al wasl": [],
  "business bay": [],
  "palm jumeirah": ["palm"],
  "mbr city": ["mohammed bin rashid city", "mohammed bin rashid", "al merkadh", "meydan"],
  "al furjan": ["furjan", "jabal ali first"],
  "arabian ranches": ["wadi al safa 6"],
  "damac hills": ["al hebiah third", "al hebiah fourth"],
  "emirates hills": ["al thanyah third"],
  "jumeirah bay island": ["jumeirah bay", "island 2"],
  "jumeirah first": [],
  "al barari": [],
  "wadi al safa 3": [],
  "dubai land residence complex": ["dlrc"],
  dubailand: ["dubai land"],
};

/** A text as names are compared: one blank between words, whatever the letters' case. */
export const comparedText = (value: unknown): string =>
  String(value ?? "")
    .trim()
    .toLowerCase()
    .replace(/\s+/g, " ");

/** The community that a name stands for; an unknown name stands for itself. */
export function communityName(value: unknown): string {
  const name = comparedText(value);
  return Object.keys(NAMES).find((community) => NAMES[community]?.includes(name)) ?? name;
}

/** All names of the community that a name stands for, as far as they are known. */
export const namesOfCommunity = (value: unknown): string[] =>
  Object.entries(NAMES)
    .flat(2)
    .filter((name) => communityName(name) === communityName(value));
