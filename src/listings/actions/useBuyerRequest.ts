import { useState } from "react";
import { readAgainAfter } from "../../session/actions/readAgainAfter";
import { isUnsure } from "../../session/actions/sendOnce";
import { type Told, useAction } from "../../session/actions/useAction";
import { HouseRefusal } from "../../session/requests/askHouse";
import { failureText } from "../../session/requests/replyFailure";
import { isBuyerPathsClosedError } from "../buyerPaths";

export interface BuyerRequest {
  busy: boolean;
  told: Told;
  /** The House has one of these, of which there may be nothing new to tell. */
  isSent: boolean;
  /** The last one found the buyer paths closed. */
  foundClosed: boolean;
  /** Sends it and tells the sentence that `send` answers; nothing is sent once the buyer paths are closed. */
  run: (send: () => Promise<string | undefined>) => void;
  /** Begins another one. */
  clear: () => void;
}

interface BuyerPaths {
  closed: boolean;
  onClosed: () => void;
  /** The House has taken a request, or may have: how things stand is read again. */
  onAccepted: () => Promise<void>;
  /** How that stands which the request is about, as `useAction` takes it. */
  standing?: string;
  /** What stands before a failure's words. */
  failed?: string;
}

const wordsOf = (failure: unknown) => failureText(failure, "The request could not be sent.");

/** Says before a failure's words that something failed, unless the House may have done it. */
export const asFailed = (failure: unknown, words: string, before = "Error:") =>
  isUnsure(failure) ? words : `${before} ${words}`;

/** One way in which a member turns to the House about a home; each has its own state. */
export function useBuyerRequest({ closed, onClosed, onAccepted, standing, failed }: BuyerPaths): BuyerRequest {
  const [foundClosed, setFoundClosed] = useState(false);
  const { run, busy, told, clear } = useAction(standing);
  const [isSent, setSent] = useState(false);
  const send = async (request: () => Promise<string | undefined>) => {
    setFoundClosed(closed);
    if (closed) return;
    try {
      return await readAgainAfter(async () => {
        const text = await request();
        setSent(true);
        return text;
      }, onAccepted);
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
    isSent,
    foundClosed,
    clear: () => {
      setSent(false);
      clear();
    },
    run: (request) =>
      run(
        () => send(request),
        (failure) => asFailed(failure, wordsOf(failure), failed),
      ),
  };
}
