import type { ReactNode } from "react";
import type { ThreadMessage, ThreadMessages } from "./threadMessages";

export interface AnswerPartProps {
  message: ThreadMessage;
  /** The conversation around it, where a part can also change its message. */
  messages: ThreadMessages;
  /** The last of its conversation. */
  newest: boolean;
}

/** Answers the part's view when the message has something for it. Called for every message: hooks belong in the view. */
export type AnswerPart = (props: AnswerPartProps) => ReactNode;

/** What can stand below the words of a message, from top to bottom. One list for a page: a new one redraws every row. */
export type AnswerParts = Readonly<Record<string, AnswerPart>>;
