import { classNames } from "./classNames";

/**
 * For what a member writes on the page, or copies from it letter by letter: a browser that translates the page leaves
 * it alone. Not every translator knows both the attribute and the class.
 */
export const asWritten = (className?: string) =>
  ({ translate: "no", className: classNames("notranslate", className) }) as const;
