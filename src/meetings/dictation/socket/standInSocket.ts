import { vi } from "vitest";
import { parsedRecord, type ReplyRecord } from "../../../session/requests/replyFields";

/** The House's end of a socket that takes speech, in a test's hands. */
export class StandInSocket extends EventTarget {
  static OPEN = 1;
  readyState = 0;
  bufferedAmount = 0;
  /** What the page has sent, a frame of speech as its number of bytes. */
  sent: (ReplyRecord | number)[] = [];
  closedWith: string | undefined;

  constructor(readonly address: string) {
    super();
  }

  send(data: string | ArrayBuffer) {
    this.sent.push(typeof data === "string" ? parsedRecord(data) : data.byteLength);
  }

  close(_code: number, reason = "") {
    this.closedWith = reason;
  }

  /** A frame, or sound. */
  say(said: object | ArrayBuffer) {
    const data = said instanceof ArrayBuffer ? said : JSON.stringify(said);
    this.dispatchEvent(new MessageEvent("message", { data }));
  }

  /** Opens, and takes the token. */
  accept() {
    this.readyState = StandInSocket.OPEN;
    this.dispatchEvent(new Event("open"));
    this.say({ type: "ready" });
  }

  breakOff(code = 1006) {
    this.dispatchEvent(new CloseEvent("close", { code }));
  }

  /** The kinds of frames sent so far. */
  kinds() {
    return this.sent.map((frame) => (typeof frame === "number" ? frame : frame.type));
  }
}

/** Takes every socket that the page opens from now on, newest last. */
export function standInSockets(): StandInSocket[] {
  const sockets: StandInSocket[] = [];
  vi.stubGlobal(
    "WebSocket",
    class extends StandInSocket {
      constructor(address: string) {
        super(address);
        sockets.push(this);
      }
    },
  );
  return sockets;
}
