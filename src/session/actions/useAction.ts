import { useCallback, useState } from "react";
import { raise } from "../../shell/houseEvents";
import { exitAsksDuring } from "../../shell/leaveReasons";
import { useSingleAction } from "../../ui/timing/useSingleAction";
import { HouseRefusal, isMaybeTaken } from "../requests/askHouse";
import { failureText } from "../requests/replyFailure";

/** How an action ended, in a sentence: at most one of them has words. */
export interface Told {
  done: string;
  error: string;
}

const NOTHING: Told = { done: "", error: "" };

/** A function words every refusal; a sentence only the one that has no words of its own. */
type Otherwise = string | ((failure: unknown) => string);

function wordsFor(failure: unknown, otherwise: Otherwise): string {
  if (isMaybeTaken(failure)) return failure.message;
  if (typeof otherwise === "function") return otherwise(failure);
  return failure instanceof HouseRefusal && failure.isUnexplained ? otherwise : failureText(failure, otherwise);
}

/**
 * One action of the member, and what they read once it has ended: `<Outcome told={told} />`. A press while one is under
 * way does nothing. What was done is told until its record has moved on: `standing` says how that stands, and the action
 * reads it again before it ends.
 */
export function useAction(standing?: string) {
  const [told, setTold] = useState(NOTHING);
  /** How the record stood when this was told. */
  const [known, setKnown] = useState({ told, standing });
  if (known.told !== told) setKnown({ told, standing });
  else if (told.done && known.standing !== standing) setTold(NOTHING);
  const [runOnce, busy] = useSingleAction();

  /**
   * Runs `act` and tells the sentence that it answers, or else what it failed with. It empties a field or closes a form
   * only after what can fail, so that nothing typed is lost; one that does more with a failure catches it and throws it
   * on.
   */
  const run = useCallback(
    (act: () => Promise<string | undefined>, otherwise: Otherwise): void =>
      void runOnce(async () => {
        setTold(NOTHING);
        try {
          setTold({ done: (await exitAsksDuring(act)) ?? "", error: "" });
        } catch (failure) {
          setTold({ done: "", error: wordsFor(failure, otherwise) });
          // They are told to look: what is on screen is read again, or they would send it once more.
          if (isMaybeTaken(failure)) raise("zorv:house-news");
        }
      }),
    [runOnce],
  );

  /** Takes the line away, for a view that goes on to something else. */
  const clear = useCallback(() => setTold(NOTHING), []);

  return { run, busy, told, clear };
}
