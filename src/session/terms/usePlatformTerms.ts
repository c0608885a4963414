import { useCallback, useEffect, useState } from "react";
import { useLatestReply } from "../../ui/useLatestReply";
import { fetchAgreementRecord } from "../agreements/agreementRequests";
import { failureText } from "../replyFailure";
import { type PlatformTerms, readPlatformTerms } from "./termsRecords";

/** The agreement in force for the member's seat. An earlier text stays while it is read again, and when that fails. */
export function usePlatformTerms(apiBase: string) {
  const [terms, setTerms] = useState<PlatformTerms | null>(null);
  const [loading, setLoading] = useState(true);
  const [error, setError] = useState("");
  const startLoad = useLatestReply();

  const load = useCallback(async () => {
    const isNewest = startLoad();
    setLoading(true);
    setError("");
    try {
      const reply = await fetchAgreementRecord(
        `${apiBase}/platform-terms/current`,
        "Unable to load platform agreement",
      );
      if (isNewest()) setTerms(readPlatformTerms(reply));
    } catch (failure) {
      if (isNewest()) setError(failureText(failure, "Unable to retrieve the applicable platform agreement."));
    }
    if (isNewest()) setLoading(false);
  }, [apiBase, startLoad]);
  useEffect(() => {
    void load();
  }, [load]);

  return { terms, loading, error, load };
}
