import { markedPieces, withoutPieces } from "./markedPieces";

/** What the member sees of a reply, whole or still arriving: runs on every piece that is revealed. */
export const stripDirectives = (reply: string): string => withoutPieces(reply, markedPieces(reply)).trimEnd();
