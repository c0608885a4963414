import { useAnswerInSight } from "../../ui/focus/useAnswerInSight";
import { ErrorStrip, NoticeStrip } from "../../ui/primitives/ErrorStrip";
import type { Told } from "./useAction";

/**
 * How an action ended, beside the button that began it, brought into sight. It stays on the page, so that screen readers
 * hear it.
 */
export function Outcome({ told }: { told: Told }) {
  const { done, error } = told;
  const strip = useAnswerInSight<HTMLDivElement>(done || error ? told : null);
  return (
    <>
      <ErrorStrip ref={error ? strip : undefined}>{error}</ErrorStrip>
      <NoticeStrip ref={error ? undefined : strip}>{done}</NoticeStrip>
    </>
  );
}
