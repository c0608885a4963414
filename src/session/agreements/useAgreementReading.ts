import { useCallback, useEffect, useState } from "react";
import { useHouseEvent } from "../../shell/useHouseEvent";
import { useLatestReply } from "../../ui/useLatestReply";
import { failureText } from "../replyFailure";

/**
 * Reads something about the member's agreements when a view opens, and again on `load`. What was read before stays
 * meanwhile, and when that fails. `read` must be the same function each time; `otherwise` is for a failure without words.
 */
export function useAgreementReading<Answer>(
  read: (apiBase: string) => Promise<Answer>,
  apiBase: string,
  otherwise: string,
) {
  const [answer, setAnswer] = useState<Answer | null>(null);
  const [loading, setLoading] = useState(true);
  const [error, setError] = useState("");
  const startLoad = useLatestReply();

  const load = useCallback(async () => {
    const isNewest = startLoad();
    setLoading(true);
    setError("");
    try {
      const newest = await read(apiBase);
      if (isNewest()) setAnswer(newest);
    } catch (failure) {
      if (isNewest()) setError(failureText(failure, otherwise));
    }
    if (isNewest()) setLoading(false);
  }, [read, apiBase, otherwise, startLoad]);
  useEffect(() => {
    void load();
  }, [load]);
  useHouseEvent("zq:session-restored", () => void load());

  return { answer, loading, error, setError, load };
}
