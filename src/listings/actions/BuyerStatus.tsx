import { Outcome } from "../../session/actions/Outcome";
import { useIntoView } from "../../ui/focus/useIntoView";
import { BuyerPathsClosedBanner } from "../BuyerPathsClosedBanner";
import type { BuyerRequest } from "./useBuyerRequest";

/** How a request to the House ended, beside the button that sent it. */
export function BuyerStatus({ request: { told, foundClosed } }: { request: BuyerRequest }) {
  const strips = useIntoView<HTMLDivElement>(Boolean(told.done || told.error));
  return (
    <div ref={strips}>
      {foundClosed ? <BuyerPathsClosedBanner /> : null}
      <Outcome told={told} />
    </div>
  );
}
