import { useState } from "react";
import { HouseRefusal } from "../../session/askHouse";
import { failureText } from "../../session/replyFailure";
import { useSingleAction } from "../../ui/useSingleAction";
import { isBuyerPathsClosedError } from "../buyerPaths";

export interface BuyerRequest {
  busy: boolean;
  /** How the last one ended, in a sentence. */
  status: { text: string; failed?: boolean } | "closed" | null;
  /** Sends it and tells the sentence that `send` answers; nothing is sent once the buyer paths are closed. */
  run: (send: () => Promise<string>) => void;
  /** Says why it can't be sent yet. */
  refuse: (why: string) => void;
}

interface BuyerPaths {
  closed: boolean;
  onClosed: () => void;
  /** The House has taken a request. */
  onAccepted: () => void;
  /** How a failure is told. */
  failed?: (text: string) => string;
}

const asError = (text: string) => `Error: ${text}`;

/** One way in which a member turns to the House about a home; each has its own state. */
export function useBuyerRequest({ closed, onClosed, onAccepted, failed = asError }: BuyerPaths): BuyerRequest {
  const [status, setStatus] = useState<BuyerRequest["status"]>(null);
  const [runOnce, busy] = useSingleAction();
  const run = (send: () => Promise<string>) =>
    void runOnce(async () => {
      setStatus(closed ? "closed" : null);
      if (closed) return;
      try {
        const text = await send();
        setStatus({ text });
        onAccepted();
      } catch (failure) {
        const text = failureText(failure, "The request could not be sent.");
        if (isBuyerPathsClosedError(failure instanceof HouseRefusal ? failure.status : undefined, text)) {
          setStatus("closed");
          onClosed();
        } else {
          setStatus({ text: failed(text), failed: true });
        }
      }
    });
  return { busy, status, run, refuse: (why) => setStatus({ text: failed(why), failed: true }) };
}
