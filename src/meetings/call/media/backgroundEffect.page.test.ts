/*
 * Checks which video track a call sends as backgrounds come, go or fail, using the real call state
 * and media code with a mocked createVideoEffects. Every test starts with a new call whose camera
 * track already goes out. Effects start after a dynamic import, so the tests wait for their
 * outcome.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createVideoEffects } from "../../effects/videoEffects";
import { LOCAL_SCREEN_ID, type RoomTransport } from "../callRecords";
import { type CallSession, newCall, showParticipant } from "../session/callState";
import { teardownCall } from "../session/endCall";
import { applyBackgroundEffect, selectBackgroundMode } from "./backgroundEffect";
import { replaceOutgoingVideo } from "./outgoingMedia";

vi.mock(import("../../effects/videoEffects"), { spy: true });

/**
 * A canvas gives a real track without a camera or a permission.
 */
const picture = () => document.createElement("canvas").captureStream().getVideoTracks()[0] as MediaStreamTrack;

let call: CallSession;
let blurred: MediaStreamTrack;
const stop = vi.fn();
beforeEach(() => {
  blurred = picture();
  vi.mocked(createVideoEffects).mockImplementation(() => ({
    outputTrack: blurred,
    stop,
    retry: () => {},
    status: () => "ready",
  }));
  call = newCall({ roomId: "villas", token: "t", userName: "Layla" }, "ck_12345678");
  call.media.camera = picture();
  replaceOutgoingVideo(call, call.media.camera);
});
// Teardown comes before the reset: it may call `stop`, and that call would otherwise count in the
// next test, which expects exactly one.
afterEach(() => {
  teardownCall(call);
  vi.resetAllMocks();
});

test("a hosted room carries a shared screen beside the member, whose new background is sent; among peers it waits", async () => {
  const screen = picture();
  replaceOutgoingVideo(call, screen);
  call.change({ sharing: true });
  applyBackgroundEffect(call, "blur", 0);
  await vi.waitFor(() => expect(call.media.effects).toBeDefined());
  expect(call.media.outgoing).toBe(screen);

  const replaceCameraTrack = vi.fn(async () => {});
  call.room = { replaceCameraTrack, disconnect: () => {} } as Partial<RoomTransport> as RoomTransport;
  showParticipant(call, LOCAL_SCREEN_ID, { screen: true });
  // Running effects aren't started twice, so "none" has to end them before "blur" can start new
  // ones with the room in place.
  applyBackgroundEffect(call, "none", 0);
  applyBackgroundEffect(call, "blur", 0);
  await vi.waitFor(() => expect(replaceCameraTrack).toHaveBeenLastCalledWith(blurred));
});

test("a call that ends takes its background along, and one without a camera doesn't prepare any", async () => {
  applyBackgroundEffect(call, "blur", 0);
  await vi.waitFor(() => expect(call.media.outgoing).toBe(blurred));
  teardownCall(call);
  expect(stop).toHaveBeenCalledOnce();
  // With a camera still there, this would leave the "Preparing" note standing.
  selectBackgroundMode(call, "library-dusk");
  expect(call.state.get().backgroundNote).toBe("");
});

test("where the browser has no effects, the camera is sent and the panel says why", async () => {
  vi.mocked(createVideoEffects).mockImplementation(() => {
    throw new Error("no");
  });
  const { camera } = call.media;
  // Cleared first, or the camera would be outgoing already and the last check would prove nothing.
  replaceOutgoingVideo(call, undefined);
  applyBackgroundEffect(call, "blur", 0);
  await vi.waitFor(() => expect(call.state.get().backgroundNote).toBe("Effects aren't supported in this browser."));
  expect(call.media.outgoing).toBe(camera);
});
