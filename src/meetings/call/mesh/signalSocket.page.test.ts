import { afterEach, expect, test, vi } from "vitest";
import { openSignalSocket } from "./signalSocket";

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test("a line that stays down is tried eight times, ever more slowly, and again once the network is back", () => {
  vi.useFakeTimers();
  /** How long after the last failure each attempt was made. */
  const tried: number[] = [];
  let failedAt = Date.now();
  class DeadLine {
    static readonly CONNECTING = 0;
    static readonly OPEN = 1;
    readyState = 3;
    onerror?: () => void;
    onclose?: () => void;
    constructor() {
      tried.push(Date.now() - failedAt);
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
  const socket = openSignalSocket("wss://house.example", {
    hello: () => ({}),
    frame() {},
    opened() {},
    down,
    troubled,
  });
  vi.advanceTimersByTime(120_000);
  expect(tried).toEqual([0, 800, 1600, 3200, 6400, 8000, 8000, 8000, 8000]);
  expect(down.mock.calls.map(([willRetry]) => willRetry)).toEqual([...Array(8).fill(true), false]);
  expect(troubled).toHaveBeenCalledTimes(6);

  window.dispatchEvent(new Event("online"));
  expect(tried).toHaveLength(10);
  vi.advanceTimersByTime(800);
  expect(tried).toHaveLength(11);
  socket.close();
  vi.advanceTimersByTime(60_000);
  window.dispatchEvent(new Event("online"));
  expect(tried).toHaveLength(11);
});
