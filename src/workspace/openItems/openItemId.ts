/** What the id of an open item names. */
export interface OpenItemIdParts {
  kind: "unknown" | "panel" | "thread" | "blueprint";
  /** The whole id. */
  id: string;
  panelKey: string | null;
  /** Tells several openings of one panel apart. */
  instanceId?: string | null;
  threadId: string | null;
}

const PANEL = "panel:";
const THREAD = "thread:";

/** Reads "panel:<key>", "panel:<key>:<instance>", "thread:<id>", a blueprint's id, or the bare id of a thread. */
export function parseWorkspaceOpenItemId(value: unknown): OpenItemIdParts {
  const id = String(value ?? "").trim();
  if (!id) return { kind: "unknown", id, panelKey: null, threadId: null };
  if (id.startsWith(PANEL)) {
    const [key = "", ...instance] = id.slice(PANEL.length).split(":");
    const instanceId = instance.length > 0 ? instance.join(":") : null;
    return { kind: "panel", id, panelKey: key || null, instanceId, threadId: null };
  }
  // The project's panel shows every blueprint.
  if (/^blueprint[:-]/.test(id)) return { kind: "blueprint", id, panelKey: "project", threadId: null };
  const threadId = id.startsWith(THREAD) ? id.slice(THREAD.length) || null : id;
  return { kind: "thread", id, panelKey: null, threadId };
}

/** A panel's key without the sign of an id. */
export const barePanelKey = (key: unknown) =>
  String(key ?? "")
    .trim()
    .replace(/^panel:/, "");

/** The id of an open panel; "" without a key. */
export function makePanelOpenItemId(key: unknown, instance?: unknown): string {
  const bare = barePanelKey(key);
  const instanceId = String(instance ?? "").trim();
  if (!bare) return "";
  return instanceId ? `${PANEL}${bare}:${instanceId}` : PANEL + bare;
}
