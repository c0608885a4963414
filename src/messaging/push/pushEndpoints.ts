import { asRecord, asText, firstText, parsedRecord } from "../../session/requests/replyFields";
import { lastingStorage } from "../../shell/browserStorage";
import { deployment } from "../../shell/deploymentSettings";
import { getNativeBridge } from "../../shell/nativeBridge";

/** The endpoint that this page registered for push messages; the back end knows the device by it. */
let rememberedPushEndpoint = "";

/** Whose device this is, and what it is registered as: a session can end in ways that tell the device nothing. */
const DEVICE_KEY = "zq_push_device";

export function readDevice(): { person: string; endpoint: string } {
  const { person, endpoint } = parsedRecord(lastingStorage.read(DEVICE_KEY));
  return { person: asText(person), endpoint: asText(endpoint) };
}

export function storeDevice(device: { person: string; endpoint: string }): void {
  lastingStorage.write(DEVICE_KEY, JSON.stringify(device));
}

export function rememberPushEndpoint(endpoint: string): void {
  rememberedPushEndpoint = endpoint;
  storeDevice({ ...readDevice(), endpoint });
}

export const pushEndpoint = () => rememberedPushEndpoint;

/** Hands out the remembered endpoint and forgets it. */
export function takeRememberedPushEndpoint(): string {
  const endpoint = rememberedPushEndpoint;
  rememberedPushEndpoint = "";
  lastingStorage.remove(DEVICE_KEY);
  return endpoint;
}

/** The endpoint of a device token from the packaged mobile app, or "" without one. */
export function nativePushEndpoint(registration: unknown): string {
  const record = asRecord(registration);
  const deviceToken = firstText(record, "token", "device_token").trim();
  if (!deviceToken) return "";
  const platform = asText(record.platform).toLowerCase();
  const transport = asText(record.transport).toLowerCase() || (platform === "android" ? "fcm" : "apns");
  return `${transport}://${deployment.nativeAppPackageId}/${deviceToken}`;
}

/** Asks the mobile app for its registration; "" when it has none. */
export async function readNativePushEndpoint(): Promise<string> {
  try {
    return nativePushEndpoint(await getNativeBridge()?.getNativePushRegistration?.());
  } catch {
    return "";
  }
}

/** Stands for a browser that shows notifications but can't subscribe to push messages. */
export function localNotificationEndpoint(): string {
  const { origin } = window.location;
  // Some apps open the page by a scheme of their own, which gives it no origin.
  return `browser://${origin && origin !== "null" ? origin : "https://localhost"}/local-notification`;
}
