import { fetchFromHouse, HouseRefusal, type HouseRequest, maybeTaken } from "../../session/requests/askHouse";
import { replyFailureText } from "../../session/requests/replyFailure";
import { isRecord, parsedJson, type ReplyRecord } from "../../session/requests/replyFields";
import { exitAsksDuring } from "../../shell/leaveReasons";
import type { CardExecutionBody } from "./inlineCard";

interface Execution {
  operation: string;
  /** The capability where the operation isn't one itself. */
  capability?: string;
  args: ReplyRecord;
  dedupKey?: string;
  thread?: string;
  targetDesk?: string;
  entityId?: string;
}

export function cardExecutionBody(execution: Execution): CardExecutionBody {
  const { operation, capability = operation, args, dedupKey, thread, targetDesk, entityId } = execution;
  return {
    tool_name: capability,
    capability_id: capability,
    operation_id: operation,
    arguments: args,
    args,
    confirmed: true,
    ...(dedupKey && { dedup_key: dedupKey }),
    ...(thread && { thread_id: thread, conversation_id: thread }),
    ...(targetDesk && { target_desk: targetDesk }),
    ...(entityId && { entity_id: entityId }),
  };
}

export interface CardRoute extends Pick<HouseRequest, "apiBase" | "token"> {
  /** Only by the capabilities, not by the House's tools first. */
  onlyCapabilities?: boolean;
  /** For a failure without words of the House's own. */
  otherwise: (status: number) => string;
}

const REASONS = ["detail", "detail.message", "message", "error"];

/** Asks for something that counts as done only when the House's reply doesn't deny it. */
export async function askAccepted(
  path: string,
  body: object,
  { apiBase, token, otherwise }: CardRoute,
): Promise<ReplyRecord> {
  const send = () => fetchFromHouse(path, { body, apiBase, token, otherwise });
  const reply = await exitAsksDuring(send).catch((failure: unknown) => {
    if (!(failure instanceof HouseRefusal)) throw failure;
    throw new HouseRefusal(replyFailureText(failure.reply, failure.message, REASONS), failure.status, failure.reply);
  });
  const answer = parsedJson(await reply.text().catch(() => ""));
  if (!isRecord(answer)) throw maybeTaken();
  if (answer.ok === false) {
    throw new HouseRefusal(replyFailureText(answer, otherwise(reply.status), REASONS), reply.status);
  }
  return answer;
}

/** Has the House execute a card and answers its reply. What it didn't accept fails with its reason. */
export async function executeCard(body: CardExecutionBody, route: CardRoute): Promise<ReplyRecord> {
  if (!route.onlyCapabilities) {
    try {
      return await askAccepted("/ai/tools/execute", body, route);
    } catch (failure) {
      const isElsewhere = failure instanceof HouseRefusal && [404, 405].includes(failure.status ?? 0);
      if (!isElsewhere) throw failure;
    }
  }
  return askAccepted("/ai/capabilities/execute", body, route);
}

/** When a card was confirmed, as its footer says it. */
export function confirmationTime(): string {
  return `${new Date().toISOString().slice(0, 19).replace("T", " ")} UTC`;
}
