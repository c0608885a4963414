import type { CallSession, CallState } from "../session/callState";
import { STAGE_CANDIDATE_MS, STAGE_SPEAKER_HOLD_MS } from "./stageBox";

/** Who has the stage, and who would take it. */
export interface StageSpeakerState {
  id: string | undefined;
  since: number;
  cand: string | undefined;
  candSince: number;
}

const NOBODY: StageSpeakerState = { id: undefined, since: 0, cand: undefined, candSince: 0 };

/** The stage goes to whoever speaks, but not at every word; silence takes it from nobody. */
export function advanceStageSpeaker(
  state: StageSpeakerState | undefined,
  candidate: string | undefined,
  now: number,
): StageSpeakerState {
  const { id, since, cand, candSince } = state ?? NOBODY;
  if (!candidate || candidate === id) return { id, since, cand: undefined, candSince: 0 };
  const taken = { id: candidate, since: now, cand: undefined, candSince: 0 };
  if (!id) return taken;
  const waitsSince = cand === candidate ? candSince : now;
  const isDue = now - waitsSince >= STAGE_CANDIDATE_MS && now - since >= STAGE_SPEAKER_HOLD_MS;
  return isDue ? taken : { id, since, cand: candidate, candSince: waitsSince };
}

const LEVEL_MS = 250;
const WINDOW = 512;
/** What is quieter is nobody speaking. */
const QUIETEST = 0.02;

interface Heard {
  /** A peer who connects anew sends another one in the same stream. */
  sound: MediaStreamTrack;
  source: MediaStreamAudioSourceNode;
  analyser: AnalyserNode;
}

/** Finds the loudest of several streams, again and again. */
export function createAudioLevelSpeakerDetector(report: (id: string | undefined) => void) {
  const heard = new Map<string, Heard>();
  const samples = new Float32Array(WINDOW);
  let context: AudioContext | undefined;

  const levelOf = ({ analyser }: Heard) => {
    analyser.getFloatTimeDomainData(samples);
    return Math.sqrt(samples.reduce((sum, sample) => sum + sample * sample, 0) / WINDOW);
  };
  const untrack = (id: string) => {
    heard.get(id)?.source.disconnect();
    heard.delete(id);
  };

  const timer = setInterval(() => {
    let loudest = QUIETEST;
    let speaker: string | undefined;
    for (const [id, each] of heard) {
      const level = levelOf(each);
      if (level <= loudest) continue;
      loudest = level;
      speaker = id;
    }
    report(speaker);
  }, LEVEL_MS);

  return {
    ids: () => [...heard.keys()],
    untrack,
    track: (id: string, stream: MediaStream) => {
      const [sound] = stream.getAudioTracks();
      if (sound && heard.get(id)?.sound === sound) return;
      untrack(id);
      if (!sound) return;
      try {
        context ??= new AudioContext();
        const source = context.createMediaStreamSource(new MediaStream([sound]));
        const analyser = context.createAnalyser();
        analyser.fftSize = WINDOW;
        source.connect(analyser);
        heard.set(id, { sound, source, analyser });
      } catch {
        // Without it, that one never takes the stage by speaking.
      }
    },
    stop: () => {
      clearInterval(timer);
      for (const id of [...heard.keys()]) untrack(id);
      void context?.close().catch(() => {});
    },
  };
}

/** Listens for who speaks as long as the call runs; a hosted room reports it itself. */
export function watchSpeaker(call: CallSession): void {
  let detector: ReturnType<typeof createAudioLevelSpeakerDetector> | undefined;
  const follow = ({ status, participants }: CallState) => {
    if (status !== "in" || call.room) return;
    detector ??= createAudioLevelSpeakerDetector((speaking) => {
      if (call.state.get().speaking !== speaking) call.change({ speaking });
    });
    const people = [...participants].filter(([, { screen }]) => !screen);
    for (const id of detector.ids()) if (!people.some(([known]) => known === id)) detector.untrack(id);
    for (const [id, { stream }] of people) detector.track(id, stream);
  };
  const stop = call.state.subscribe(() => follow(call.state.get()));
  call.releases.add(() => {
    stop();
    detector?.stop();
  });
}
