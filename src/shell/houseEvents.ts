/**
 * Every window event of the page, with the detail it carries. A domain adds its own:
 *
 *     declare module "../shell/houseEvents" {
 *       interface HouseEvents { "zq:example": { id: string } }
 *     }
 */
// biome-ignore lint/suspicious/noEmptyInterface: each domain declares its events where it raises them
export interface HouseEvents {}

export type HouseEventName = keyof HouseEvents & string;

/** Raises a window event; an event without detail is raised by its name alone. */
export function raise<Name extends HouseEventName>(
  name: Name,
  ...detail: undefined extends HouseEvents[Name] ? [detail?: HouseEvents[Name]] : [detail: HouseEvents[Name]]
): void {
  if (typeof window === "undefined") return;
  window.dispatchEvent(new CustomEvent(name, { detail: detail[0] }));
}

/** Listens to a window event and returns what stops it. */
export function hear<Name extends HouseEventName>(
  name: Name,
  listener: (detail: HouseEvents[Name]) => void,
): () => void {
  if (typeof window === "undefined") return () => {};
  const onEvent = (event: Event) => listener((event as CustomEvent<HouseEvents[Name]>).detail);
  window.addEventListener(name, onEvent);
  return () => window.removeEventListener(name, onEvent);
}

/** The same for a request that one listener takes upon itself: who has raised it learns so from its being cancelled. */
export function takeRequests<Name extends HouseEventName>(
  name: Name,
  listener: (detail: HouseEvents[Name]) => void,
): () => void {
  const onEvent = (event: Event) => {
    event.preventDefault();
    listener((event as CustomEvent<HouseEvents[Name]>).detail);
  };
  window.addEventListener(name, onEvent);
  return () => window.removeEventListener(name, onEvent);
}
