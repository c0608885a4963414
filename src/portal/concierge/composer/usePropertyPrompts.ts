import { useRef } from "react";
import { changeKeptText } from "../../../session/useKeptText";
import { useHouseEvent } from "../../../shell/useHouseEvent";
import "../../../workspace/openRequests";
import { CONCIERGE_DRAFT } from "./conciergeDraft";

/**
 * Views beside the conversation begin messages in its composer. Words that the member has written stay behind the new
 * beginning; one that nobody has touched gives way to the next.
 */
export function usePropertyPrompts(onBegun: () => void): (prompt: string) => void {
  const last = useRef("");
  const begin = (prompt: string) => {
    if (!prompt) return;
    changeKeptText(CONCIERGE_DRAFT, (written) =>
      written.trim() && written !== last.current ? `${prompt}\n\n${written}` : prompt,
    );
    last.current = prompt;
    onBegun();
  };
  useHouseEvent("zq:message-the-qent-property", ({ prompt }) => begin(prompt));
  return begin;
}
