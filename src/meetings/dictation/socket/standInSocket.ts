import { vi } from "vitest";
import { parsedRecord, type ReplyRecord } from "../../../session/replyFields";

/** The House's end of a dictation socket, in a test's hands. */
export class StandInSocket extends EventTarget {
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

  close(_code: number, reason: string) {
    this.closedWith = reason;
  }

  say(frame: object) {
    this.dispatchEvent(new MessageEvent("message", { data: JSON.stringify(frame) }));
  }

  /** Opens, and takes the token. */
  accept() {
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
