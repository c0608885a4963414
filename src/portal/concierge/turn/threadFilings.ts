import { THING } from "../../../chat/intents/propertyWords";
import type { ChatContextReference, UploadedReference } from "../../../chat/stream/aiStreamTypes";
import { asText } from "../../../session/requests/replyFields";
import { filingNote } from "../../../vault/filing/filingReport";
import type { FiledItem, FiledPaper } from "../../../vault/filing/turnFiling";
import type { ThreadMessages } from "../../../workspace/conversation/threadMessages";

/** What was filed last in a conversation. */
export interface ThreadFiling {
  at: number;
  /** `tells` is all that is known of a paper's contents. */
  docs: readonly (FiledPaper & { tells?: string })[];
  /** What it tells of a home. */
  prefill?: object | null;
  filed: FiledItem[];
}

/** "The home of “Deed 12.pdf”", and "the bigger flat, 2105": by the door that a paper names. */
export const withDoorsNamed = (text: string, papers: readonly FiledPaper[] = []): string =>
  papers.reduce((words, { name, home }) => {
    const door = asText(home?.unit_no);
    const named = name && door ? words.replaceAll(name, `unit ${door}`) : words;
    return /^\d{3,}$/.test(door)
      ? named.replace(
          new RegExp(String.raw`(?<!\b(?:${THING})\s)(?<![\w.,/-])${door}(?![\w%/-]|[.,]\d)`, "gi"),
          `unit ${door}`,
        )
      : named;
  }, text);

export type ThreadReference = ChatContextReference | UploadedReference;

interface AtHand {
  filing?: ThreadFiling;
  /** Documents that go along with each message until others take their place. */
  references: readonly ThreadReference[];
}

/** What each conversation has at hand from its earlier messages, as long as the page lives. */
const atHand = new WeakMap<ThreadMessages, AtHand>();

const NOTHING: AtHand = { references: [] };

const read = (messages: ThreadMessages) => atHand.get(messages) ?? NOTHING;

export const lastFiling = (messages: ThreadMessages): ThreadFiling | undefined => read(messages).filing;

export const referencesOf = (messages: ThreadMessages) => read(messages).references;

export function keepReferences(messages: ThreadMessages, references: readonly ThreadReference[]): void {
  atHand.set(messages, { ...read(messages), references });
}

/** Another document is on screen: the conversation is about that one now. */
export const forgetReferences = (messages: ThreadMessages) => keepReferences(messages, []);

export function keepFiling(messages: ThreadMessages, filing: ThreadFiling): void {
  const named = filing.docs.map(
    ({ id, name }): UploadedReference => ({
      kind: "vault",
      id,
      node_id: id,
      title: name || "Uploaded document",
      source: "upload",
    }),
  );
  atHand.set(messages, { filing, references: named.length > 0 ? named : read(messages).references });
}

/** For so long the model still hears of an upload. */
const RECENT_MS = 15 * 60_000;

export function recentFilingNote(messages: ThreadMessages): string {
  const filing = lastFiling(messages);
  return filing && Date.now() - filing.at < RECENT_MS ? filingNote(filing, { isEarlier: true }) : "";
}
