import { DICTATION_WS_BUFFERED_MAX_BYTES } from "../dictationLimits";
import { type DictationFrame, readDictationFrame } from "./dictationFrames";

const PROTOCOL_VERSION = 1;

interface SocketEvents {
  onOpen: () => void;
  onFrame: (frame: DictationFrame) => void;
  /** Not told of a close that this side asked for. */
  onClose: (code: number) => void;
}

/** One connection. It signs in by itself, with its first frame. */
export interface DictationSocket {
  address: string;
  send(frame: object): void;
  /** Answers whether the line took the speech: late words are worth less than the next ones. */
  sendPcm(frame: PcmFrame): boolean;
  close(reason: string): void;
}

export type PcmFrame = ArrayBuffer | ArrayBufferView<ArrayBuffer>;

export function openDictationSocket(
  address: string,
  getToken: () => string,
  createWebSocket: (address: string) => WebSocket,
  { onOpen, onFrame, onClose }: SocketEvents,
): DictationSocket {
  const socket = createWebSocket(address);
  const listening = new AbortController();
  const { signal } = listening;
  const send = (frame: object) => socket.send(JSON.stringify(frame));

  const authenticate = () => {
    onOpen();
    if (!signal.aborted) send({ type: "auth", protocol_version: PROTOCOL_VERSION, token: getToken() });
  };
  socket.addEventListener("open", authenticate, { signal });
  socket.addEventListener("message", ({ data }) => onFrame(readDictationFrame(data)), { signal });
  socket.addEventListener("close", ({ code }) => onClose(code), { signal });

  return {
    address,
    send,
    sendPcm: (frame) => {
      if (socket.bufferedAmount > DICTATION_WS_BUFFERED_MAX_BYTES) return false;
      socket.send(frame);
      return true;
    },
    close: (reason) => {
      listening.abort();
      socket.close(1000, reason);
    },
  };
}
