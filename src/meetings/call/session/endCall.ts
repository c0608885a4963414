import { isHeldUp } from "../throughBreaks";
import { type CallSession, showRemoteRecording } from "./callState";

/** A save that takes longer than this doesn't keep a member who has left. */
const LONGEST_SAVE_MS = 20_000;
const NOT_YET =
  "Not everything is saved yet. Stay here: it goes to the House as soon as you are connected and signed in.";

function attempt(step: () => void): void {
  try {
    step();
  } catch {
    // Whatever can't be closed any more is closed.
  }
}

/** Lets go of everything that a call holds. Done again, it finds nothing. */
export function teardownCall(call: CallSession): void {
  const { media, mesh, room } = call;
  call.isStopped = true;
  for (const release of call.releases) attempt(release);
  call.releases.clear();
  attempt(() => media.effects?.stop());
  attempt(() => room?.disconnect());
  attempt(() => mesh?.close());
  call.room = undefined;
  call.mesh = undefined;
  for (const track of [...media.local.getTracks(), media.camera, media.outgoing]) track?.stop();
  call.media = { local: new MediaStream(), camera: undefined, outgoing: undefined };
  showRemoteRecording(call, false);
  call.change({ preview: call.media.local, participants: new Map(), waiting: [], sharing: false });
}

/** For a call whose view goes. What the member hasn't saved by now is lost. */
export function giveUpCall(call: CallSession): void {
  teardownCall(call);
  for (const end of call.ends) end();
  call.ends.clear();
}

/** Settles with the save, or when it has had its time: a slow one goes on by itself, one that is held up is told. */
async function inTime(call: CallSession, save: Promise<string>): Promise<string> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const limit = new Promise<string>((resolve) => {
    timer = setTimeout(() => resolve(isHeldUp(call) ? NOT_YET : ""), LONGEST_SAVE_MS);
  });
  const failure = await Promise.race([save, limit]);
  clearTimeout(timer);
  return failure;
}

/** One sentence for each reason. */
const tellAll = async (saves: Promise<string>[]) => [...new Set(await Promise.all(saves))].filter(Boolean).join(" ");

/**
 * The member leaves: out of sight and hearing at once, gone when what is theirs to save is saved. Answers whether they
 * are gone: what couldn't be saved is told first, and they go when they leave again.
 */
export async function leaveCall(call: CallSession): Promise<boolean> {
  const saves = [...call.saves].map((save) => save());
  call.saves.clear();
  teardownCall(call);
  const notice = await tellAll(saves.map((save) => inTime(call, save)));
  giveUpCall(call);
  call.change(notice ? { status: "ended", notice, line: "" } : { status: "left" });
  // What was held up may still arrive.
  if (notice) void tellAll(saves).then((left) => call.change({ notice: left }));
  return !notice;
}
