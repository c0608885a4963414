import type { ChatRequirement } from "./chatRequirement";

type Requirement = Partial<ChatRequirement> & { beds_max?: number | null };

type Settled =
  | "areas"
  | "budget_max"
  | "budget_min"
  | "beds_min"
  | "beds_max"
  | "property_type"
  | "tenure"
  | "query"
  | "draft_source";

export type MergedRequirement = Requirement & Required<Pick<Requirement, Settled>>;

/** A newer requirement laid over an earlier one; what it leaves open stays. */
export function mergePropertyDossiers(earlier?: Requirement | null, newer?: Requirement | null): MergedRequirement {
  const before = earlier ?? {};
  const now = newer ?? {};
  const areas = now.areas?.length ? now.areas : (before.areas ?? []);
  const property_type = now.property_type || before.property_type || null;
  const query = now.query || before.query || areas[0] || property_type || "";
  return {
    ...before,
    // The listings look for the place first: an earlier one must not outlive its areas.
    ...(now.areas?.length && { location: areas[0], community: areas[0] }),
    ...now,
    areas,
    budget_max: now.budget_max ?? before.budget_max ?? null,
    budget_min: now.budget_min ?? before.budget_min ?? null,
    beds_min: now.beds_min ?? before.beds_min ?? null,
    beds_max: now.beds_max ?? before.beds_max ?? null,
    property_type,
    tenure: now.tenure && now.tenure !== "either" ? now.tenure : before.tenure || "either",
    query,
    draft_source: before.draft_source || now.draft_source || query,
  };
}
