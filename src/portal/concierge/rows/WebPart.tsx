/*
 * Shows a reply's web results, and loads them by their run ids where the message holds the ids but
 * not the results. What is found is written into the message, and that change draws it.
 */
import { use, useEffect } from "react";
import { WebResultBlocks } from "../../../chat/answerCards/WebResultBlocks";
import { loadWebResultsForRunIds } from "../../../chat/webResults/webResultRuns";
import { getStoredToken } from "../../../session/sessionStore";
import { API_BASE_URL } from "../../../shell/apiAddresses";
import { docApi } from "../../../vault/sharedDocApi";
import type { AnswerPartProps } from "./answerParts";
import { ThreadActions } from "./threadActions";

/** Web results, fetched again for a reply from an earlier day. */
export function WebPart({ messages, message }: AnswerPartProps) {
  const { onFollowUp } = use(ThreadActions);
  const { localId, webResults, webRunIds } = message;
  useEffect(() => {
    // An empty list counts as present here, so runs that found nothing aren't asked for again.
    if (webResults || !webRunIds?.length) return;
    void loadWebResultsForRunIds(API_BASE_URL, getStoredToken(), webRunIds).then((found) =>
      messages.patch(localId, { webResults: found }),
    );
  }, [messages, localId, webResults, webRunIds]);
  return webResults?.length ? <WebResultBlocks results={webResults} api={docApi} onFollowUp={onFollowUp} /> : null;
}
