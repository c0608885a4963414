import { asText, parsedRecord } from "../../session/requests/replyFields";
import { lastingStorage } from "../../shell/browserStorage";

/* Which project a conversation with the concierge is about. The House keeps the two apart, so this browser notes it. */

const KEY = "zorv_conversation_projects";

/** Of a conversation that has begun without one: whatever it comes to is new. */
export const NO_PROJECT = "none";

const readNotes = () => parsedRecord(lastingStorage.read(KEY));

/** Its draft's id; "" where nothing is known, as of a conversation that was held on another device. */
export const projectOf = (conversation: string): string => asText(readNotes()[conversation]);

export const noteProject = (conversation: string, draftId: string): void =>
  void lastingStorage.write(KEY, JSON.stringify({ ...readNotes(), [conversation]: draftId }));
