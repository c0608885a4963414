import { asText, parsedRecord, type ReplyRecord } from "../../../session/requests/replyFields";
import { steadily } from "../../../shell/steadily";

const LONGEST_WAIT_MS = 8000;
const MOST_RETRIES = 8;
const PING_MS = 15_000;
/** A line that doesn't come back after so many attempts is worth a word. */
const QUIET_RETRIES = 2;

interface Handlers {
  /** What each opening begins with. */
  hello: () => object;
  frame: (frame: ReplyRecord) => void;
  opened: () => void;
  /** Somebody would still be heard or told something: then it goes on trying, though it has given up. */
  isMissed: () => boolean;
  /** It went down and will try again, or has given up. */
  down: (willRetry: boolean) => void;
  /** It doesn't come back, though it goes on trying. */
  troubled: () => void;
}

export interface SignalSocket {
  /** Dropped while the line is down. */
  send: (frame: object) => void;
  /** Takes the place of a line that looks open, and says anew who is there. */
  renew: () => void;
  close: () => void;
}

/** A room's signalling line. It comes back by itself, at once when the network does, until it is closed. */
export function openSignalSocket(
  address: string,
  { hello, frame, opened, isMissed, down, troubled }: Handlers,
): SignalSocket {
  let socket: WebSocket;
  let retries = 0;
  let isClosed = false;
  let stopPing = () => {};
  let retry: ReturnType<typeof setTimeout> | undefined;

  const send = (message: object) => {
    if (socket.readyState === WebSocket.OPEN) socket.send(JSON.stringify(message));
  };

  function connect(): void {
    const own = new WebSocket(address);
    socket = own;
    own.onopen = () => {
      if (socket !== own) return;
      retries = 0;
      opened();
      send(hello());
      // Whoever waits at a room's door may well look at another tab meanwhile.
      stopPing = steadily(PING_MS, () => send({ type: "ping", ts: Date.now() }));
    };
    own.onmessage = ({ data }) => {
      if (socket === own && !isClosed) frame(parsedRecord(asText(data)));
    };
    own.onerror = () => {
      if (socket === own && !isClosed && retries > QUIET_RETRIES) troubled();
    };
    own.onclose = () => {
      // One that has been replaced.
      if (socket !== own) return;
      stopPing();
      if (isClosed) return;
      const willRetry = retries < MOST_RETRIES;
      if (willRetry || isMissed()) {
        retry = setTimeout(connect, Math.min(800 * 2 ** retries, LONGEST_WAIT_MS));
        retries += 1;
      }
      down(willRetry);
    };
  }

  const comeBack = () => {
    if (socket.readyState === WebSocket.OPEN || socket.readyState === WebSocket.CONNECTING) return;
    clearTimeout(retry);
    stopPing();
    retries = 0;
    connect();
  };

  connect();
  window.addEventListener("online", comeBack);
  return {
    send,
    renew: () => {
      if (socket.readyState !== WebSocket.OPEN) return;
      // A dead one takes up to minutes to say that it has closed.
      socket.close();
      down(true);
      comeBack();
    },
    close: () => {
      isClosed = true;
      window.removeEventListener("online", comeBack);
      clearTimeout(retry);
      stopPing();
      socket.close();
    },
  };
}
