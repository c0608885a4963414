import { asText, parsedRecord, type ReplyRecord } from "../../../session/requests/replyFields";

/** For tests: a room's signalling within the page. Everybody is let in, who has a session as a host; what is sent reaches whom it is meant for. */
export function standInSignalling() {
  const Real = window.WebSocket;
  const lines = new Set<Line>();
  let count = 0;

  class Line extends EventTarget {
    static readonly CONNECTING = 0;
    static readonly OPEN = 1;
    static readonly CLOSING = 2;
    static readonly CLOSED = 3;
    readyState = Line.CONNECTING;
    onopen?: () => void;
    onclose?: () => void;
    onerror?: () => void;
    onmessage?: (event: { data: string }) => void;
    id = "";
    name = "";
    isDead = false;

    constructor(readonly url: string) {
      super();
      setTimeout(() => {
        if (this.readyState !== Line.CONNECTING) return;
        if (isDown) return this.drop();
        this.readyState = Line.OPEN;
        this.onopen?.();
      });
    }

    tell(frame: ReplyRecord): void {
      const data = JSON.stringify(frame);
      setTimeout(() => this.readyState === Line.OPEN && this.onmessage?.({ data }));
    }

    send(text: string): void {
      if (this.isDead) return;
      const frame = parsedRecord(text);
      const others = [...lines].filter((line) => line !== this);
      if (frame.type === "join") {
        count += 1;
        this.id = `${frame.auth_token ? "host" : "peer"}-${count}`;
        this.name = asText(frame.user_name);
        lines.add(this);
        const peers = others.map(({ id, name }) => ({ peer_id: id, user_name: name }));
        this.tell({ type: "room_info", peer_id: this.id, peers });
        for (const line of others) line.tell({ type: "peer_joined", peer_id: this.id, user_name: this.name });
      } else if (frame.type !== "ping") {
        const meant = frame.target ? others.filter(({ id }) => id === frame.target) : others;
        for (const line of meant) line.tell({ ...frame, from: this.id, user_name: this.name });
      }
    }

    leave(): void {
      if (lines.delete(this)) for (const line of lines) line.tell({ type: "peer_left", peer_id: this.id });
    }

    drop(): void {
      if (this.readyState === Line.CLOSED) return;
      this.readyState = Line.CLOSED;
      this.leave();
      setTimeout(() => this.onclose?.());
    }

    close(): void {
      if (this.isDead) this.readyState = Line.CLOSING;
      else this.drop();
    }
  }

  let isDown = false;
  window.WebSocket = Line as unknown as typeof WebSocket;
  return {
    /** Cuts every line, as a House that is stopped does; while it is down, nobody comes back. */
    stop: () => {
      isDown = true;
      for (const line of [...lines]) line.drop();
    },
    startAgain: () => {
      isDown = false;
    },
    /** Nothing passes any more on somebody's line, which looks open to them. The others hear that they have left. */
    forget: (id: string) => {
      for (const line of [...lines].filter((each) => each.id === id)) {
        line.isDead = true;
        line.leave();
      }
    },
    tellAll: (frame: ReplyRecord) => {
      for (const line of lines) line.tell(frame);
    },
    end: () => {
      window.WebSocket = Real;
    },
  };
}
