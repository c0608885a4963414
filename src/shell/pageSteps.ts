import { liveValue } from "./liveValue";

/** Something that has taken the place of what was on screen: the browser's way back leads out of it. */
export interface PageStep {
  /** Where it stands. What lies in it was opened later, however late the page heard of either. */
  place: Element;
  back: () => void;
}

/** The steps that the member has taken within a view, the outermost first. */
export const pageSteps = liveValue<readonly PageStep[]>([]);

/** Adds a step, and returns what takes it back. */
export function takeStep(step: PageStep): () => void {
  const steps = pageSteps.get();
  const inner = steps.findIndex(({ place }) => place !== step.place && step.place.contains(place));
  const at = inner < 0 ? steps.length : inner;
  pageSteps.set([...steps.slice(0, at), step, ...steps.slice(at)]);
  return () => pageSteps.set(pageSteps.get().filter((each) => each !== step));
}
