import type { BackgroundMode } from "../../effects/backgroundEnvironments";
import { type CallSession, isScreenInPlace } from "../session/callState";
import { replaceOutgoingVideo } from "./outgoingMedia";

const PREPARING = "Preparing the background…";
const LONGEST_REASON = 60;
/** Dimming below this can't be seen. */
const FAINTEST = 0.001;

export const backgroundFailed = (note: string) => note.startsWith("The background could not load");

/** The member's picture, with their background if they chose one. */
export const memberPicture = ({ media }: CallSession) => media.effects?.outputTrack ?? media.camera;

const isActive = ({ state }: CallSession) => {
  const { mode, dim = 0 } = state.get().background;
  return mode !== "none" || dim > FAINTEST;
};

/** Sends it, but for where a shared screen has its place; a hosted room carries both. */
export function showMemberPicture(call: CallSession): void {
  const picture = memberPicture(call);
  if (!call.isStopped && !isScreenInPlace(call.state.get()) && picture !== call.media.outgoing)
    replaceOutgoingVideo(call, picture);
}

export function stopEffects(call: CallSession): void {
  const { effects } = call.media;
  if (!effects) return;
  call.media.effects = undefined;
  showMemberPicture(call);
  effects.stop();
}

const noteOfFallback = (mode: BackgroundMode, reason: string) =>
  mode === "blur-soft"
    ? `Switched to Soft Blur (${reason || "low light or frame rate"}) to keep edges natural.`
    : `Background effects paused (${reason || "device load"}) to preserve call clarity.`;

/** Calls whose effects are on their way: they begin with whatever is chosen by then. */
const loading = new WeakSet<CallSession>();

async function startEffects(call: CallSession): Promise<void> {
  const { camera } = call.media;
  if (!camera || loading.has(call)) return;
  loading.add(call);
  const note = (backgroundNote: string) => {
    if (!call.isStopped) call.change({ backgroundNote });
  };
  /** The member's real room is in the picture: that is told wherever they look at the call. */
  const warn = (line: string) => {
    if (!call.isStopped) call.change({ backgroundNote: line, line });
  };
  try {
    const { createVideoEffects } = await import("../../effects/videoEffects");
    // The camera may have been changed meanwhile, or the call left.
    if (call.isStopped || !call.media.camera) return;
    call.media.effects = createVideoEffects({
      sourceTrack: call.media.camera,
      getConfig: () => call.state.get().background,
      onStatus: (status) => {
        if (status === "loading") note(PREPARING);
        else if (status === "ready") note("");
      },
      onError: (failure) => {
        const reason = failure instanceof Error ? failure.message : String(failure ?? "unknown");
        warn(`The background could not load (${reason.slice(0, LONGEST_REASON)}). Dimming still works.`);
      },
      onQualityFallback: (mode, reason) => {
        call.change({ background: { ...call.state.get().background, mode } });
        warn(noteOfFallback(mode, reason));
        if (!isActive(call)) stopEffects(call);
      },
    });
  } catch {
    warn("Effects aren't supported in this browser.");
  } finally {
    loading.delete(call);
  }
  showMemberPicture(call);
  if (!isActive(call)) stopEffects(call);
}

/** Puts another background behind the member, or takes it away. What already runs takes up the change by itself. */
export function applyBackgroundEffect(call: CallSession, mode: BackgroundMode, dim: number): void {
  call.change({ background: { ...call.state.get().background, mode, dim } });
  if (!isActive(call)) stopEffects(call);
  else if (!call.media.effects) void startEffects(call);
}

/** For another camera. Answers whether there is a background to put behind it. */
export function restartBackground(call: CallSession): boolean {
  const { effects } = call.media;
  if (!effects && !isActive(call)) return false;
  call.media.effects = undefined;
  effects?.stop();
  void startEffects(call);
  return true;
}

export function retryBackground(call: CallSession): void {
  if (!call.media.effects) return;
  call.change({ backgroundNote: PREPARING });
  call.media.effects.retry();
}

function prepare(call: CallSession, mode: BackgroundMode): void {
  const { line, backgroundNote } = call.state.get();
  if (line === backgroundNote) call.change({ line: "" });
  const status = call.media.effects?.status();
  // Without a camera there is nothing to prepare yet.
  if (mode === "none" || status === "ready" || !call.media.camera) call.change({ backgroundNote: "" });
  else if (status === "failed") retryBackground(call);
  else call.change({ backgroundNote: PREPARING });
}

/** One of the panel's buttons; the one that is selected takes the background away again. */
export function selectBackgroundMode(call: CallSession, pressed: BackgroundMode): void {
  const { mode: selected, dim = 0 } = call.state.get().background;
  const mode = pressed === selected ? "none" : pressed;
  prepare(call, mode);
  applyBackgroundEffect(call, mode, dim);
}

/** A photograph of the member's own. It never leaves the device. */
export function selectOwnPhoto(call: CallSession, photo: Blob): void {
  const { background } = call.state.get();
  if (background.customSrc) URL.revokeObjectURL(background.customSrc);
  else call.releases.add(() => URL.revokeObjectURL(call.state.get().background.customSrc ?? ""));
  call.change({ background: { ...background, customSrc: URL.createObjectURL(photo) } });
  prepare(call, "custom");
  applyBackgroundEffect(call, "custom", background.dim ?? 0);
}
