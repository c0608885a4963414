import { replyFailureText } from "../session/replyFailure";
import { readReply } from "../session/replyFields";

/** A request that the House refused; its words are the House's, or the status when it gave none. */
export class RefusedRequest extends Error {
  override readonly name = "RefusedRequest";

  constructor(
    message: string,
    readonly status: number,
  ) {
    super(message);
  }
}

/** Hands on a reply that is a success and throws any other. */
export async function accepted(reply: Response): Promise<Response> {
  if (reply.ok) return reply;
  throw new RefusedRequest(replyFailureText(await readReply(reply), String(reply.status)), reply.status);
}
