import { fetchFromHouse } from "../../session/requests/askHouse";
import { asList, asNumber, asRecord, asText, parsedRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { textChunks } from "../../session/requests/textChunks";

/** The sources of an answer, as the counsel service has verified them. */
export interface CounselMeta {
  jurisdiction: string;
  sources: { number: number; title: string; citation: string; url: string }[];
  web_citations: { title: string; url: string }[];
  /** How many citations the service took out because it could not verify them. */
  stripped: number;
}

/** One entry of the conversation. */
export interface CounselLineEntry {
  who: "you" | "counsel";
  text: string;
  /** It tells of a failure, which the counsel service need not hear about. */
  error?: boolean;
  meta?: CounselMeta;
}

function readMeta(meta: ReplyRecord): CounselMeta {
  return {
    jurisdiction: asText(meta.jurisdiction),
    sources: asList(meta.sources)
      .map(asRecord)
      .map(({ number, title, citation, url }, index) => ({
        number: asNumber(number) ?? index + 1,
        title: asText(title),
        citation: asText(citation),
        url: asText(url),
      })),
    web_citations: asList(meta.web_citations)
      .map(asRecord)
      .map(({ title, url }) => ({ title: asText(title), url: asText(url) })),
    stripped: asNumber(meta.stripped) ?? 0,
  };
}

/** Gives the records completed by each chunk; an empty line ends a record. */
function recordReader(): (chunk: string) => ReplyRecord[] {
  let unfinished = "";
  return (chunk) => {
    const records = (unfinished + chunk).split("\n\n");
    unfinished = records.pop() ?? "";
    // What isn't JSON, such as the line that ends the stream, says nothing.
    return records.filter((record) => record.startsWith("data:")).map((record) => parsedRecord(record.slice(5)));
  };
}

interface CounselQuestion {
  apiBase: string;
  token: string;
  question: string;
  earlier: readonly CounselLineEntry[];
  /** Gets the answer as it stands after each chunk, at first an empty one. */
  onAnswer: (answer: CounselLineEntry) => void;
}

/** Puts a question to the counsel line. Fails when the line can't be reached, breaks off or says nothing at all. */
export async function askCounsel({ apiBase, token, question, earlier, onAnswer }: CounselQuestion): Promise<void> {
  const history = earlier
    .filter(({ error }) => !error)
    .map(({ who, text }) => ({ role: who === "you" ? "user" : "assistant", content: text }));
  const reply = await fetchFromHouse("/legal/ask", { apiBase, token, body: { question, history }, repeatable: true });

  let text = "";
  let meta: CounselMeta | undefined;
  onAnswer({ who: "counsel", text });
  const readRecords = recordReader();
  for await (const chunk of textChunks(reply)) {
    for (const record of readRecords(chunk)) {
      text += asText(asRecord(record.delta).text);
      if (record.meta) meta = readMeta(asRecord(record.meta));
    }
    onAnswer({ who: "counsel", text });
  }
  if (!text && !meta) throw new Error("counsel said nothing");
  onAnswer({ who: "counsel", text, meta });
}
