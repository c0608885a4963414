import { API_BASE_URL } from "../../shell/apiAddresses";
import { hear, raise } from "../../shell/houseEvents";
import { holdPage } from "../../shell/leaveReasons";
import { getStoredToken } from "../sessionStore";
import { noteHouseTime } from "./houseTime";
import { replyFailureText } from "./replyFailure";
import { asRecord, asText, parsedJson, type ReplyRecord } from "./replyFields";
import { bearerHeader, onceHeader } from "./requestHeaders";

export interface HouseRequest {
  /** GET, or POST when there is a body. */
  method?: string;
  /** A record travels as JSON; a form or a file as it is. */
  body?: object;
  signal?: AbortSignal;
  /** What the member reads when the House says nothing itself; as a text also when nobody answers a question. */
  otherwise?: string | ((status: number) => string);
  /** It has a body, but only reads, or does no harm when it is sent twice. */
  repeatable?: boolean;
  /** What writes says this at each try, so that the House does it once; without one, a single try has its own. */
  onceKey?: string;
  /** The session to ask with, in place of the stored one; "" asks without any. */
  token?: string;
  /** Another back end than this page's own. */
  apiBase?: string;
  /** It may arrive after the page is gone. */
  keepalive?: boolean;
}

/** A request that the House refused, or that got no answer at all. Its message can be shown to the member. */
export class HouseRefusal extends Error {
  override readonly name = "HouseRefusal";

  constructor(
    message: string,
    /** Undefined when nobody answered: the House may then have done what it was asked. */
    readonly status?: number,
    /** The refusal's JSON; empty when it had none. */
    readonly reply: ReplyRecord = {},
    /** The House's own sentence; "" when it gave none. */
    readonly words = "",
    /** Nobody has a sentence for it, neither the House nor who asked: the message is a general one. */
    readonly isUnexplained = false,
  ) {
    super(message);
  }

  get isUnanswered(): boolean {
    return this.status === undefined;
  }
}

const NO_ANSWER = "The House did not answer. Check your connection and try again.";
const MAYBE_TAKEN = "The House did not answer. It may have taken this: look before you send it again.";
/** What a request that writes fails with when its answer is lost or can't be read. */
export const maybeTaken = () => new HouseRefusal(MAYBE_TAKEN);
/** Then its sentence stands alone: no form says beside it that something failed. */
export const isMaybeTaken = (failure: unknown): failure is HouseRefusal =>
  failure instanceof HouseRefusal && failure.message === MAYBE_TAKEN;
/** What the member reads of a request that writes and failed: `otherwise`, unless the House may have done it. */
export const unlessTaken = (failure: unknown, otherwise: string) =>
  isMaybeTaken(failure) ? failure.message : otherwise;
/** A gateway gave up on the House, which may be at work all the same. */
export const GIVEN_UP: readonly number[] = [502, 504];
/** "Ask again": too slow, too early, too often. */
export const ASK_AGAIN: readonly number[] = [408, 425, 429];
const UNREADABLE = "The House's answer could not be read. Please try again.";
/** A refusal in plain text is a sentence; what is longer is somebody's error page. */
const LONGEST_SENTENCE = 300;

/** What a refusal says in words that a member may read: never a page or a record. */
function ownWords(text: string, body: unknown): string {
  if (body !== undefined) return replyFailureText(body, "", ["detail", "detail.detail", "message"]);
  const sentence = text.trim();
  return sentence.length <= LONGEST_SENTENCE && !/^[<{[]/.test(sentence) ? sentence : "";
}

/** What the House has answered to a session that had ended, or whose member had yet to accept new terms. */
const saidAtEnd = new Set<string>();
hear("zq:session-restored", () => {
  raise("zorv:words-outdated", [...saidAtEnd]);
  saidAtEnd.clear();
});

const isSentAsItIs = (body: object) =>
  body instanceof FormData || body instanceof Blob || body instanceof URLSearchParams;

/** What the member reads of a file that has nothing in it; "" of any other. */
export const emptyFileText = ({ name, size }: File) =>
  size === 0 ? `${name} is empty. Please choose another file.` : "";

/** The House takes an empty file for the paper that it waits for. */
function refuseEmptyFiles(form: FormData): void {
  for (const entry of form.values()) {
    const refusal = entry instanceof File && emptyFileText(entry);
    // Nothing was sent, which a `HouseRefusal` without a status would leave open.
    if (refusal) throw new Error(refusal);
  }
}

/** Macs write "é" as two characters, and nobody who types a file's name would find it: it goes out with whole letters. */
export function withWholeNames(form: FormData): FormData {
  const whole = new FormData();
  for (const [field, entry] of form) {
    if (entry instanceof File) whole.append(field, entry, entry.name.normalize());
    else whole.append(field, entry);
  }
  return whole;
}

function bodyOf(body: object): BodyInit {
  if (body instanceof FormData) return withWholeNames(body);
  return isSentAsItIs(body) ? (body as BodyInit) : JSON.stringify(body);
}

const methodOf = ({ method, body }: HouseRequest) => method ?? (body ? "POST" : "GET");

/** Whatever it asked for may be done, though nobody has said so. */
const writes = (request: HouseRequest) => methodOf(request) !== "GET" && !request.repeatable;

/** What a request fails with that got no answer, or none that can be understood: the same for all that write. */
function unanswered(request: HouseRequest, unsaid: string, status?: number): HouseRefusal {
  if (writes(request)) return maybeTaken();
  return new HouseRefusal(typeof request.otherwise === "string" ? request.otherwise : unsaid, status);
}

/** Hands on a success and throws any other reply. */
export async function accepted(reply: Response, request: HouseRequest = {}): Promise<Response> {
  if (reply.ok) return reply;
  if (GIVEN_UP.includes(reply.status) && writes(request)) throw maybeTaken();
  const { otherwise } = request;
  const text = await reply.text().catch(() => "");
  const body = parsedJson(text);
  const words = ownWords(text, body);
  if ([401, 428].includes(reply.status) && words) saidAtEnd.add(words);
  const unsaid = typeof otherwise === "function" ? otherwise(reply.status) : otherwise;
  const message = words || unsaid || `The House could not complete that request (${reply.status}).`;
  throw new HouseRefusal(message, reply.status, asRecord(body), words, !words && !unsaid);
}

/** What was called off fails with its signal's reason; what took too long has got no answer. */
function throwIfCalledOff(signal?: AbortSignal): void {
  if (asText(asRecord(signal?.reason).name) !== "TimeoutError") signal?.throwIfAborted();
}

/**
 * Asks the House for what isn't JSON: bytes, a text, a stream. Hands on a success; a refusal, a lost connection and a
 * time-out fail with a `HouseRefusal`, an aborted request with its signal's reason.
 */
export async function fetchFromHouse(path: string, request: HouseRequest = {}): Promise<Response> {
  const { body, signal, keepalive, token = getStoredToken(), apiBase = API_BASE_URL } = request;
  if (body instanceof FormData) refuseEmptyFiles(body);
  const asItIs = body !== undefined && isSentAsItIs(body);
  const headers = {
    ...bearerHeader(token),
    ...(body && !asItIs && { "Content-Type": "application/json" }),
    ...(writes(request) && onceHeader(apiBase, request.onceKey)),
  };
  // Words are kept beyond the page, files aren't.
  const letPageGo = asItIs && writes(request) ? holdPage("A form or a file is on its way") : undefined;
  let reply: Response;
  try {
    reply = await fetch(apiBase + path, {
      method: methodOf(request),
      headers,
      signal,
      keepalive,
      ...(body && { body: bodyOf(body) }),
    });
  } catch {
    throwIfCalledOff(signal);
    throw unanswered(request, NO_ANSWER);
  } finally {
    letPageGo?.();
  }
  return accepted(reply, request);
}

export interface JsonRequest extends HouseRequest {
  /** The House need not say anything: such a success is answered as undefined. */
  mayBeEmpty?: boolean;
  /** Whether a success names what it was asked for; one that doesn't is no answer. */
  confirms?: (reply: ReplyRecord) => unknown;
}

/** Asks the House and answers its reply's JSON, which is outside input. `path` lies below the API base. */
export async function askHouse(path: string, { mayBeEmpty, confirms, ...request }: JsonRequest = {}): Promise<unknown> {
  const reply = await fetchFromHouse(path, request);
  // Pictures may come from the browser's cache, an hour old.
  noteHouseTime(reply);
  // A body that breaks off is no answer either.
  const text = await reply.text().catch(() => "");
  const body = parsedJson(text);
  throwIfCalledOff(request.signal);
  // Other text is somebody else's answer, such as that of a hotel's network: what was sent never reached the House. Null
  // says that something was done, but answers no question.
  const isEmpty = !text.trim() || (body === null && !writes(request));
  const isRead = isEmpty ? mayBeEmpty : body !== undefined;
  if (request.signal?.aborted || !isRead || (confirms && !confirms(asRecord(body))))
    throw unanswered(request, UNREADABLE, reply.status);
  return body;
}

/** An answer where a refusal only means that there is nothing: undefined then. A lost connection still fails. */
export async function unlessRefused<Answer>(answer: Promise<Answer>): Promise<Answer | undefined> {
  try {
    return await answer;
  } catch (failure) {
    if (failure instanceof HouseRefusal && failure.status) return undefined;
    throw failure;
  }
}

export const askUnlessRefused = (path: string, request?: JsonRequest): Promise<unknown> =>
  unlessRefused(askHouse(path, request));
