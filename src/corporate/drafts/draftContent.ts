import type { CorporateBrief } from "../../chat/corporatePrompts/corporateBrief";
import { asList, asRecord, asText, firstId, type ReplyRecord } from "../../session/requests/replyFields";
import { bothChosen, bothEdited, isSame } from "../../session/requests/sameFields";
import { computeConfirmedCompleteness } from "../brief/briefCompleteness";
import { sanitizeCorporateBrief } from "../brief/sanitizeCorporateBrief";

export interface DraftMessage {
  who: string;
  text: string;
}

export interface DraftContent {
  blueprint: CorporateBrief;
  /** The conversation that led to it; absent from a view whose conversation has a place of its own. */
  messages?: readonly DraftMessage[];
}

/** A blueprint as the House sends it; null when there is none. */
export const readBlueprint = (blueprint: unknown): CorporateBrief | null =>
  sanitizeCorporateBrief(blueprint, { previousBrief: blueprint });

function readMessage(message: ReplyRecord): DraftMessage {
  const isMember = message.who === "member" || message.role === "user";
  return { who: isMember ? "member" : "desk", text: asText(message.text) || asText(message.content) };
}

/** A draft as the House sends it; null when there is none. */
export function readStoredDraft(reply: unknown): { id: string; status: string; content: DraftContent } | null {
  const { blueprint: sent, messages, status, ...members } = asRecord(reply);
  const blueprint = readBlueprint(sent);
  const id = firstId(members, "id");
  if (!blueprint || !id) return null;
  const stored = asList(messages).map((message) => readMessage(asRecord(message)));
  return { id, status: asText(status), content: { blueprint, messages: stored } };
}

/** A draft as one window has it. */
export interface OwnDraft {
  wanted: DraftContent;
  /** What the House had when this window last looked. */
  had: DraftContent | null;
  /** What was sent since then without an answer: the House may have it. */
  sent: DraftContent | null;
}

/** What was said in another window, and before which of the messages here it belongs. */
export interface SaidElsewhere {
  at: number;
  messages: readonly DraftMessage[];
}

function sameFromStart(one: readonly DraftMessage[], other: readonly DraftMessage[]): number {
  const end = one.findIndex((message, at) => !isSame(message, other[at]));
  return end < 0 ? one.length : end;
}

export function saidElsewhere({ wanted, had }: OwnDraft, now: DraftContent): SaidElsewhere {
  const there = now.messages ?? [];
  const at = sameFromStart(wanted.messages ?? [], there);
  return { at, messages: there.slice(Math.max(at, sameFromStart(had?.messages ?? [], there))) };
}

/** The other lists of a blueprint are lines that somebody wrote. */
const CHOICES: readonly string[] = ["services", "platforms"] satisfies (keyof CorporateBrief)[];

/** A blueprint's list as it is by now, with what was changed here since it was `begun`. */
export function joinList<Entry>(name: string, now: readonly Entry[], own: readonly Entry[], begun: readonly Entry[]) {
  const join = CHOICES.includes(name) ? bothChosen : bothEdited;
  const [there = [], edited = [], before = []] = [now, own, begun].map((list) =>
    list.map((each) => JSON.stringify(each)),
  );
  return join(there, edited, before).map((each): Entry => JSON.parse(each));
}

/**
 * A draft that another window may have changed, too: what this one has changed lies over what the House has now, field
 * by field, of a list both have what they added, and its new messages follow those that are there.
 */
export function joinDraft(draft: OwnDraft, now: DraftContent): DraftContent {
  const { wanted, had, sent } = draft;
  /** What this window has of something, if that is its own doing; else what the House has. */
  const joined = <Value>(of: (content: DraftContent) => Value): Value => {
    const isOwn = !had || !isSame(of(wanted), of(had)) || (sent !== null && isSame(of(now), of(sent)));
    return of(isOwn ? wanted : now);
  };
  const marks = new Set([wanted, now].flatMap(({ blueprint }) => blueprint.user_edited_fields));
  const isMarked = (name: string) => (content: DraftContent) => content.blueprint.user_edited_fields.includes(name);
  const user_edited_fields = [...marks].filter((name) => joined(isMarked(name)));
  /** Typed by hand in another window: a reply that came to this one doesn't take that away. */
  const isTypedThere = (name: string) =>
    isMarked(name)(now) && ![wanted, had, sent].some((content) => content && isMarked(name)(content));

  const fieldOf = (name: string) => (content: DraftContent) => (({ ...content.blueprint }) as ReplyRecord)[name];
  const names = Object.keys({ ...now.blueprint, ...wanted.blueprint });
  const joinedField = (name: string) => {
    const of = fieldOf(name);
    if (isTypedThere(name)) return of(now);
    const begun = sent && isSame(of(now), of(sent)) ? sent : had;
    const [there, own, before] = [now, wanted, begun].map((content) => content && of(content));
    const isList = Array.isArray(there) && Array.isArray(own) && Array.isArray(before);
    return isList ? joinList(name, there, own, before) : joined(of);
  };
  const fields = names.map((name) => [name, joinedField(name)]);
  const blueprint: CorporateBrief = { ...now.blueprint, ...Object.fromEntries(fields), user_edited_fields };
  const said = saidElsewhere(draft, now);
  return {
    blueprint: { ...blueprint, completeness: computeConfirmedCompleteness(blueprint) },
    messages: wanted.messages?.toSpliced(said.at, 0, ...said.messages) ?? now.messages,
  };
}
