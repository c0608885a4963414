import { afterEach, expect, test, vi } from "vitest";
import { openSignalSocket } from "./signalSocket";

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** Lines that no House answers, and how long after the last failure each was tried. */
function deadLines() {
  vi.useFakeTimers();
  const tried: number[] = [];
  let failedAt = Date.now();
  class DeadLine {
    static readonly CONNECTING = 0;
    static readonly OPEN = 1;
    /**
     * Closed from the start, so that "online" leads to a new attempt: an open or connecting line
     * would be left alone.
     */
    readyState = 3;
    onerror?: () => void;
    onclose?: () => void;
    constructor() {
      tried.push(Date.now() - failedAt);
      // Fails only after the constructor has returned, because the handlers are assigned after
      // that.
      setTimeout(() => {
        failedAt = Date.now();
        this.onerror?.();
        this.onclose?.();
      }, 0);
    }
    close(): void {}
  }
  vi.stubGlobal("WebSocket", DeadLine);
  const down = vi.fn();
  const troubled = vi.fn();
  const open = (isMissed: () => boolean) =>
    openSignalSocket("wss://house.example", { hello: () => ({}), frame() {}, opened() {}, isMissed, down, troubled });
  return { tried, down, troubled, open };
}

test("a line that stays down is tried eight times, ever more slowly, and again once the network is back", () => {
  const { tried, down, troubled, open } = deadLines();
  const socket = open(() => false);
  vi.advanceTimersByTime(120_000);
  // The wait is 800 * 2 ** retries, capped at 8000: the fifth would be 12800. The leading 0 is the
  // first attempt, which waits for nothing.
  expect(tried).toEqual([0, 800, 1600, 3200, 6400, 8000, 8000, 8000, 8000]);
  expect(down.mock.calls.map(([willRetry]) => willRetry)).toEqual([...Array(8).fill(true), false]);
  // Errors count from the fourth failure on, when `retries` is 3, up to the ninth, when it is 8.
  expect(troubled).toHaveBeenCalledTimes(6);

  window.dispatchEvent(new Event("online"));
  expect(tried).toHaveLength(10);
  // Coming back has set the count to zero, so the next wait is 800 again.
  vi.advanceTimersByTime(800);
  expect(tried).toHaveLength(11);
  socket.close();
  vi.advanceTimersByTime(60_000);
  window.dispatchEvent(new Event("online"));
  expect(tried).toHaveLength(11);
});

test("while others are still connected, a line that has given up is tried on every eight seconds", () => {
  const { tried, down, open } = deadLines();
  let isMissed = true;
  const socket = open(() => isMissed);
  vi.advanceTimersByTime(120_000);
  expect(down.mock.calls.map(([willRetry]) => willRetry).indexOf(false)).toBe(8);
  expect(tried.length).toBeGreaterThan(15);
  expect(new Set(tried.slice(9))).toEqual(new Set([8000]));
  isMissed = false;
  // The attempt already scheduled still runs; its failure then finds nobody missed and schedules
  // no other.
  vi.advanceTimersByTime(8000);
  const { length } = tried;
  vi.advanceTimersByTime(60_000);
  expect(tried).toHaveLength(length);
  socket.close();
});

test("a line that looks open is replaced at once; what the old one still says counts for nothing", () => {
  const opened: StandIn[] = [];
  class StandIn {
    static readonly CONNECTING = 0;
    static readonly OPEN = 1;
    readyState = 1;
    sent: string[] = [];
    onopen = () => {};
    onerror = () => {};
    onclose = () => {};
    onmessage = (_: { data: string }) => {};
    constructor() {
      opened.push(this);
    }
    send(text: string): void {
      this.sent.push(text);
    }
    close(): void {
      // Closing, not closed: `renew` mustn't wait for `onclose` before it connects.
      this.readyState = 2;
    }
  }
  vi.stubGlobal("WebSocket", StandIn);
  const frame = vi.fn();
  const down = vi.fn();
  const rest = { opened() {}, isMissed: () => false, troubled() {} };
  const line = openSignalSocket("wss://house.example", { hello: () => ({ type: "join" }), frame, down, ...rest });
  opened[0]?.onopen();
  window.dispatchEvent(new Event("online"));
  expect(opened).toHaveLength(1);

  line.renew();
  const [old, current] = opened;
  current?.onopen();
  old?.onmessage({ data: '{"type":"peer_left"}' });
  old?.onclose();
  line.send({ type: "offer" });
  expect(old?.sent).toHaveLength(1);
  expect(current?.sent).toEqual(['{"type":"join"}', '{"type":"offer"}']);
  expect(frame).not.toHaveBeenCalled();
  // The one call comes from `renew` itself; the old line's late `onclose` adds none.
  expect(down.mock.calls).toEqual([[true]]);
  expect(opened).toHaveLength(2);
  line.close();
});
