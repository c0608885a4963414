import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { storeToken } from "../../../session/sessionStore";
import { standInHouse } from "../../../session/standInHouse";
import { raise } from "../../../shell/houseEvents";
import { switchMicrophone, toggleCamera, toggleMicrophone } from "../media/callMedia";
import { replaceOutgoingVideo } from "../media/outgoingMedia";
import { standInSignalling } from "../mesh/standInSignalling";
import { refreshWaitingList } from "../moderation/hostModeration";
import { subscribeMeetingData } from "../moderation/meetingData";
import { sendMeetingData } from "../moderation/sendMeetingData";
import { startCall } from "./callSession";
import type { CallSession, CallWish } from "./callState";
import { leaveCall, teardownCall } from "./endCall";

let signalling: ReturnType<typeof standInSignalling>;
/**
 * Filled by `call` alone: a session begun in another way would outlive its test.
 */
let calls: CallSession[] = [];
beforeEach(() => {
  storeToken("");
  standInHouse();
  signalling = standInSignalling();
  // Three pictures in full size, each sent twice, keep a small machine busy.
  const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
  const video = { width: 160, height: 120, frameRate: 10 };
  // `open` was bound before this spy, so the mock doesn't call itself. Only a wish that asks for
  // video gets the small format; `video: false` stays as it is, and audio passes through
  // untouched.
  vi.spyOn(navigator.mediaDevices, "getUserMedia").mockImplementation((wish = {}) =>
    open({ ...wish, ...(wish.video && { video }) }),
  );
});
afterEach(() => {
  for (const call of calls) teardownCall(call);
  calls = [];
  signalling.end();
  // Two tests fake the timers and don't put them back themselves, so it is done here, also when
  // they fail.
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

function call(userName: string, wish: Partial<CallWish> = {}): CallSession {
  const begun = startCall({ roomId: "room", token: "t", userName, ...wish });
  calls.push(begun);
  return begun;
}

/**
 * A Map keeps the order of insertion and a changed entry keeps its place, so `at(-1)` is whoever
 * was added last.
 */
const others = (own: CallSession) => [...own.state.get().participants.values()];
/**
 * Also waits for a call that is coming back, since it is "in" again only afterwards. Called while
 * the status still reads "in", it returns at once.
 */
const isIn = (own: CallSession) => vi.waitFor(() => expect(own.state.get().status).toBe("in"));

/** Waits until so many pictures and sounds of a participant come in for real. */
async function receives(own: CallSession, name: string): Promise<void> {
  const video = document.createElement("video");
  // Browsers let a muted element play without a click; with sound, `play` could be refused.
  video.muted = true;
  await vi.waitFor(async () => {
    const stream = others(own).find((other) => other.name === name)?.stream;
    expect(stream?.getAudioTracks()).toHaveLength(1);
    // Set only when the stream is another one: each assignment loads the element anew, and a retry
    // would begin from nothing.
    if (video.srcObject !== stream) video.srcObject = stream ?? null;
    await video.play();
    // A track can be there and carry nothing, so frames are counted twice, 200 ms apart. At the 10
    // frames a second asked for, about two should have been added; if none were, `waitFor` tries
    // the whole step again.
    const { totalVideoFrames } = video.getVideoPlaybackQuality();
    await new Promise((resolve) => setTimeout(resolve, 200));
    expect(video.getVideoPlaybackQuality().totalVideoFrames).toBeGreaterThan(totalVideoFrames);
  });
  video.srcObject = null;
}

test("three see and hear each other, also who comes without devices and turns a camera on later", async () => {
  const layla = call("Layla");
  await isIn(layla);
  const nadia = call("Nadia");
  await isIn(nadia);
  await receives(layla, "Nadia");
  await receives(nadia, "Layla");

  // Rejects both attempts of `openDevices`, with the camera and without it, so the guest comes in
  // with an empty stream, muted and with the camera off.
  const devices = vi.spyOn(navigator.mediaDevices, "getUserMedia").mockRejectedValue(new Error("none"));
  const guest = call("");
  await isIn(guest);
  expect(guest.state.get()).toMatchObject({
    muted: true,
    camOff: true,
    notice: expect.stringMatching(/listen & view/),
  });
  await vi.waitFor(() => expect(others(layla).at(-1)).toMatchObject({ name: "Guest", muted: true, camOff: true }));
  await receives(guest, "Layla");
  // Must come before the microphone is switched on, for that asks the browser for a device again.
  devices.mockRestore();

  toggleMicrophone(guest);
  await vi.waitFor(() => expect(others(layla).at(-1)).toMatchObject({ muted: false }));
  expect(guest.media.local.getAudioTracks()).toMatchObject([{ enabled: true, readyState: "live" }]);
  expect(guest.state.get().notice).toBe("");
  // The track comes straight from the browser and skips `toggleCamera`: what is tested is that a
  // picture reaches members whose connections were made while the guest had none.
  const [camera] = (await navigator.mediaDevices.getUserMedia({ video: true })).getVideoTracks();
  replaceOutgoingVideo(guest, camera);
  await receives(nadia, "Guest");
});

test("after the House was away for a moment everybody has the others once", async () => {
  const all = [call("Layla"), call("Nadia"), call("Omar")];
  for (const each of all) await isIn(each);
  // Everybody must have both others before the line is cut, or the count after the return would
  // prove nothing.
  await vi.waitFor(() => expect(all.map((each) => others(each).length)).toEqual([2, 2, 2]));
  signalling.stop();
  await vi.waitFor(() => expect(all.map(({ state }) => state.get().status)).toEqual(Array(3).fill("reconnecting")));
  // Written while all three are reconnecting. It has to arrive once they are back, once for each
  // of the two others, and the sender's own chat stays empty.
  if (all[0]) sendMeetingData(all[0], { kind: "chat", text: "Are you there?" });
  signalling.startAgain();
  for (const each of all) await isIn(each);
  // Exactly two each: entries left over from before the break would make it more.
  await vi.waitFor(() => expect(all.map((each) => others(each).length)).toEqual([2, 2, 2]));
  // A ring, so that each of the three both receives from one member and is received by another.
  for (const [own, name] of [
    [0, "Omar"],
    [1, "Layla"],
    [2, "Nadia"],
  ] as const) {
    const each = all[own];
    if (each) await receives(each, name);
  }
  const read = () => all.map(({ state }) => state.get().chat.map(({ text }) => text));
  await vi.waitFor(() => expect(read()).toEqual([[], ["Are you there?"], ["Are you there?"]]));
});

test("nobody writes under another's name", async () => {
  const layla = call("Layla");
  await isIn(layla);
  const omar = call("Omar");
  await isIn(omar);
  await vi.waitFor(() => expect(others(layla)).toHaveLength(1));
  const heard = vi.fn();
  subscribeMeetingData(layla, heard);
  sendMeetingData(omar, { kind: "chat", speaker: "Host", by: "Host", text: " Sign here " });
  // The sender claims a host's id in `from`, but he joined as an ordinary member, so Layla must
  // not be muted by it.
  sendMeetingData(omar, { kind: "host_moderation", action: "mute_all", from: "host-1" });
  await vi.waitFor(() => expect(layla.state.get().chat).toMatchObject([{ speaker: "Omar", text: "Sign here" }]));
  // Both messages must have been heard before `muted` is read; otherwise the check could pass just
  // because the second was still on its way.
  await vi.waitFor(() => expect(heard).toHaveBeenCalledTimes(2));
  expect(layla.state.get().muted).toBe(false);
});

test("a book in the place of a name stops nobody's page, neither from the door nor in the room", async () => {
  // Six characters, 100,000 times: a name of 600,000 characters.
  const book = "Nadia ".repeat(100_000);
  const waiting = [{ user_name: book, client_key: "c", peer_id: "p" }];
  // The same name comes in two ways: from the House's waiting list here, and from a member who
  // joins with it below.
  standInHouse({ "GET /meetings/room/room/waiting": { waiting }, "GET /meetings/room/me?t=t": { can_moderate: true } });
  const layla = call("Layla");
  await isIn(layla);
  await isIn(call(book));
  await vi.waitFor(() => expect(layla.state.get().rights.can_moderate).toBe(true));
  await refreshWaitingList(layla);
  await vi.waitFor(() => expect(others(layla)).toHaveLength(1));
  const names = [others(layla)[0]?.name, layla.state.get().waiting[0]?.user_name];
  // Whole repetitions, at most five characters of one that was cut, and an ellipsis. The length
  // below is that of both names joined by a comma.
  for (const name of names) expect(name).toMatch(/^(Nadia ?)+.{0,5}…$/);
  expect(String(names).length).toBeLessThan(500);
});

test("who leaves is unseen and unheard at once, though a save takes its time", async () => {
  const layla = call("Layla");
  await isIn(layla);
  const nadia = call("Nadia");
  await isIn(nadia);
  await receives(nadia, "Layla");
  // Kept from before, so that their state can be read whatever leaving does to the call's media.
  const tracks = layla.media.local.getTracks();
  let saved = (_failure: string) => {};
  layla.saves.add(
    () =>
      new Promise((resolve) => {
        // The save stays open until the test calls `saved`, which makes the time between leaving
        // and having left visible.
        saved = resolve;
      }),
  );
  // Not awaited yet: the promise waits for the save, which is finished only further down. The next
  // line runs without a pause, so the microphone and camera must have been stopped within the call
  // itself.
  const left = leaveCall(layla);
  expect(tracks.map(({ readyState }) => readyState)).toEqual(["ended", "ended"]);
  await vi.waitFor(() => expect(others(nadia)).toEqual([]));
  // Nadia no longer sees her, yet the status changes only after the save is done.
  expect(layla.state.get().status).toBe("in");
  saved("");
  await left;
  expect(layla.state.get().status).toBe("left");
});

test.each([
  ["is removed", "ended", { type: "host_moderation", action: "remove_peer", by: "Nadia" }, /Nadia/],
  ["comes back to a meeting that has ended", "error", { type: "error", message: "It has ended." }, /ended/],
])("who %s is seen and heard by nobody, reads why, and doesn't come back", async (_who, status, frame, reason) => {
  const layla = call("Layla");
  await isIn(layla);
  const nadia = call("Nadia");
  await isIn(nadia);
  await receives(nadia, "Layla");
  const tracks = layla.media.local.getTracks();
  // Everybody is sent the frame; `target_peer` says whom it is meant for.
  signalling.tellAll({ ...frame, target_peer: layla.state.get().ownId });
  await vi.waitFor(() => expect(layla.state.get()).toMatchObject({ status, notice: expect.stringMatching(reason) }));
  expect(tracks.map(({ readyState }) => readyState)).toEqual(["ended", "ended"]);
  expect(others(layla)).toEqual([]);
  // This event brings a living call back to its room, as another test shows. Here 300 ms pass
  // after it, and the final status must still stand.
  window.dispatchEvent(new Event("online"));
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(layla.state.get().status).toBe(status);
});

test("who mutes themselves while the browser still asks for the devices is never heard", async () => {
  const layla = call("Layla");
  // The devices are still being opened, so there is no track to switch off yet. Only the state
  // turns to muted, and `connect` applies it to the track once it comes: `enabled` becomes
  // `!muted`, which is false.
  toggleMicrophone(layla);
  await isIn(layla);
  expect(layla.state.get().muted).toBe(true);
  expect(layla.media.local.getAudioTracks()).toMatchObject([{ enabled: false }]);
});

test("who loses their microphone or camera reads it, is shown without it, and takes the next one", async () => {
  const layla = call("Layla");
  await isIn(layla);
  const nadia = call("Nadia");
  await isIn(nadia);
  await receives(nadia, "Layla");
  // `toMatchObject` with an array of one also demands that Layla is there once and nobody else is.
  const seesLayla = (shown: object) => vi.waitFor(() => expect(others(nadia)).toMatchObject([shown]));
  /** As the browser does when a device is pulled out, or this page may no longer use it. */
  const lose = (track?: MediaStreamTrack) => {
    track?.stop();
    // A track stopped by a script fires no "ended" event, so it is sent by hand.
    track?.dispatchEvent(new Event("ended"));
  };
  // A function, because each return of the microphone puts another track in the place of the lost
  // one.
  const microphone = () => layla.media.local.getAudioTracks()[0];

  // The first one, and one that is taken later.
  for (let times = 0; times < 2; times += 1) {
    // The first round loses the track that `connect` watches, the second the one that
    // `toggleMicrophone` took; the second fails if a later track isn't watched.
    lose(microphone());
    expect(layla.state.get()).toMatchObject({ muted: true, line: expect.stringMatching(/microphone/) });
    await seesLayla({ muted: true });
    toggleMicrophone(layla);
    await seesLayla({ muted: false });
    expect(microphone()).toMatchObject({ enabled: true, readyState: "live" });
    expect(layla.state.get().line).toBe("");
  }
  const former = microphone();
  // Switching to the same device still gives up the former track. When that one ends afterwards,
  // it is no longer the member's microphone and must not mute them.
  await switchMicrophone(layla, former?.getSettings().deviceId ?? "");
  lose(former);
  expect(layla.state.get().muted).toBe(false);

  lose(layla.media.camera);
  expect(layla.state.get()).toMatchObject({ camOff: true, line: expect.stringMatching(/camera/) });
  await seesLayla({ camOff: true });
  await toggleCamera(layla);
  await seesLayla({ camOff: false });
  expect(layla.state.get().line).toBe("");
  await receives(nadia, "Layla");

  // A camera with a microphone in it goes as a whole.
  lose(microphone());
  lose(layla.media.camera);
  expect(layla.state.get().line).toMatch(/microphone.*camera/);
  await toggleCamera(layla);
  // Exactly two sentences, about the microphone and how to get it back: the part about the camera
  // has gone with its return, the rest has stayed.
  expect(layla.state.get().line).toMatch(/^Your microphone[^.]*\. UNMUTE[^.]*\.$/);
});

test("a host who came without their session is the host again once they have signed in", async () => {
  standInHouse({ "GET /meetings/room/me?t=t": { can_moderate: true } });
  const layla = call("Layla");
  await isIn(layla);
  expect(layla.state.get().ownId).toMatch(/^peer-/);
  storeToken("renewed");
  // Goes through the listener that `startCall` set up. The cast lets the event carry an empty
  // `me`.
  raise("zq:session-restored", { token: "renewed", me: {} } as never);
  await vi.waitFor(() => expect(layla.state.get().ownId).toMatch(/^host-/));
  // The new id can show before the return is complete, so the status is waited for as well.
  await isIn(layla);
});

/** Connections that fail on command: by itself a browser takes half a minute to notice. */
function breakableConnections() {
  const made: Breakable[] = [];
  let areBroken = false;
  class Breakable extends RTCPeerConnection {
    /**
     * Read when the connection is made: `breakNext` marks those that come after it and leaves the
     * earlier ones as they are.
     */
    isBroken = areBroken;
    constructor(settings?: RTCConfiguration) {
      super(settings);
      made.push(this);
    }
    /**
     * The real connection goes on underneath; only what is read here says "failed". `fail`
     * therefore sends the event too, or nobody would look.
     */
    override get connectionState(): RTCPeerConnectionState {
      return this.isBroken ? "failed" : super.connectionState;
    }
    fail(): void {
      this.isBroken = true;
      this.dispatchEvent(new Event("connectionstatechange"));
    }
  }
  // Has to happen before the calls begin, for connections made earlier are of the browser's own
  // class and can't be found or broken.
  vi.stubGlobal("RTCPeerConnection", Breakable);
  return {
    /** To the others, in the order in which they came. */
    of: ({ media }: CallSession) =>
      made.filter((each) => each.getSenders().some(({ track }) => track && track === media.local.getAudioTracks()[0])),
    // There is no way back within a test. As all calls share the global, both ends of a later
    // connection are broken.
    breakNext: () => {
      areBroken = true;
    },
  };
}

/** Whoever comes back to the room has another id. */
const idsOf = (all: readonly CallSession[]) => all.map(({ state }) => state.get().ownId);

async function threeInCall(): Promise<readonly [CallSession, CallSession, CallSession]> {
  const layla = call("Layla");
  await isIn(layla);
  const nadia = call("Nadia");
  await isIn(nadia);
  // One comes in after the other, each waited for, so that the order of their connections is known
  // to the tests that pick one by its index.
  await receives(layla, "Nadia");
  const omar = call("Omar");
  await isIn(omar);
  await receives(layla, "Omar");
  await receives(nadia, "Omar");
  return [layla, nadia, omar];
}

test("who changes to another network comes back to the others, though their line looks open", async () => {
  const connections = breakableConnections();
  const [layla, nadia, omar] = await threeInCall();
  const before = idsOf([nadia, omar]);
  // The signalling drops Layla without telling her: the others lose her, while her own status
  // still says "in".
  signalling.forget(layla.state.get().ownId);
  await vi.waitFor(() => expect([nadia, omar].map((each) => others(each).length)).toEqual([1, 1]));
  // Only these two are faked, so the media run on in real time. `waitFor` moves the fake clock
  // along as it polls, and the pause in `receives` still ends.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  for (const connection of connections.of(layla)) connection.fail();
  window.dispatchEvent(new Event("online"));
  // After 9,000 ms she must still be waiting for an answer; the 1,000 ms below complete the ten
  // seconds after which she comes back.
  vi.advanceTimersByTime(9000);
  expect(layla.state.get().status).toBe("in");
  vi.advanceTimersByTime(1000);
  await isIn(layla);
  await receives(layla, "Omar");
  await receives(nadia, "Layla");
  expect([layla, nadia, omar].map((each) => others(each).length)).toEqual([2, 2, 2]);
  // Layla alone joined again; the two others kept their places.
  expect(idsOf([nadia, omar])).toEqual(before);
});

test("a call goes on undisturbed, though one can't be reached any more, and one never could", async () => {
  const connections = breakableConnections();
  const three = await threeInCall();
  const [layla, , omar] = three;
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  connections.breakNext();
  const sara = call("Sara");
  await isIn(sara);
  // Sara is in the room although none of her three connections works: they count as poor, not as a
  // reason to leave.
  await vi.waitFor(() => expect(others(sara).map(({ quality }) => quality)).toEqual(["poor", "poor", "poor"]));
  const all = [...three, sara];
  const before = idsOf(all);
  // Layla's second connection leads to Omar, and his first to Layla: the two ends of one line
  // fail, and the others stay whole.
  connections.of(layla)[1]?.fail();
  connections.of(omar)[0]?.fail();
  // Far beyond the ten seconds after which a forgotten member comes back, so a return set off by
  // these failures would show in the ids.
  vi.advanceTimersByTime(60_000);
  await receives(layla, "Nadia");
  expect(idsOf(all)).toEqual(before);
});

test("of two who come back at once only the later one offers, whatever was on its way before", async () => {
  // Nadia is played by hand with a bare socket and connection, so that she can send an offer at a
  // moment when a real call wouldn't.
  const line = new WebSocket("wss://house.example");
  const nadia = new RTCPeerConnection();
  const say = (frame: object) => line.send(JSON.stringify(frame));
  const heard: string[] = [];
  line.onopen = () => say({ type: "join", user_name: "Nadia" });
  line.onmessage = async ({ data }) => {
    const { type, peer_id, from, sdp, candidate } = JSON.parse(data);
    heard.push(type);
    if (type === "peer_joined") {
      // An offer from a connection that is closed at once, as if sent before her return. The data
      // channel gives it something to negotiate. If Layla answered it, "answer" would be among the
      // types heard.
      const before = new RTCPeerConnection();
      before.createDataChannel("");
      say({ type: "offer", target: peer_id, sdp: await before.createOffer() });
      before.close();
    }
    if (type === "offer") {
      // Set before `setLocalDescription`, which starts the gathering of candidates; the first ones
      // could be missed otherwise.
      nadia.onicecandidate = (event) => say({ type: "ice-candidate", target: from, candidate: event.candidate });
      await nadia.setRemoteDescription(sdp);
      // Without an argument it makes the answer itself, because the remote offer is already in
      // place.
      await nadia.setLocalDescription();
      say({ type: "answer", target: from, sdp: nadia.localDescription });
    }
    // The last candidate may be null and is skipped. One that comes while the offer is being
    // applied waits in the connection's own queue.
    if (candidate) await nadia.addIceCandidate(candidate);
  };
  // Nadia has to be in the room first, which makes Layla the later one, who offers.
  await vi.waitFor(() => expect(heard).toEqual(["room_info"]));
  await isIn(call("Layla"));
  await vi.waitFor(() => expect(nadia.connectionState).toBe("connected"));
  expect(heard).not.toContain("answer");
  nadia.close();
});

test("whoever leaves just as a member comes in doesn't keep them from the others", async () => {
  const gone = new WebSocket("wss://house.example");
  gone.onopen = () => gone.send(JSON.stringify({ type: "join", user_name: "Sara" }));
  gone.onmessage = ({ data }) => {
    // Sara goes at the first frame that names Layla, just when Layla would begin to connect to
    // her.
    if (JSON.parse(data).user_name === "Layla") gone.close();
  };
  const nadia = call("Nadia");
  // Nadia must have seen Sara, or Layla might come into a room that Sara never was in.
  await vi.waitFor(() => expect(others(nadia)).toHaveLength(1));
  await receives(call("Layla"), "Nadia");
});
