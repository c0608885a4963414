import { asNumber, asText, isRecord } from "../../session/requests/replyFields";

/** How far the city's hubs are, as the record tells it: a list, or one entry a hub. */
export type HubDistances =
  readonly { name?: string; label?: string; km?: number; drive_min?: number }[] | Readonly<Record<string, unknown>>;

const isGiven = (value: unknown) => value !== undefined && value !== null;

export function hubDistanceTexts(hubs: HubDistances): string[] {
  if (Array.isArray(hubs)) {
    return hubs.map(({ name, label, km, drive_min }) =>
      [`${name || label}:`, isGiven(km) && `${km} km`, isGiven(drive_min) && `(${drive_min} min)`]
        .filter(Boolean)
        .join(" "),
    );
  }
  return Object.entries(hubs).map(([key, value]) => {
    const distance = isRecord(value) ? (value.km ?? value.distance) : value;
    return `${key.replaceAll("_", " ").toUpperCase()}: ${asNumber(distance) ?? asText(distance)} km`;
  });
}
