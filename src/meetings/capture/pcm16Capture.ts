import { asRecord, asText } from "../../session/requests/replyFields";
import { audioContextClass, closeAudioContext, resumeAudioContext, stopMediaTracks } from "./audioResources";
import { CAPTURE_PROCESSOR, captureProcessorSource } from "./captureProcessorSource";
import { type LevelReport, pcm16FrameRms, pcm16Resampler, resamplerSettings } from "./pcm16Resampler";

interface CaptureLevels {
  /** The loudest frame or report so far. */
  peakRms: number;
  /** How many levels were measured; without any, a low peak says nothing. */
  rmsSamples: number;
}

export interface CaptureTelemetry extends LevelReport, CaptureLevels {}

export interface Pcm16CaptureOptions {
  /** Gets every frame, in order and for keeps. */
  onPcmFrame?: (frame: ArrayBuffer) => void;
  onTelemetry?: (report: CaptureTelemetry) => void;
  /** The microphone was pulled out or its permission withdrawn; the capture has stopped. */
  onTrackEnded?: () => void;
  /** Its abort stops the capture at any time. */
  signal?: AbortSignal;
  /** Hands a microphone that opened but can't feed the capture to the caller, inside the failure. */
  keepStreamOnIncompatible?: boolean;
}

export interface Pcm16CaptureHandle {
  mode: "worklet" | "script_processor";
  /** `flushTail` asks for the last frame, which isn't full. A worklet, being on another thread, can't give it in time. */
  stop(options?: { flushTail?: boolean }): void;
  isStopped(): boolean;
  /** The microphone's stream, until the capture stops. */
  getStream(): MediaStream | undefined;
  getStats(): CaptureLevels;
}

const failures = {
  mic_unsupported: "Microphone capture is unavailable in this browser.",
  audio_context_unsupported: "Web Audio is unavailable in this browser.",
  aborted: "Microphone capture cancelled.",
  mic_denied: "Microphone access was denied.",
  mic_error: "Microphone could not be opened.",
  stream_incompatible: "MediaStream is incompatible with Web Audio capture.",
  processor_unsupported: "Audio capture processor is unavailable in this browser.",
};

export class CaptureFailure extends Error {
  override readonly name = "CaptureFailure";

  constructor(
    readonly code: keyof typeof failures,
    /** The open microphone, which is now the caller's to stop. */
    readonly stream?: MediaStream,
    message?: string,
  ) {
    super(message || failures[code]);
  }
}

/** Asks for the microphone, and for the browser's help against echo and noise. */
export async function openMicrophone(): Promise<MediaStream> {
  try {
    return await navigator.mediaDevices.getUserMedia({
      audio: { echoCancellation: true, noiseSuppression: true, autoGainControl: true, channelCount: 1 },
    });
  } catch (failure) {
    throw new CaptureFailure(asRecord(failure).name === "NotAllowedError" ? "mic_denied" : "mic_error");
  }
}

/** What stands between the microphone and the speakers, and lets nothing through. */
interface Processor {
  mode: Pcm16CaptureHandle["mode"];
  node: AudioNode;
  stop(flushTail: boolean): void;
}

interface ProcessorEvents {
  onFrame: (frame: ArrayBuffer) => void;
  onLevels: (report: LevelReport) => void;
}

async function makeWorklet(context: AudioContext, { onFrame, onLevels }: ProcessorEvents): Promise<Processor> {
  const source = new Blob([captureProcessorSource(context.sampleRate)], { type: "text/javascript" });
  const address = URL.createObjectURL(source);
  try {
    await context.audioWorklet.addModule(address);
  } finally {
    URL.revokeObjectURL(address);
  }
  const node = new AudioWorkletNode(context, CAPTURE_PROCESSOR, { channelCount: 1 });
  node.port.onmessage = ({ data }) => (data.type === "pcm" ? onFrame(data.buffer) : onLevels(data));
  const stop = () => {
    node.port.onmessage = null;
    // The audio thread needn't work on until the context has closed.
    node.port.postMessage({ type: "stop" });
  };
  return { mode: "worklet", node, stop };
}

/** For browsers without audio worklets: the same work on the page's own thread. */
function makeScriptProcessor(context: AudioContext, { onFrame, onLevels }: ProcessorEvents): Processor {
  const resampler = pcm16Resampler(resamplerSettings(context.sampleRate, 256), onFrame, onLevels);
  const node = context.createScriptProcessor(2048, 1, 1);
  node.onaudioprocess = ({ inputBuffer }) => resampler.take(inputBuffer.getChannelData(0));
  const stop = (flushTail: boolean) => {
    node.onaudioprocess = null;
    if (flushTail) resampler.flushTail();
  };
  return { mode: "script_processor", node, stop };
}

/**
 * Opens the microphone and streams it as PCM frames. A caller that answers a press makes an audio context of its own
 * inside the press and closes it once this has settled: only then may the capture's context run everywhere.
 */
export async function startPcm16Capture(options: Pcm16CaptureOptions = {}): Promise<Pcm16CaptureHandle> {
  const { onPcmFrame, onTelemetry, onTrackEnded, signal, keepStreamOnIncompatible = true } = options;
  const Context = audioContextClass();
  if (!navigator.mediaDevices) throw new CaptureFailure("mic_unsupported");
  if (!Context) throw new CaptureFailure("audio_context_unsupported");
  if (signal?.aborted) throw new CaptureFailure("aborted", undefined, "Microphone capture aborted.");

  const stream = await openMicrophone();
  let context: AudioContext | undefined;
  let processor: Processor | undefined;
  let isStopped = false;

  const stop = ({ flushTail = false } = {}) => {
    if (isStopped) return;
    processor?.stop(flushTail);
    isStopped = true;
    stopMediaTracks(stream);
    closeAudioContext(context);
  };
  const unusable = (code: "stream_incompatible" | "processor_unsupported", cause?: unknown) => {
    const kept = keepStreamOnIncompatible ? stream : undefined;
    if (!kept) stopMediaTracks(stream);
    closeAudioContext(context);
    isStopped = true;
    return new CaptureFailure(code, kept, asText(asRecord(cause).message));
  };

  if (signal?.aborted) stop();
  signal?.addEventListener("abort", () => stop(), { once: true });
  if (isStopped) throw new CaptureFailure("aborted");

  let source: AudioNode;
  try {
    context = resumeAudioContext(new Context());
    source = context.createMediaStreamSource(stream);
  } catch (failure) {
    throw unusable("stream_incompatible", failure);
  }
  for (const track of stream.getTracks()) {
    track.onended = () => {
      if (isStopped) return;
      stop();
      onTrackEnded?.();
    };
  }

  const levels: CaptureLevels = { peakRms: 0, rmsSamples: 0 };
  const count = (rms: number) => {
    levels.peakRms = Math.max(levels.peakRms, rms);
    levels.rmsSamples += 1;
  };
  const events: ProcessorEvents = {
    onFrame: (frame) => {
      count(pcm16FrameRms(frame));
      onPcmFrame?.(frame);
    },
    onLevels: (report) => {
      count(report.rms);
      onTelemetry?.({ ...report, ...levels });
    },
  };
  try {
    processor = await makeWorklet(context, events).catch(() => makeScriptProcessor(context, events));
  } catch {
    if (!isStopped) throw unusable("processor_unsupported");
  }
  if (processor) source.connect(processor.node).connect(context.destination);
  if (context.state !== "running") await context.resume().catch(() => {});
  // The microphone may have gone meanwhile.
  if (isStopped || !processor) throw new CaptureFailure(signal?.aborted ? "aborted" : "mic_error");

  return {
    mode: processor.mode,
    stop,
    isStopped: () => isStopped,
    getStream: () => (isStopped ? undefined : stream),
    getStats: () => ({ ...levels }),
  };
}
