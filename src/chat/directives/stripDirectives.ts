import { emptyFenceStart } from "../questions/codeFence";
import { stripQuestionBlocks, withoutArrivingMarker } from "../questions/markerBlocks";
import { findDirectiveJson } from "./directiveJson";
import * as markers from "./directiveMarkers";

/** Prose may go on after a brief, and each surface cuts its own marks; after any other mark there is no prose. */
const { BRIEF_MARK, SURFACE_MARKS, ...lineMarkers } = markers;
const LINE_MARKS = Object.values(lineMarkers);
const ARRIVING = [...LINE_MARKS, BRIEF_MARK, ...SURFACE_MARKS];

function cutAtFirst(text: string, marks: readonly string[]): string {
  const found = marks.map((mark) => text.indexOf(mark)).filter((position) => position >= 0);
  return found.length > 0 ? text.slice(0, Math.min(...found)) : text;
}

/** Prose may go on after a brief; one without its end hides all that follows. */
function withoutBriefs(text: string): string {
  let visible = text;
  let mark = visible.indexOf(BRIEF_MARK);
  while (mark >= 0) {
    const before = visible.slice(0, emptyFenceStart(visible, mark));
    const brief = findDirectiveJson(visible, mark + BRIEF_MARK.length);
    if (!brief) return before;
    visible = before + visible.slice(brief.end);
    mark = visible.indexOf(BRIEF_MARK);
  }
  return visible;
}

/** What the member sees of a reply, whole or still arriving: runs on every piece that is revealed. */
export function stripDirectives(reply: string): string {
  let visible = stripQuestionBlocks(reply);
  if (visible.includes("§")) {
    visible = cutAtFirst(withoutBriefs(visible), LINE_MARKS);
    visible = withoutArrivingMarker(visible, ARRIVING);
  }
  return visible.slice(0, emptyFenceStart(visible)).trimEnd();
}
