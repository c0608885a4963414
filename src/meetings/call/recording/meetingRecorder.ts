/*
 * Mixes several streams into one canvas picture and one sound, records these and hands the result
 * over in numbered parts. Each drawing asks for the streams anew, so the recording follows
 * whatever they hold by then. The recorder's chunks gather until they are enough for a part; when
 * it stops, the mixer is released, the rest is handed over and the number of parts reported, in
 * this order. A failure while setting up goes to `onError`, one while starting is thrown.
 */
import { canvasReadsTrue } from "../../../shell/canvasReadsTrue";
import { everyFrame } from "../../../shell/everyFrame";
import {
  RECORDER_AUDIO_BITRATE,
  RECORDER_VIDEO_BITRATE,
  RECORDING_CANVAS_HEIGHT,
  RECORDING_CANVAS_WIDTH,
  RECORDING_PART_BYTES,
} from "./recordingUpload";

/**
 * The first one the browser supports is taken. If it supports none of them, the recorder chooses
 * its own.
 */
export const RECORDER_MIME_TYPES = ["video/webm;codecs=vp9,opus", "video/webm;codecs=vp8,opus", "video/webm"] as const;
const FRAMES = 30;
const SLICE_MS = 1000;
const RECORDING_MAX_MS = 45 * 60_000;

interface RecorderWish {
  /** Those who are recorded, each in their own place, by what they send now; somebody may be away for a while. */
  getStreams: () => readonly (MediaStream | undefined)[];
  /**
   * The index counts from 0 without gaps. `isLast` is true only for what is left at the stop; if
   * nothing is left then, no part carries it.
   */
  onPart: (part: Blob, index: number, isLast: boolean) => void;
  onStop: (parts: number) => void;
  /**
   * Comes before `startMeetingRecorder` has returned, and no `onStop` follows it.
   */
  onError: (failure: unknown) => void;
  /** It has run for as long as a recording may. */
  onLimit: () => void;
}

export interface RecorderHandle {
  stop: () => void;
  /** Some recorders name it only once they have begun. */
  readonly mimeType: string;
}

/** Draws a picture into its cell as large as it fills it; what is too much is cut. */
function drawInto(context: CanvasRenderingContext2D, video: HTMLVideoElement, cell: readonly number[]): void {
  const [x = 0, y = 0, width = 0, height = 0] = cell;
  const { videoWidth, videoHeight } = video;
  if (!videoWidth || !videoHeight) return;
  // The larger scale fills the cell both ways. A picture of 640 by 480 in a cell of 640 by 720
  // gets 1.5: about 427 by 480 of it is drawn, and some 107 are cut on the left and on the right.
  const scale = Math.max(width / videoWidth, height / videoHeight);
  const [partWidth, partHeight] = [width / scale, height / scale];
  const [left, top] = [(videoWidth - partWidth) / 2, (videoHeight - partHeight) / 2];
  context.drawImage(video, left, top, partWidth, partHeight, x, y, width, height);
}

/** One picture of several streams, and one sound; both follow what these streams hold. */
function mixStreams(getStreams: RecorderWish["getStreams"]) {
  const canvas = document.createElement("canvas");
  canvas.width = RECORDING_CANVAS_WIDTH;
  canvas.height = RECORDING_CANVAS_HEIGHT;
  const context = canvas.getContext("2d", { alpha: false });
  const [picture] = canvas.captureStream(FRAMES).getVideoTracks();
  const videos: HTMLVideoElement[] = [];
  const sources = new Map<MediaStreamTrack, MediaStreamAudioSourceNode>();
  let audio: AudioContext | undefined;
  let mixed: MediaStreamAudioDestinationNode | undefined;
  try {
    audio = new AudioContext();
    mixed = audio.createMediaStreamDestination();
  } catch {
    // Without it the recording has no sound.
  }

  // Compares by track, not by stream: a track that is still there keeps its source, and running
  // this at every drawing changes nothing until somebody's sound does.
  function hear(streams: readonly (MediaStream | undefined)[]): void {
    const tracks = new Set(streams.flatMap((stream) => stream?.getAudioTracks() ?? []));
    for (const [track, source] of sources) {
      if (tracks.has(track)) continue;
      source.disconnect();
      sources.delete(track);
    }
    for (const track of tracks) {
      if (!audio || !mixed || sources.has(track)) continue;
      try {
        // A source takes just one audio track of its stream, so each track gets a stream of its
        // own.
        const source = audio.createMediaStreamSource(new MediaStream([track]));
        source.connect(mixed);
        sources.set(track, source);
      } catch {
        // One that can't be heard is left out.
      }
    }
  }

  function see(at: number, stream: MediaStream | undefined): HTMLVideoElement {
    const video = videos[at] ?? document.createElement("video");
    videos[at] = video;
    // Setting the source loads it afresh, so it is set only when it differs. An empty one reads as
    // null, hence the comparison with null rather than undefined.
    if (video.srcObject !== (stream ?? null)) {
      video.muted = true;
      video.playsInline = true;
      video.srcObject = stream ?? null;
    }
    // It also stops when all tracks of a stream have ended, and others may come.
    if (stream && (video.paused || video.ended)) void video.play().catch(() => {});
    return video;
  }

  function draw(): void {
    const streams = getStreams();
    hear(streams);
    if (!context) return;
    // At least 1, or nobody would mean no rows and a division by zero. Five streams get 3 columns
    // and 2 rows; the fifth, at 4, sits in the second column of the second row.
    const count = Math.max(1, streams.length);
    const columns = count === 1 ? 1 : count <= 4 ? 2 : 3;
    const width = canvas.width / columns;
    const height = canvas.height / Math.ceil(count / columns);
    context.fillStyle = "#000";
    context.fillRect(0, 0, canvas.width, canvas.height);
    context.strokeStyle = "#000";
    for (const [at, stream] of streams.entries()) {
      const cell = [(at % columns) * width, Math.floor(at / columns) * height, width, height] as const;
      const video = see(at, stream);
      // Somebody without a picture leaves their cell black, and the others keep their places.
      if (stream && video.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA) drawInto(context, video, cell);
      context.strokeRect(...cell);
    }
  }

  draw();
  const stopDrawing = everyFrame(draw);
  // A recorder doesn't bear tracks being added or removed while it runs. It gets these fixed ones,
  // and people come and go behind them.
  const tracks = [picture, ...(mixed?.stream.getAudioTracks() ?? [])].filter((track) => track !== undefined);
  return {
    stream: new MediaStream(tracks),
    release: () => {
      stopDrawing();
      // Only the mixed tracks are stopped; those of the recorded streams belong to the caller and
      // go on.
      for (const track of tracks) track.stop();
      for (const video of videos) video.srcObject = null;
      void audio?.close().catch(() => {});
    },
  };
}

/** Records several streams as one, and hands it over in parts while it goes on. */
export function startMeetingRecorder(wish: RecorderWish): RecorderHandle {
  const { stream, release } = mixStreams(wish.getStreams);
  let recorder: MediaRecorder;
  try {
    if (!canvasReadsTrue()) throw new Error("This browser can't record a drawn picture");
    const mimeType = RECORDER_MIME_TYPES.find((type) => MediaRecorder.isTypeSupported(type));
    recorder = new MediaRecorder(stream, {
      ...(mimeType && { mimeType }),
      videoBitsPerSecond: RECORDER_VIDEO_BITRATE,
      audioBitsPerSecond: RECORDER_AUDIO_BITRATE,
    });
  } catch (failure) {
    release();
    wish.onError(failure);
    return { stop: () => {}, mimeType: "" };
  }

  let chunks: Blob[] = [];
  let bytes = 0;
  let parts = 0;
  // Parts are consecutive pieces of one file, not files of their own: they have to be joined by
  // index.
  const handOver = (isLast: boolean) => {
    if (bytes === 0) return;
    const part = new Blob(chunks, { type: recorder.mimeType || "video/webm" });
    chunks = [];
    bytes = 0;
    parts += 1;
    wish.onPart(part, parts - 1, isLast);
  };
  recorder.ondataavailable = ({ data }) => {
    if (data.size === 0) return;
    chunks.push(data);
    bytes += data.size;
    if (bytes >= RECORDING_PART_BYTES) handOver(false);
  };
  // Also runs when the recorder ends by itself. Its last data comes before this event, so the
  // final part is complete.
  recorder.onstop = () => {
    clearTimeout(limit);
    release();
    handOver(true);
    wish.onStop(parts);
  };
  try {
    // With a slice, data comes about every second instead of all at the end, which is what lets
    // parts leave early.
    recorder.start(SLICE_MS);
  } catch (failure) {
    release();
    throw failure;
  }
  // It only tells that the time is up; stopping is left to whoever listens.
  const limit = setTimeout(wish.onLimit, RECORDING_MAX_MS);

  return {
    get mimeType() {
      return recorder.mimeType;
    },
    stop: () => {
      clearTimeout(limit);
      // A second call, or one after the recorder has ended by itself, does nothing more.
      if (recorder.state !== "inactive") recorder.stop();
    },
  };
}
