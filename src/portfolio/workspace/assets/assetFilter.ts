import type { ManagedProperty } from "../../book/managedPropertyRecords";

/** What an asset can be filtered by, with the labels of its buttons. */
export const ASSET_CLASSES = [
  { id: "all", label: "All Assets" },
  { id: "completed", label: "Completed" },
  { id: "off_plan", label: "Off-Plan" },
  { id: "land", label: "Land Plots" },
  { id: "archived", label: "Archived / Disposed" },
] as const;

export interface AssetFilter {
  kind: (typeof ASSET_CLASSES)[number]["id"];
  /** A holding company; "all" for any. */
  entity: string;
  search: string;
}

export const ANY_ASSET: AssetFilter = { kind: "all", entity: "all", search: "" };

export function filterAssets(assets: readonly ManagedProperty[], { kind, entity, search }: AssetFilter) {
  // A blank typed before a word is part of what is searched for.
  const wanted = search.trim() && search.toLowerCase();
  return assets.filter((asset) => {
    if (asset.archived !== (kind === "archived")) return false;
    if (kind !== "all" && kind !== "archived" && asset.category !== kind) return false;
    if (entity !== "all" && asset.spv_entity !== entity) return false;
    const { title, project_name, area, unit_number } = asset;
    return !wanted || [title, project_name, area, unit_number].some((text) => text.toLowerCase().includes(wanted));
  });
}

/** The holding companies, in the order in which they first occur. */
export const entitiesOf = (assets: readonly ManagedProperty[]) => [
  ...new Set(assets.map(({ spv_entity }) => spv_entity).filter(Boolean)),
];

const PARTS = [
  { category: "completed", label: "Completed", tone: "gold" },
  { category: "off_plan", label: "Off-Plan", tone: "green" },
  { category: "land", label: "Land Plots", tone: "blue" },
] as const;

/** What the book is made of, archived assets aside. */
export function compositionOf(assets: readonly ManagedProperty[]) {
  const counts = PARTS.map(
    ({ category }) => assets.filter((asset) => !asset.archived && asset.category === category).length,
  );
  const all = counts.reduce((sum, count) => sum + count, 0) || 1;
  return PARTS.map(({ label, tone }, at) => {
    const count = counts[at] ?? 0;
    return { label, tone, count, share: Math.round((count / all) * 100) };
  });
}
