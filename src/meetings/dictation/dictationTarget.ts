import { type RefObject, useEffect, useRef } from "react";

export type DictationField = HTMLTextAreaElement | HTMLInputElement;

const TEXT_TYPES = new Set(["text", "search", "email", "url", "tel"]);

/** Whether words can be dictated into an element of the page. */
export function isDictationTarget(element: unknown): element is DictationField {
  const isText =
    element instanceof HTMLTextAreaElement || (element instanceof HTMLInputElement && TEXT_TYPES.has(element.type));
  return isText && !element.disabled && !element.readOnly;
}

/** The field that the member wrote in last; a press on the microphone may already have taken the focus from it. */
export function useLastField(): RefObject<DictationField | null> {
  const field = useRef<DictationField>(null);
  useEffect(() => {
    const follow = ({ target, relatedTarget }: FocusEvent) => {
      field.current = [target, relatedTarget].find(isDictationTarget) ?? field.current;
    };
    if (isDictationTarget(document.activeElement)) field.current = document.activeElement;
    document.addEventListener("focusin", follow);
    return () => document.removeEventListener("focusin", follow);
  }, []);
  return field;
}
