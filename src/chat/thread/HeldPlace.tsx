import { Component, type ReactNode, type RefObject } from "react";
import { holdsPlace } from "./threadView";

interface HeldPlaceProps {
  scroller: RefObject<HTMLElement | null>;
  content: RefObject<HTMLElement | null>;
  /** Messages were put above when this changes. */
  first: unknown;
  children: ReactNode;
}

interface Landmark {
  element: Element;
  bottom: number;
}

const bottomOf = (element: Element) => element.getBoundingClientRect().bottom;

/**
 * Leaves what the member reads where it is when older messages arrive above. Browsers do so too, but not at the very
 * top or right after a leap; for those that never do, `threadView` sees to it. A class, for only that may look at the
 * page before it changes.
 */
export class HeldPlace extends Component<HeldPlaceProps> {
  override getSnapshotBeforeUpdate(before: HeldPlaceProps): Landmark | null {
    const { scroller, content, first } = this.props;
    if (!scroller.current || !content.current || first === before.first || !holdsPlace()) return null;
    const { top } = scroller.current.getBoundingClientRect();
    const element = [...content.current.children].find((part) => bottomOf(part) > top);
    return element ? { element, bottom: bottomOf(element) } : null;
  }

  override componentDidUpdate(_props: HeldPlaceProps, _state: unknown, landmark: Landmark | null) {
    const moved = landmark ? bottomOf(landmark.element) - landmark.bottom : 0;
    // Setting the place ends a scrolling that is under way, so not without need.
    if (moved !== 0) this.props.scroller.current?.scrollBy({ top: moved, behavior: "instant" });
  }

  override render() {
    return this.props.children;
  }
}
