import DOMPurify from "dompurify";
import { disguisedHost } from "../../shell/links/externalAddress";
import { withoutPiles } from "../formats/cutText";
import { PORTAL_THEME } from "../styles/palette";

/**
 * Stands before the foreign page, whose own styles win. The page loads nothing from elsewhere, which would tell its
 * sender when it is read. Its links open in new windows, which don't learn who sent them.
 */
const BEGINNING = `<meta http-equiv="Content-Security-Policy" content="default-src 'none'; img-src data:; style-src 'unsafe-inline'">
<meta name="referrer" content="no-referrer"><base target="_blank"><style>
body { margin: 16px; font: 14px/1.5 system-ui, sans-serif; overflow-wrap: anywhere }
img { max-width: 100% }
</style>`;

/** For a letter that brings no colours: white would be a slab of light in a black page. */
const PAPER = `<style>body { background: ${PORTAL_THEME.bone}; color: ${PORTAL_THEME.bg} }</style>`;

const purifier = DOMPurify(window);
purifier.addHook("afterSanitizeAttributes", (element) => {
  if (element instanceof SVGAElement || element instanceof MathMLElement) {
    // What stands behind the words of a drawing or a formula isn't shown.
    for (const name of ["href", "xlink:href"]) element.removeAttribute(name);
  }
  // One without a host leads on within the page.
  if (!(element instanceof HTMLAnchorElement) || element.host === location.host) return;
  // Of a picture that isn't fetched its words are shown.
  const pictures = Array.from(element.querySelectorAll("img"), ({ alt }) => alt);
  const host = disguisedHost([element.textContent, ...pictures].join(" "), element.href);
  if (!host) return;
  // Neither words that are written backwards nor the letter's own styles, inherited ones included, turn or hide it.
  const readable = document.createElement("bdi");
  const looks = ["all: initial", "font: 14px system-ui", "color: black", "background: white", "unicode-bidi: isolate"];
  readable.style.cssText = looks.map((look) => `${look} !important`).join(";");
  readable.textContent = host;
  element.append(" (", readable, ")");
});

/** A foreign page without anything that could run, send or lead out of its frame; `onPaper` for letters. */
export function readablePage(html: string, onPaper = false): string {
  // A link's "rel" could let the opened page steer this one.
  return (
    BEGINNING +
    (onPaper ? PAPER : "") +
    // Accents may have come as codes, which are signs only now.
    withoutPiles(purifier.sanitize(html, { WHOLE_DOCUMENT: true, FORBID_TAGS: ["form"], FORBID_ATTR: ["rel"] }))
  );
}
