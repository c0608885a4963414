import { base64UrlToUint8Array } from "../../session/base64Url";
import type { HouseMode } from "../../session/houseMode";
import { asText, firstText, type ReplyRecord } from "../../session/requests/replyFields";

/** What the member or the House has said. */
export interface VoiceTranscriptEvent {
  who: "you" | "desk";
  role: "user" | "assistant";
  text: string;
}

/** What the House has done meanwhile, with all that its frame says. */
export interface VoiceToolEvent extends ReplyRecord {
  run_id: unknown;
  call_id: unknown;
  tool: unknown;
  web_results: unknown;
  market_data: unknown;
  result: unknown;
  opened_panel: unknown;
}

/** The House has recorded a mandate that the member spoke of. */
export interface VoiceMandateRecordedFrame extends ReplyRecord {
  message?: unknown;
  mandate_id?: unknown;
  record?: unknown;
}

declare module "../../shell/houseEvents" {
  interface HouseEvents {
    "zq:voice-mandate-recorded": VoiceMandateRecordedFrame;
  }
}

export type VoiceScope = "desk" | "workspace";

/** What a talk is about. */
export interface VoiceTopic {
  houseMode?: HouseMode;
  /** The House's conversation that it belongs to. */
  convId?: string | null;
  saveTranscript?: boolean;
  activeContext?: object;
  context?: object;
}

const DESK_VOICE_ROLES = ["staff", "mlro", "admin"];

/** The House's own people talk on a socket of their own. */
export const voiceScopeForRole = (role = "client", scope?: VoiceScope): VoiceScope =>
  scope ?? (DESK_VOICE_ROLES.includes(role.trim().toLowerCase()) ? "desk" : "workspace");

/** Browsers send no headers with a socket; where members talk, the first frame has the token. */
export const voiceSocketPath = (scope: VoiceScope, token: string) =>
  scope === "desk" ? `/voice/session?t=${encodeURIComponent(token)}` : "/workspace/voice/session";

/** The first frames, which say who is there and what the talk is about. */
export function openingFrames(scope: VoiceScope, token: string, topic: VoiceTopic): object[] {
  const { houseMode = "real_estate", convId = null, saveTranscript = false, activeContext, context } = topic;
  const auth = { type: "auth", protocol_version: 1, token };
  const talk = { conversation_id: convId, save_transcript: saveTranscript, mode: houseMode };
  const about = activeContext ?? context;
  if (scope === "workspace") return [{ ...auth, ...talk, conv_id: convId, ...(about && { context: about }) }];
  const start = { ...talk, ...(about && { active_context: about, context: about }) };
  return [
    { ...auth, ...start },
    { type: "start", ...start },
  ];
}

/** A frame of speech for a socket that takes text alone. */
export const pcmToBase64 = (frame: ArrayBuffer) => btoa(String.fromCharCode(...new Uint8Array(frame)));

/** The speech inside a text; none when it is broken. */
export function base64ToArrayBuffer(text: unknown): ArrayBuffer {
  try {
    return base64UrlToUint8Array(asText(text)).buffer;
  } catch {
    return new ArrayBuffer(0);
  }
}

export function readTranscript(frame: ReplyRecord): VoiceTranscriptEvent {
  const speaker = firstText(frame, "who", "role").trim().toLowerCase();
  const isMember = speaker === "user" || speaker === "you";
  return { who: isMember ? "you" : "desk", role: isMember ? "user" : "assistant", text: asText(frame.text) };
}

export function readTool(frame: ReplyRecord): VoiceToolEvent {
  const first = (...names: string[]) => names.map((name) => frame[name]).find(Boolean) ?? null;
  return {
    run_id: first("run_id", "id"),
    call_id: first("call_id"),
    tool: first("tool", "name"),
    web_results: first("web_results", "results"),
    market_data: first("market_data"),
    result: first("result", "data"),
    opened_panel: first("opened_panel", "panel"),
    ...frame,
  };
}
