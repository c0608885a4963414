import { use, useEffect } from "react";
import { WebResultBlocks } from "../../chat/answerCards/WebResultBlocks";
import { loadWebResultsForRunIds } from "../../chat/webResults/webResultRuns";
import { getStoredToken } from "../../session/sessionStore";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { docApi } from "../../vault/sharedDocApi";
import type { AnswerPartProps } from "./answerPart";
import { ThreadActionsContext } from "./threadActions";

/** The searches that are being asked for, by the list that a message has of them: the thread may be on screen twice. */
const loading = new WeakSet<readonly string[]>();

/** Web results, fetched again for a reply from an earlier day. */
export function WebPart({ messages, message }: AnswerPartProps) {
  const { onWrite } = use(ThreadActionsContext);
  const { localId, webResults, webRunIds } = message;
  useEffect(() => {
    const token = getStoredToken();
    if (webResults || !webRunIds?.length || !token || loading.has(webRunIds)) return;
    loading.add(webRunIds);
    void loadWebResultsForRunIds(API_BASE_URL, token, webRunIds).then((found) => {
      loading.delete(webRunIds);
      if (found.length > 0) messages.patch(localId, { webResults: found });
    });
  }, [messages, localId, webResults, webRunIds]);
  return webResults?.length ? <WebResultBlocks results={webResults} api={docApi} onFollowUp={onWrite} /> : null;
}
