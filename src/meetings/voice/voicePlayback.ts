import { audioContextClass, closeAudioContext, resumeAudioContext } from "../capture/audioResources";

/** The rate at which the House speaks. */
export const LIVE_VOICE_PLAYBACK_RATE = 24_000;

/** The House's speech, piece after piece. */
export interface VoicePlayback {
  /** Plays mono 16-bit samples after whatever is still to be heard; answers whether they can be. */
  play: (speech: ArrayBuffer) => boolean;
  isPlaying: () => boolean;
  /** Falls silent at once. */
  clear: () => void;
  /** Nothing more is played. */
  close: () => void;
}

function openContext(): AudioContext | undefined {
  const Context = audioContextClass();
  // Not every device plays at any rate.
  for (const options of [{ sampleRate: LIVE_VOICE_PLAYBACK_RATE }, {}]) {
    try {
      return Context && new Context(options);
    } catch {}
  }
}

/** Is opened within the member's press: only then may the browser play. `onSilence` hears that all has been said. */
export function openVoicePlayback(onSilence: () => void): VoicePlayback {
  const context = resumeAudioContext(openContext());
  const queue = new Set<AudioBufferSourceNode>();
  let queueEnd = 0;

  const clear = () => {
    for (const piece of queue) {
      piece.onended = null;
      piece.stop();
    }
    queue.clear();
    queueEnd = 0;
  };

  return {
    play: (speech) => {
      const samples = new Int16Array(speech, 0, Math.floor(speech.byteLength / 2));
      if (!context || context.state === "closed" || samples.length === 0) return false;
      resumeAudioContext(context);
      const buffer = context.createBuffer(1, samples.length, LIVE_VOICE_PLAYBACK_RATE);
      buffer.getChannelData(0).set(Float32Array.from(samples, (sample) => sample / 32768));
      const piece = context.createBufferSource();
      piece.buffer = buffer;
      piece.connect(context.destination);
      piece.onended = () => {
        queue.delete(piece);
        if (queue.size === 0) onSilence();
      };
      const start = Math.max(context.currentTime, queueEnd);
      piece.start(start);
      queueEnd = start + buffer.duration;
      queue.add(piece);
      return true;
    },
    isPlaying: () => queue.size > 0,
    clear,
    close: () => {
      clear();
      closeAudioContext(context);
    },
  };
}
