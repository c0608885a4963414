import { ErrorStrip, NoticeStrip } from "../../ui/ErrorStrip";
import { useIntoView } from "../../ui/focus/useIntoView";
import { BuyerPathsClosedBanner } from "../BuyerPathsClosedBanner";
import type { BuyerRequest } from "./useBuyerRequest";

/** How a request to the House ended, beside the button that sent it. */
export function BuyerStatus({ request: { busy, status } }: { request: BuyerRequest }) {
  const told = busy || status === "closed" ? null : status;
  const strips = useIntoView<HTMLDivElement>(Boolean(told));
  return (
    <div ref={strips}>
      {status === "closed" ? <BuyerPathsClosedBanner /> : null}
      <ErrorStrip>{told?.failed ? told.text : null}</ErrorStrip>
      <NoticeStrip>{told && !told.failed ? told.text : null}</NoticeStrip>
    </div>
  );
}
