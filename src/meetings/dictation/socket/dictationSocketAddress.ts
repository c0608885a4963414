import { API_BASE_URL, absoluteApiBase } from "../../../shell/apiAddresses";

const DICTATION_WS_PATH = "/ws/voice/transcribe";

/** The back end's address for sockets. */
export function toWebSocketBase(apiBase: string = API_BASE_URL): string {
  const base = /^\s*wss?:/i.test(apiBase) ? apiBase.trim().replace(/\/+$/, "") : absoluteApiBase(apiBase);
  return base.replace(/^http/i, "ws");
}

/** Where speech is streamed to, below the back end's address. */
export const dictationWsUrl = (apiBase?: string): string => toWebSocketBase(apiBase) + DICTATION_WS_PATH;
