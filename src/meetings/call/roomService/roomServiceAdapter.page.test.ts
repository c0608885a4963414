import { expect, test, vi } from "vitest";
import { pause } from "../../../shell/pause";
import { createHostedRoom } from "./roomServiceAdapter";

test("a microphone that is off stays off when a hosted room takes it over", async () => {
  const [track] = (await navigator.mediaDevices.getUserMedia({ audio: true })).getAudioTracks();
  if (!track) throw new Error("There is no microphone");
  track.enabled = false;
  const listeners = { joined: vi.fn(), left: vi.fn(), trackAdded: vi.fn(), trackRemoved: vi.fn(), switched: vi.fn() };
  const room = createHostedRoom({ ...listeners, status: vi.fn(), quality: vi.fn(), speakers: vi.fn(), data: vi.fn() });
  void room.publish(track, "microphone").catch(() => {});
  await pause(100);
  expect(track.enabled).toBe(false);
  track.stop();
});
