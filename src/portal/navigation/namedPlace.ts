import type { ChatCapabilities, HandleResult } from "../../workspace/capabilities/chatCapabilities";
import { askedToSee } from "../../workspace/capabilities/matching/chatTextPatterns";
import { PLACES, type Place } from "../places";

/** Members write "messages and email", "my" before anything, and one thing or many as it comes. */
const plainName = (title: string): string =>
  title
    .toLowerCase()
    .replaceAll("&", " and ")
    .replaceAll("/", " or ")
    .replaceAll(/s\b/g, "")
    .replaceAll(/[^a-z]+/g, " ")
    .trim()
    .replace(/^(?:my|our|the) /, "");

/** Opens the screen that a message asks for by its title; null for any other message, and where it can't be opened. */
export function openNamedPlace(
  text: string,
  { openPanel }: Pick<ChatCapabilities, "openPanel">,
  canOpen: (place: Place) => boolean,
): HandleResult | null {
  const name = plainName(askedToSee(text));
  if (name === "map") {
    openPanel({ type: "open-mode", mode: "map" });
    return { handled: true, message: "Opening the map." };
  }
  const place = PLACES.find(({ title }) => plainName(title) === name);
  if (!place?.panel || !canOpen(place)) return null;
  openPanel({ type: "custom", key: place.panel, title: place.title });
  return { handled: true, message: `Opening ${place.title}.` };
}
