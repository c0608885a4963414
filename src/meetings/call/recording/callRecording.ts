import { askHouse, fetchFromHouse } from "../../../session/requests/askHouse";
import { failureText } from "../../../session/requests/replyFailure";
import { asRecord } from "../../../session/requests/replyFields";
import { holdPage } from "../../../shell/leaveReasons";
import { tellVaultFiled } from "../../../vault/vaultNews";
import { postMeetingConsent } from "../moderation/meetingConsent";
import { sendMeetingData } from "../moderation/sendMeetingData";
import type { CallSession } from "../session/callState";
import { throughBreaks, whoIsHere } from "../throughBreaks";
import { type RecorderHandle, startMeetingRecorder } from "./meetingRecorder";
import { newRecordingUploadId, recordingPartFileName, recordingProgressText } from "./recordingUpload";

const NO_ANSWER = "the House did not answer";

interface Recording {
  handle: RecorderHandle;
  /** Settles once the House has the recording's last part, or with the reason why that is lost. */
  done: Promise<string>;
  stopFollowing: () => void;
}

const running = new WeakMap<CallSession, Recording>();

const pathOf = ({ wish }: CallSession, step: string) =>
  `/meetings/${encodeURIComponent(wish.roomId)}/recording/${step}`;

/** Tells everybody in the call, through the House. A hosted room is told from here as well. */
async function announceRecordingState(call: CallSession, active: boolean): Promise<void> {
  const told = askHouse(pathOf(call, "state"), { body: { active }, mayBeEmpty: true, keepalive: true });
  if (call.room) sendMeetingData(call, { kind: "recording_state", on: active, by: call.wish.userName || "Host" });
  await told.catch(() => {});
}

function uploadRecordingPart(call: CallSession, uploadId: string, index: number, part: Blob) {
  const body = new FormData();
  body.append("file", part, recordingPartFileName(index));
  body.append("upload_id", uploadId);
  body.append("index", String(index));
  return fetchFromHouse(pathOf(call, "parts"), { body });
}

/** Has the House join the parts and file them. */
function fileParts(call: CallSession, uploadId: string, parts: number, type: string, keepalive = false) {
  const content_type = type.split(";")[0] || "video/webm";
  const body = { upload_id: uploadId, parts, title: call.wish.title || "Meeting recording", content_type };
  return askHouse(pathOf(call, "complete"), { body, mayBeEmpty: true, keepalive });
}

/** Has what came filed, and says so; also of one that a refused part has cut short. Answers why it isn't whole. */
async function completeRecordingUpload(call: CallSession, filed: Promise<unknown>, cut: string) {
  call.change({ line: "Saving recording…" });
  const { scope } = asRecord(await filed);
  tellVaultFiled();
  const where = `saved to ${scope === "own" ? "your" : "the House"} vault (Meetings)`;
  const shortened = cut && `Only the beginning of the recording is ${where}: ${cut}`;
  call.change({ line: shortened || `✓ Recording ${where}` });
  return shortened;
}

/** The House takes a recording for ended when its recorder's line breaks: it is told again once that is back. */
function announceAfterBreaks(call: CallSession): () => void {
  let before = call.state.get().status;
  return call.state.subscribe(() => {
    const { status } = call.state.get();
    const isBack = status === "in" && before !== "in";
    before = status;
    if (isBack) void announceRecordingState(call, true);
  });
}

/** Nothing more is recorded. What was goes to the House all the same. */
function endRecording(call: CallSession): Recording | undefined {
  const recording = running.get(call);
  if (!recording) return undefined;
  running.delete(call);
  recording.stopFollowing();
  recording.handle.stop();
  call.change({ recording: "off" });
  return recording;
}

/** Records the member and everybody who is in the call now. Whoever joins later isn't asked, and isn't in it. */
export function startCallRecording(call: CallSession): void {
  if (running.has(call)) return;
  call.change({ recording: "off", line: "" });
  if (call.isStopped) return;
  postMeetingConsent(call, true, true);

  const recorded = [...call.state.get().participants.keys()];
  const id = newRecordingUploadId();
  const letPageGo = holdPage("a recording isn't saved yet");
  const owner = whoIsHere();
  let refusal = "";
  /** Why the House didn't take a part: none comes after it. */
  let cut = "";
  let arrived = 0;
  let uploads = Promise.resolve();
  const upload = async (part: Blob, index: number) => {
    if (cut) return;
    try {
      await throughBreaks(call, () => uploadRecordingPart(call, id, index, part), owner);
      arrived = index + 1;
      call.change({ line: recordingProgressText(arrived) });
    } catch (failure) {
      cut = failureText(failure, NO_ANSWER);
      // Somebody else has signed in: nothing is filed as theirs.
      if (whoIsHere() !== owner) arrived = 0;
      void stopCallRecording(call);
    }
  };
  const complete = async () => {
    const notSaved = (reason: string) => {
      refusal = reason && `Recording not saved: ${reason}`;
      call.change({ line: refusal });
    };
    if (arrived === 0) return notSaved(cut);
    try {
      const filed = throughBreaks(call, () => fileParts(call, id, arrived, handle.mimeType), owner);
      refusal = await completeRecordingUpload(call, filed, cut);
    } catch (failure) {
      notSaved(failureText(failure, NO_ANSWER));
    }
  };

  /** Phones close a page without asking: what the House has by then is filed. */
  const onPageHide = () => {
    void announceRecordingState(call, false);
    if (arrived > 0) void fileParts(call, id, arrived, handle.mimeType, true).catch(() => {});
  };
  let end = () => {};
  const done = new Promise<string>((resolve) => {
    end = () => {
      letPageGo();
      window.removeEventListener("pagehide", onPageHide);
      call.saves.delete(save);
      resolve(refusal);
    };
  });
  /** Whoever leaves waits for it, also once they have stopped it. */
  const save = () => {
    call.change({ line: "Saving recording…" });
    void stopCallRecording(call);
    return done;
  };
  const giveUp = (line: string) => {
    call.change({ line });
    end();
  };
  let isSupported = true;
  let handle: RecorderHandle;
  try {
    handle = startMeetingRecorder({
      getStreams: () => {
        const { preview, participants } = call.state.get();
        return [preview ?? call.media.local, ...recorded.map((each) => participants.get(each)?.stream)];
      },
      onPart: (part, index) => {
        uploads = uploads.then(() => upload(part, index));
      },
      onStop: () => {
        // It may have ended by itself.
        if (running.get(call)?.handle === handle) void stopCallRecording(call);
        void uploads.then(complete).then(end);
      },
      onError: () => {
        isSupported = false;
        giveUp("Recording isn't supported in this browser.");
      },
      onLimit: () => void stopCallRecording(call),
    });
  } catch {
    giveUp("Could not start recording.");
    return;
  }
  if (!isSupported) return;
  running.set(call, { handle, done, stopFollowing: announceAfterBreaks(call) });
  call.change({ recording: "on" });
  call.releases.add(() => endRecording(call));
  call.saves.add(save);
  window.addEventListener("pagehide", onPageHide);
  void announceRecordingState(call, true);
}

/** Ends a recording, and settles once the House has it or has refused it: then it answers why. */
export async function stopCallRecording(call: CallSession): Promise<string> {
  const recording = endRecording(call);
  if (!recording) return "";
  void announceRecordingState(call, false);
  return recording.done;
}
