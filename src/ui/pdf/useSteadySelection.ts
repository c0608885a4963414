import { type RefObject, useEffect } from "react";
import styles from "./pdf.module.css";

/**
 * Words stand free on their page, so a drag over the blank beside them would select to the page's end. A sheet below
 * the words catches it: in the text's order it stands where the selection ends.
 */
export function useSteadySelection(view: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const pages = view.current;
    if (!pages) return;
    const sheet = document.createElement("div");
    sheet.className = styles.blank ?? "";
    const follow = () => {
      const { anchorNode, anchorOffset = 0, focusNode, focusOffset = 0 } = document.getSelection() ?? {};
      const words = focusNode instanceof Text ? focusNode.parentElement : null;
      if (!anchorNode || !words || !pages.contains(words)) return;
      const isBackwards =
        anchorNode === focusNode
          ? focusOffset < anchorOffset
          : anchorNode.compareDocumentPosition(words) & Node.DOCUMENT_POSITION_PRECEDING;
      if (isBackwards) words.before(sheet);
      else words.after(sheet);
    };
    const onPress = () => document.addEventListener("selectionchange", follow);
    const onRelease = () => {
      document.removeEventListener("selectionchange", follow);
      sheet.remove();
    };
    pages.addEventListener("pointerdown", onPress);
    for (const name of ["pointerup", "pointercancel"]) document.addEventListener(name, onRelease);
    return () => {
      onRelease();
      pages.removeEventListener("pointerdown", onPress);
      for (const name of ["pointerup", "pointercancel"]) document.removeEventListener(name, onRelease);
    };
  }, [view]);
}
