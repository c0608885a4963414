import { tabStorage } from "../../shell/browserStorage";
import type { AiSurface } from "../stream/aiStreamTypes";

/** Which conversation a chat surface shows in this tab. */
export interface ThreadSlot {
  id: string | null;
  /** Raised by every selection, so that a slower, older one can tell that it was overtaken. */
  version: number;
  /** A new conversation is being opened: nothing may be written into the old one. */
  blocked: boolean;
  /** The version of a selection still under way. */
  pending: number | null;
  /** Where the tab remembers the id; null when it can't. */
  storageKey: string | null;
  /** Done once the remembered id is read. */
  ready: Promise<void>;
}

const slots = new Map<string, ThreadSlot>();

async function storageKeyOf(slotKey: string): Promise<string | null> {
  try {
    const hash = await crypto.subtle.digest("SHA-256", new TextEncoder().encode(slotKey));
    const digits = Array.from(new Uint8Array(hash), (byte) => byte.toString(16).padStart(2, "0"));
    return `zorv-chat-thread:${digits.join("")}`;
  } catch {
    return null;
  }
}

async function recall(slot: ThreadSlot, slotKey: string): Promise<void> {
  slot.storageKey = await storageKeyOf(slotKey);
  if (slot.storageKey) slot.id = tabStorage.read(slot.storageKey) || null;
}

/** The slot of a surface. The session is part of its key, so another member never meets this one's conversation. */
export function threadSlot(apiBase: string, token: string, surface: AiSurface): ThreadSlot {
  const slotKey = JSON.stringify([apiBase, token, surface]);
  const known = slots.get(slotKey);
  if (known) return known;

  const slot: ThreadSlot = {
    id: null,
    version: 0,
    blocked: false,
    pending: null,
    storageKey: null,
    ready: Promise.resolve(),
  };
  slot.ready = recall(slot, slotKey);
  slots.set(slotKey, slot);
  return slot;
}

/** Makes a conversation the surface's current one, unless a newer selection has overtaken this one. */
export function commitSelection(slot: ThreadSlot, id: string | null, version: number): void {
  if (slot.version !== version) return;
  slot.id = id;
  slot.blocked = false;
  if (!slot.storageKey) return;
  if (id) tabStorage.write(slot.storageKey, id);
  else tabStorage.remove(slot.storageKey);
}
