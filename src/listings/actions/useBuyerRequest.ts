import { useState } from "react";
import { type Told, useAction } from "../../session/actions/useAction";
import { HouseRefusal } from "../../session/requests/askHouse";
import { failureText } from "../../session/requests/replyFailure";
import { isBuyerPathsClosedError } from "../buyerPaths";

export interface BuyerRequest {
  busy: boolean;
  told: Told;
  /** The last one found the buyer paths closed. */
  foundClosed: boolean;
  /** Sends it and tells the sentence that `send` answers; nothing is sent once the buyer paths are closed. */
  run: (send: () => Promise<string>) => void;
  /** Takes the outcome away, for another one. */
  clear: () => void;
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
const wordsOf = (failure: unknown) => failureText(failure, "The request could not be sent.");

/** One way in which a member turns to the House about a home; each has its own state. */
export function useBuyerRequest({ closed, onClosed, onAccepted, failed = asError }: BuyerPaths): BuyerRequest {
  const [foundClosed, setFoundClosed] = useState(false);
  const { run, busy, told, clear } = useAction();
  const send = async (request: () => Promise<string>) => {
    setFoundClosed(closed);
    if (closed) return;
    try {
      const text = await request();
      onAccepted();
      return text;
    } catch (failure) {
      const status = failure instanceof HouseRefusal ? failure.status : undefined;
      if (!isBuyerPathsClosedError(status, wordsOf(failure))) throw failure;
      setFoundClosed(true);
      onClosed();
    }
  };
  return {
    busy,
    told,
    foundClosed,
    clear,
    run: (request) =>
      run(
        () => send(request),
        (failure) => failed(wordsOf(failure)),
      ),
  };
}
