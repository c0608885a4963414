import { askHouse, fetchFromHouse } from "../../../session/askHouse";
import { failureText } from "../../../session/replyFailure";
import { asRecord } from "../../../session/replyFields";
import { holdPage } from "../../../shell/leaveReasons";
import { postMeetingConsent } from "../moderation/meetingConsent";
import { sendMeetingData } from "../moderation/meetingData";
import type { CallSession } from "../session/callState";
import { type RecorderHandle, startMeetingRecorder } from "./meetingRecorder";
import { newRecordingUploadId, recordingPartFileName, recordingStatusLine } from "./recordingUpload";

const NO_ANSWER = "the House did not answer";

interface Recording {
  handle: RecorderHandle;
  /** Its last part is with the House, or it is lost. */
  done: Promise<void>;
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

async function uploadRecordingPart(call: CallSession, uploadId: string, index: number, part: Blob): Promise<void> {
  const body = new FormData();
  body.append("file", part, recordingPartFileName(index));
  body.append("upload_id", uploadId);
  body.append("index", String(index));
  await fetchFromHouse(pathOf(call, "parts"), { body });
}

/** Has the House join the parts and file them. */
async function completeRecordingUpload(call: CallSession, uploadId: string, parts: number, type: string) {
  if (parts === 0) return call.change({ line: "" });
  call.change({ line: "Saving recording…" });
  const content_type = type.split(";")[0] || "video/webm";
  const body = { upload_id: uploadId, parts, title: call.wish.title || "Meeting recording", content_type };
  const { scope } = asRecord(await askHouse(pathOf(call, "complete"), { body, mayBeEmpty: true }));
  call.change({ line: `✓ Recording saved to ${scope === "own" ? "your" : "the House"} vault (Meetings)` });
}

/** Records the member and everybody who is in the call now. Whoever joins later isn't asked, and isn't in it. */
export function startCallRecording(call: CallSession): void {
  if (running.has(call) || call.isStopped) return;
  call.change({ recording: "off", line: "" });
  postMeetingConsent(call, true, true);

  const recorded = [...call.state.get().participants.keys()];
  const id = newRecordingUploadId();
  const letPageGo = holdPage("a recording isn't saved yet");
  let isRefused = false;
  let uploads = Promise.resolve();
  const fail = (failure: unknown) => {
    isRefused = true;
    call.change({ line: `Recording not saved: ${failureText(failure, NO_ANSWER)}` });
    void stopCallRecording(call);
  };
  const inTurn = (step: () => Promise<unknown>) => {
    uploads = uploads.then(async () => {
      if (isRefused) return;
      try {
        await step();
      } catch (failure) {
        fail(failure);
      }
    });
  };

  let end = () => {};
  const done = new Promise<void>((resolve) => {
    end = () => {
      letPageGo();
      resolve();
    };
  });
  let isUnsupported = false;
  const handle = startMeetingRecorder({
    getStreams: () => {
      const { preview, participants } = call.state.get();
      return [preview ?? call.media.local, ...recorded.map((each) => participants.get(each)?.stream)];
    },
    onPart: (part, index) =>
      inTurn(async () => {
        await uploadRecordingPart(call, id, index, part);
        call.change({ line: recordingStatusLine(index + 1) });
      }),
    onStop: (parts) => {
      inTurn(() => completeRecordingUpload(call, id, parts, handle.mimeType));
      void uploads.then(end);
    },
    onError: () => {
      isUnsupported = true;
      call.change({ line: "Recording isn't supported in this browser." });
      end();
    },
    onLimit: () => void stopCallRecording(call),
  });
  if (isUnsupported) return;
  running.set(call, { handle, done });
  call.change({ recording: "on" });
  call.releases.add(handle.stop);
  call.saves.add(async () => {
    if (!running.has(call)) return;
    call.change({ line: "Saving recording…" });
    await stopCallRecording(call);
  });
  void announceRecordingState(call, true);
}

/** Ends a recording, and settles once the House has it or has refused it. */
export async function stopCallRecording(call: CallSession): Promise<void> {
  const recording = running.get(call);
  if (!recording) return;
  running.delete(call);
  recording.handle.stop();
  call.change({ recording: "off" });
  void announceRecordingState(call, false);
  await recording.done;
}
