import { lastingStorage, tabStorage } from "../../../shell/browserStorage";

const VALID = /^[A-Za-z0-9_-]{8,64}$/;

function newKey(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(12));
  return `ck_${Array.from(bytes, (byte) => byte.toString(16).padStart(2, "0")).join("")}`;
}

/** What a room knows this browser by: who was admitted once comes back without waiting. */
export function getMeetingClientKey(roomId: string): string {
  const name = `zq_vc_ck_${roomId || "default"}`;
  const inTab = tabStorage.read(name) ?? "";
  if (VALID.test(inTab)) return inTab;
  const lasting = lastingStorage.read(name) ?? "";
  const key = VALID.test(lasting) ? lasting : newKey();
  tabStorage.write(name, key);
  if (key !== lasting) lastingStorage.write(name, key);
  return key;
}
