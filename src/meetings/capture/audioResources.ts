/** What the browser offers for sound, and how it is let go of: a release never fails. */

declare global {
  interface Window {
    /** The audio context of older browsers. */
    webkitAudioContext?: typeof AudioContext;
  }
}

export const audioContextClass = () => globalThis.AudioContext ?? globalThis.window?.webkitAudioContext;

const hasMicrophone = () => typeof globalThis.navigator?.mediaDevices?.getUserMedia === "function";

/** Whether speech can be streamed from here. Asks for no permission. */
export function canUsePcm16Capture(): boolean {
  const Context = audioContextClass();
  if (typeof WebSocket === "undefined" || !hasMicrophone() || !Context) return false;
  return "audioWorklet" in Context.prototype || "createScriptProcessor" in Context.prototype;
}

/** Whether speech can be recorded as a file. Asks for no permission. */
export const canUseMediaRecorder = () => hasMicrophone() && typeof MediaRecorder === "function";

/** Phones hold an audio context back until it is asked to go on. */
export function resumeAudioContext<Context extends AudioContext | undefined>(context: Context): Context {
  if (context?.state === "suspended" || context?.state === "interrupted") context.resume().catch(() => {});
  return context;
}

export function closeAudioContext(context: AudioContext | undefined): void {
  if (context && context.state !== "closed") context.close().catch(() => {});
}

/** Whoever listens for a track's own end isn't told of this one. */
export function stopMediaTracks(stream: MediaStream | undefined): void {
  for (const track of stream?.getTracks() ?? []) {
    track.onended = null;
    track.stop();
  }
}
