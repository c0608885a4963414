import { useEffect, useRef, useState } from "react";
import { dropReferences } from "../../chat/composer/useContextChips";
import type { CorporateBrief } from "../../chat/corporatePrompts/corporateBrief";
import type { ChatTurnContext } from "../../chat/stream/aiStreamTypes";
import { changeKeptText } from "../../session/keptText/useKeptText";
import { useLoaded } from "../../session/loading/useLoaded";
import { askHouse } from "../../session/requests/askHouse";
import { asRecord, asText } from "../../session/requests/replyFields";
import { askDesk, openDeskConversation } from "../conversation/deskConversation";

interface OfficerTalk {
  /** The key of the message that is being written. */
  draft: string;
  opening: string;
  /** What the Desk does until it says so itself. */
  activity: string;
  /** What the model is told with a message; `digest` has what the Private Office offers. */
  prompt: (digest: string, text: string) => string;
  /** The blueprint that is spoken of, as it is by then. */
  blueprint: () => CorporateBrief | null;
  /** Gets it as a reply has changed it. */
  onBlueprint?: (brief: CorporateBrief) => void;
  onAsk: () => void;
}

const REMEMBERED = 10;

/** An officer's conversation with the Desk about what they write for a member. It ends with its view. */
export function useOfficerTalk({ draft, opening, activity, prompt, blueprint, onBlueprint, onAsk }: OfficerTalk) {
  const [conversation] = useState(() => openDeskConversation(opening));
  const catalog = useLoaded("catalog", (signal) => askHouse("/corporate/catalog", { signal }));
  const digest = asText(asRecord(catalog.answer).prompt_digest);
  const view = useRef(new AbortController());
  useEffect(() => {
    const shown = new AbortController();
    view.current = shown;
    return () => shown.abort();
  }, []);

  const send = async (text: string, context?: ChatTurnContext) => {
    onAsk();
    const { signal } = view.current;
    const brief = await askDesk(conversation, {
      text,
      context,
      surface: "desk-corporate",
      system: prompt(digest, text),
      remembers: REMEMBERED,
      activity,
      project: () => ({ blueprint: blueprint(), submittedId: null, project: 0 }),
      mayDesign: true,
      signal,
    });
    if (brief && !signal.aborted) onBlueprint?.(brief);
  };
  return {
    thread: {
      conversation,
      draft,
      speaker: "OFFICER" as const,
      onSend: (text: string, context?: ChatTurnContext) => void send(text, context),
    },
    /** Forgets what is written there. */
    drop: () => {
      changeKeptText(draft, "");
      dropReferences(draft);
    },
  };
}
