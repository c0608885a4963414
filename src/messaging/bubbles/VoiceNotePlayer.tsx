import { useEffect, useRef, useState } from "react";
import { useNearView } from "../../ui/lazy/useNearView";
import { WordButton } from "../../ui/primitives/WordButton";
import { useMessageFile } from "../conversations/messageAttachments";
import styles from "./VoiceNotePlayer.module.css";

export const VOICE_NOTE_SPEEDS = [1, 1.5, 2] as const;

interface VoiceNotePlayerProps {
  cid: string;
  mid: string;
  /** What it says, word for word. */
  transcript?: string;
}

/** There the browser learns how long a recording is that doesn't say it. */
const goToEnd = (audio: HTMLAudioElement) =>
  new Promise((done) => {
    audio.addEventListener("seeked", done, { once: true });
    audio.addEventListener("error", done, { once: true });
    audio.currentTime = Number.MAX_SAFE_INTEGER;
  });

/** Not every browser gets to the end of every recording: another player goes first, so that the member's stays whole. */
async function findLength(audio: HTMLAudioElement): Promise<void> {
  if (!audio.paused || Number.isFinite(audio.duration) || !audio.seekable.length) return;
  const scout = new Audio(audio.src);
  await goToEnd(scout);
  const isFound = Number.isFinite(scout.duration);
  // Browsers have only so many players.
  scout.src = "";
  if (isFound && audio.paused && audio.currentTime === 0) {
    await goToEnd(audio);
    audio.currentTime = 0;
  }
}

/** A voice note, which is fetched once it comes near. */
export function VoiceNotePlayer({ cid, mid, transcript = "" }: VoiceNotePlayerProps) {
  const place = useRef<HTMLDivElement>(null);
  const sound = useRef<HTMLAudioElement>(null);
  const { address, error } = useMessageFile(useNearView(place) ? { cid, mid } : null);
  const [isReady, setReady] = useState(false);
  const [step, setStep] = useState(0);
  const [isOpen, setOpen] = useState(false);
  const speed = VOICE_NOTE_SPEEDS[step % VOICE_NOTE_SPEEDS.length] ?? 1;
  const applySpeed = () => {
    if (sound.current) sound.current.playbackRate = speed;
  };
  useEffect(applySpeed);

  /** Chromium finds no place in what Firefox has recorded, not even its beginning. It can only load it anew. */
  const loadAnew = (audio: HTMLAudioElement) => {
    if (audio.error?.code !== MediaError.MEDIA_ERR_NETWORK) return;
    const isPlaying = !audio.paused;
    audio.load();
    if (isPlaying) audio.play().catch(() => {});
  };

  return (
    <div ref={place} className={styles.player}>
      <div className={styles.row}>
        {isReady ? null : error || "loading voice…"}
        {address ? (
          // biome-ignore lint/a11y/useMediaCaption: its words stand below it
          <audio
            ref={sound}
            src={address}
            controls
            controlsList="nodownload noplaybackrate"
            hidden={!isReady}
            onLoadedMetadata={({ currentTarget }) => {
              applySpeed();
              setReady(true);
              findLength(currentTarget);
            }}
            onPlay={applySpeed}
            onError={({ currentTarget }) => {
              setReady(true);
              loadAnew(currentTarget);
            }}
          />
        ) : null}
        {isReady ? (
          <WordButton
            quiet={speed === 1}
            title="Playback speed"
            data-testid="voice-speed-pill"
            className={styles.speed}
            onClick={() => setStep(step + 1)}
          >
            {speed}x
          </WordButton>
        ) : null}
      </div>
      {transcript ? (
        <>
          <WordButton
            quiet
            aria-expanded={isOpen}
            data-testid="voice-transcript-toggle"
            onClick={() => setOpen(!isOpen)}
          >
            {isOpen ? "▴ Hide transcript" : "▾ Verbatim transcript"}
          </WordButton>
          {isOpen ? (
            <p dir="auto" className={styles.words} data-testid="voice-transcript-body">
              “{transcript}”
            </p>
          ) : null}
        </>
      ) : null}
    </div>
  );
}
