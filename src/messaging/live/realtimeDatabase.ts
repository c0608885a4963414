import type { ReplyRecord } from "../../session/requests/replyFields";

/** A document of the realtime database. Its `data` stays the same record for as long as nothing in it changes. */
export interface LiveDocument {
  id: string;
  data: ReplyRecord;
}

/** Which documents of a collection are followed, such as "conversations/C-1/messages". */
export interface LiveQuery {
  collection: string;
  /** Only those whose list `field` holds `value`. */
  containing?: { field: string; value: string };
  /** Ascending. */
  orderBy?: string;
}

/**
 * What messaging needs of a database that tells its changes: the House's own on this machine, a hosted one in a
 * deployment. It reconnects by itself, and then tells everything anew.
 */
export interface RealtimeDatabase {
  /** Signs in with a token of the House's; fails where it isn't accepted. */
  signIn: (token: string) => Promise<void>;
  isSignedIn: () => boolean;
  /** Tells all documents at first and after each change, until the returned function or a refusal ends it. */
  listen: (query: LiveQuery, changed: (documents: readonly LiveDocument[]) => void, refused?: () => void) => () => void;
  /** Writes members into a document, with the database's own time in `at`. A failure is nobody's matter. */
  merge: (path: string, members: ReplyRecord) => void;
}
