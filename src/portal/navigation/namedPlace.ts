import type { ChatCapabilities, HandleResult } from "../../workspace/capabilities/chatCapabilities";
import { PLACES, type Place } from "../places";

const ASKED_TO_OPEN =
  /^\s*(?:(?:please|(?:can|could|would) you)\s+)?(?:open|show(?:\s+me)?|go\s+to|take\s+me\s+to)\s+(?<name>.+)$/i;

/** Members write "messages and email", and "my" before anything. */
const plainName = (title: string): string =>
  title
    .toLowerCase()
    .replaceAll("&", " and ")
    .replaceAll(/[^a-z]+/g, " ")
    .trim()
    .replace(/^(?:my|the) /, "");

/** Opens the screen that a message asks for by its title; null for any other message, and where it can't be opened. */
export function openNamedPlace(
  text: string,
  { openPanel }: Pick<ChatCapabilities, "openPanel">,
  canOpen: (place: Place) => boolean,
): HandleResult | null {
  const name = plainName(ASKED_TO_OPEN.exec(text)?.groups?.name ?? "");
  const place = PLACES.find(({ title }) => plainName(title) === name);
  if (!place?.panel || !canOpen(place)) return null;
  openPanel({ type: "custom", key: place.panel, title: place.title });
  return { handled: true, message: `Opening ${place.title}.` };
}
