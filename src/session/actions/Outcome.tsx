import { ErrorStrip, NoticeStrip } from "../../ui/primitives/ErrorStrip";
import type { Told } from "./useAction";

/** How an action ended, beside the button that began it. It stays on the page, so that screen readers hear it. */
export function Outcome({ told: { done, error } }: { told: Told }) {
  return (
    <>
      <ErrorStrip>{error}</ErrorStrip>
      <NoticeStrip>{done}</NoticeStrip>
    </>
  );
}
