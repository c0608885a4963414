import type { AiStreamRequest } from "../../chat/stream/aiStreamTypes";
import { eventLineReader } from "../../chat/stream/eventLines";
import type { TextUpdate } from "../../session/keptText/useKeptText";
import { fetchFromHouse } from "../../session/requests/askHouse";
import { asRecord, asText } from "../../session/requests/replyFields";
import { textChunks } from "../../session/requests/textChunks";
import { readAsDataUrl } from "../../vault/filing/pickedFiles";

const TRANSCRIPTION_LIMIT_MS = 15_000;

interface TranscriptionOptions {
  signal?: AbortSignal;
  apiBase?: string;
  timeoutMs?: number;
}

interface Transcription {
  /** Whether there are any words. */
  ok: boolean;
  transcript: string;
  /** The member called it off. */
  aborted?: true;
}

function requestBody(mediaType: string, data: string): AiStreamRequest {
  const text =
    "Transcribe the following speech recording verbatim. Output only the spoken words and punctuation. Do not include introductory notes, markdown, or quotation marks.";
  return {
    purpose: "transcribe",
    messages: [
      {
        role: "user",
        content: [
          { type: "text", text },
          { type: "audio", source: { type: "base64", media_type: mediaType, data } },
        ],
      },
    ],
    system: "You are a fast, verbatim speech-to-text transcription engine. Output only the transcribed speech.",
    stream: true,
    tools: false,
  };
}

/** All the text of the answer. Unlike a reply it is read to the end of the connection, and an error in it counts. */
async function readTranscript(reply: Response): Promise<string> {
  const readLines = eventLineReader();
  let transcript = "";
  for await (const chunk of textChunks(reply)) {
    for (const line of readLines(chunk)) {
      if (line === "done") continue;
      const { delta, error } = line.event;
      if (error) throw new Error(asText(asRecord(error).message) || "Transcription failed");
      transcript += asText(delta) || asText(asRecord(delta).text);
    }
  }
  return transcript.trim();
}

/**
 * Has the House put a recording into words, and adds them to the end of a text if one is given. Fails also when the
 * House takes too long; only the caller's own signal calls it off.
 */
export async function transcribeAudioBlob(
  recording: Blob,
  setText?: (update: TextUpdate) => void,
  { signal, apiBase, timeoutMs = TRANSCRIPTION_LIMIT_MS }: TranscriptionOptions = {},
): Promise<Transcription> {
  const limit = AbortSignal.timeout(timeoutMs);
  try {
    const mediaType = recording.type.replace(/;.*/, "").trim() || "audio/webm";
    const data = (await readAsDataUrl(recording)).replace(/^.*,/, "");
    const reply = await fetchFromHouse("/ai/stream", {
      body: requestBody(mediaType, data),
      signal: signal ? AbortSignal.any([signal, limit]) : limit,
      apiBase,
      repeatable: true,
    });
    const transcript = await readTranscript(reply);
    if (transcript) setText?.((text) => [text.trim(), transcript].filter(Boolean).join(" "));
    return { ok: transcript !== "", transcript };
  } catch (failure) {
    if (signal?.aborted) return { ok: false, aborted: true, transcript: "" };
    console.error("[transcribeAudioBlob] error:", failure);
    throw failure;
  }
}
