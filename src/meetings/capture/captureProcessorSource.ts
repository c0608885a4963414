/*
 * Builds the source text of an audio worklet module that feeds microphone blocks to the resampler
 * and posts its frames and reports to the page.
 */
import { pcm16Resampler, resamplerSettings } from "./pcm16Resampler";

export const CAPTURE_PROCESSOR = "zq-pcm16-capture-processor";

/** The module that the audio thread runs. It answers "stop" with its last frame and ends. */
export function captureProcessorSource(sampleRate: number): string {
  // The resampler goes in as its own source text, so it can't use imports or variables from its
  // module; what it needs must come through the settings, which have to survive JSON.
  return `
const pcm16Resampler = ${pcm16Resampler};

class ZqPcm16CaptureProcessor extends AudioWorkletProcessor {
  constructor() {
    super();
    this._stopped = false;
    this._resampler = pcm16Resampler(
      ${JSON.stringify(resamplerSettings(sampleRate, 128))},
      (buffer) => this.port.postMessage({ type: "pcm", buffer }, [buffer]),
      (report) => this.port.postMessage({ type: "telemetry", ...report }),
    );
    this.port.onmessage = ({ data }) => {
      if (data?.type !== "stop") return;
      this._flushTail();
      this._stopped = true;
    };
  }

  _flushTail() {
    this._resampler.flushTail();
  }

  process([input]) {
    if (!this._stopped && input?.[0]?.length) this._resampler.take(input[0]);
    return !this._stopped;
  }
}

registerProcessor("${CAPTURE_PROCESSOR}", ZqPcm16CaptureProcessor);
`;
}
