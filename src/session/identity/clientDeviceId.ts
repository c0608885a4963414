import { type BrowserStorage, lastingStorage } from "../../shell/browserStorage";
import { uint8ArrayToBase64Url } from "../base64Url";

export const DEVICE_ID_KEY = "zq_device_id_v1";

/** The name by which the House recognises this browser, or "" where it can't be kept. */
export function getOrCreateClientDeviceId(storage: BrowserStorage = lastingStorage): string {
  const stored = storage.read(DEVICE_ID_KEY) ?? "";
  if (stored.length >= 12) return stored;
  const made = `zqd_${uint8ArrayToBase64Url(crypto.getRandomValues(new Uint8Array(16)))}`;
  return storage.write(DEVICE_ID_KEY, made) ? made : "";
}
