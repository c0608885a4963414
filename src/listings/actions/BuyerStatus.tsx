import { ErrorStrip, NoticeStrip } from "../../ui/ErrorStrip";
import { BuyerPathsClosedBanner } from "../BuyerPathsClosedBanner";
import type { BuyerRequest } from "./useBuyerRequest";

/** How a request to the House ended, beside the button that sent it. */
export function BuyerStatus({ request: { busy, status } }: { request: BuyerRequest }) {
  if (status === "closed") return <BuyerPathsClosedBanner />;
  const told = busy ? null : status;
  return (
    <>
      <ErrorStrip>{told?.failed ? told.text : null}</ErrorStrip>
      <NoticeStrip>{told && !told.failed ? told.text : null}</NoticeStrip>
    </>
  );
}
