import { readAgainIfStale } from "../../session/actions/readAgainAfter";
import { type ClientStanding, readClientStanding } from "../../session/clientProfile";
import { askInDetail } from "../../session/requests/askInDetail";
import { failureText } from "../../session/requests/replyFailure";
import { asRecord } from "../../session/requests/replyFields";
import { bothChosen, isSame } from "../../session/requests/sameFields";
import { makeLedgerEvent } from "./ledger";
import type { TerminalRecord, TerminalStore } from "./terminalStore";

export interface MarketScope {
  key: string;
  label: string;
  /** As the ledger writes it. */
  long: string;
}

/** Where the House can source for a client. */
export const MARKET_SCOPES: readonly MarketScope[] = [
  { key: "uae", label: "UAE", long: "UAE" },
  { key: "uk", label: "UK", long: "UNITED KINGDOM" },
  { key: "eu", label: "EU", long: "EUROPEAN UNION" },
  { key: "us", label: "US", long: "UNITED STATES" },
  { key: "ww", label: "WORLDWIDE", long: "WORLDWIDE" },
];

/** Comes before a market that the House has on file in words of its own. */
const RAW = "raw:";

export const marketKeyForLabel = (label: unknown): string | null =>
  MARKET_SCOPES.find((scope) => scope.label === label)?.key ?? null;

const longLabel = (key: string) => MARKET_SCOPES.find((scope) => scope.key === key)?.long ?? key.replace(RAW, "");

export const marketOf = ({ market, seat }: TerminalRecord): string => market?.[seat?.clientId ?? ""] ?? "uae";

export function setMarket(store: TerminalStore, clientId: string, key: string): void {
  if (store.get().market?.[clientId] === key) return;
  const event = makeLedgerEvent(clientId, "market.set", `${clientId} · sourcing scope → ${longLabel(key)}`);
  store.change(({ market, events }) => ({ market: { ...market, [clientId]: key }, events: [...events, event] }));
}

export function setAutonomy(store: TerminalStore, clientId: string, level: string): void {
  if (store.get().autonomy?.[clientId] === level) return;
  const event = makeLedgerEvent(clientId, "autonomy.set", `${clientId} · autonomy → ${level.toUpperCase()}`);
  store.change(({ autonomy, events }) => ({
    autonomy: { ...autonomy, [clientId]: level },
    events: [...events, event],
  }));
}

async function readStanding(): Promise<ClientStanding | { error: string }> {
  try {
    return readClientStanding(await askInDetail("/client/standing", { otherwise: (status) => `HTTP ${status}` }));
  } catch (failure) {
    return { error: failureText(failure, "no answer") };
  }
}

/**
 * Reads how the client stands with the House, and takes over what it has on file. A failure takes the place of what was
 * known, unless that is kept.
 */
export async function loadStanding(store: TerminalStore, keepsKnown = false): Promise<void> {
  const { seat, standing: before } = store.get();
  const clientId = seat?.clientId ?? "";
  const standing = await readStanding();
  if (store.get().seat?.clientId !== clientId) return;
  // A choice that was saved meanwhile is newer than this answer.
  if (store.get().standing !== before) return loadStanding(store, keepsKnown);
  if (keepsKnown && "error" in standing) return;
  if (!isSame(standing, before)) store.change(() => ({ standing }));
  if ("error" in standing || !standing.on_file) return;
  const { market, market_on_file, autonomy } = standing;
  if (market) setMarket(store, clientId, marketKeyForLabel(market) ?? "uae");
  else if (market_on_file) setMarket(store, clientId, RAW + market_on_file);
  if (autonomy) setAutonomy(store, clientId, autonomy);
}

const NOT_SAVED = "Your choice could not be saved.";

export type Preferences = Partial<Pick<ClientStanding, "autonomy" | "market" | "channels">>;
export type SavedPreferences = { ok: true } | { ok: false; error: string };

/** The House takes the ways to reach a client as a whole: what was switched here goes over what another device has. */
async function withOthers(store: TerminalStore, preferences: Preferences): Promise<Preferences> {
  const { channels } = preferences;
  if (!channels) return preferences;
  const { standing } = store.get();
  const shown = standing && "channels" in standing ? standing.channels : [];
  const now = readClientStanding(await askInDetail("/client/standing", { otherwise: () => NOT_SAVED }));
  const both = bothChosen(now.channels, channels, shown);
  if (both.length === 0) throw new Error("Keep at least one way for the House to reach you.");
  return { channels: both };
}

/** Saves what the client prefers. It counts only when the House confirms each of the preferences. */
export async function saveStanding(store: TerminalStore, preferences: Preferences): Promise<SavedPreferences> {
  try {
    const path = "/client/standing/preferences";
    const request = {
      method: "PUT",
      body: await withOthers(store, preferences),
      mayBeEmpty: true,
      otherwise: () => NOT_SAVED,
    };
    const reply = asRecord(await askInDetail(path, request));
    if (reply.on_file !== true || !Object.keys(preferences).every((name) => Object.hasOwn(reply, name))) {
      return { ok: false, error: "The House returned no confirmed preferences. Reload Account before retrying." };
    }
    store.change(() => ({ standing: readClientStanding(reply) }));
    return { ok: true };
  } catch (failure) {
    readAgainIfStale(failure, () => loadStanding(store, true));
    return { ok: false, error: failureText(failure, NOT_SAVED) };
  }
}
