import { useEffect, useState } from "react";
import { tabStorage } from "../shell/browserStorage";
import { asText, parsedRecord } from "./replyFields";
import { getSessionCacheKey } from "./sessionStore";

const DRAFT_KEY = "zq_concierge_draft";

function readDraft(): string {
  const draft = parsedRecord(tabStorage.read(DRAFT_KEY));
  return draft.seat === getSessionCacheKey() ? asText(draft.text) : "";
}

/** What the member has written so far. It outlasts a reload of the tab, but not a change of seat. */
export function useKeptText() {
  const [text, setText] = useState(readDraft);
  useEffect(() => {
    if (text) tabStorage.write(DRAFT_KEY, JSON.stringify({ seat: getSessionCacheKey(), text }));
    else tabStorage.remove(DRAFT_KEY);
  }, [text]);
  return [text, setText] as const;
}
