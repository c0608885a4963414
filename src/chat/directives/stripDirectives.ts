import { emptyFenceStart } from "../questions/codeFence";
import { stripQuestionBlocks, withoutArrivingMarker } from "../questions/markerBlocks";
import { findDirectiveJson } from "./directiveJson";
import {
  BRIEF_MARK,
  CHART_MARK,
  IMPORT_MARK,
  MAIL_MARK,
  MARKET_MARK,
  MARKET_PUBLIC_MARK,
  NAV_MARK,
  NEXT_MARK,
  OFFPLAN_VALUATION_MARK,
  OPEN_MARK,
  PLACES_MARK,
  PROPERTY_DOSSIER_MARK,
  SURFACE_MARKS,
  VIEW_MARK,
  WEB_MARK,
} from "./directiveMarkers";

/** Nothing after these is prose, not even a brief. */
const CUT_BEFORE_BRIEF = [
  PLACES_MARK,
  OPEN_MARK,
  NAV_MARK,
  WEB_MARK,
  MAIL_MARK,
  VIEW_MARK,
  MARKET_PUBLIC_MARK,
  MARKET_MARK,
];
const CUT_AFTER_BRIEF = [NEXT_MARK, IMPORT_MARK, CHART_MARK, OFFPLAN_VALUATION_MARK, PROPERTY_DOSSIER_MARK];
const ARRIVING = [...CUT_BEFORE_BRIEF, ...CUT_AFTER_BRIEF, BRIEF_MARK, ...SURFACE_MARKS];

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
    visible = cutAtFirst(withoutBriefs(cutAtFirst(visible, CUT_BEFORE_BRIEF)), CUT_AFTER_BRIEF);
    visible = withoutArrivingMarker(visible, ARRIVING);
  }
  return visible.slice(0, emptyFenceStart(visible)).trimEnd();
}
