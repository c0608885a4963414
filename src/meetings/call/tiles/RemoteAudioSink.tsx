import { useEffect, useRef } from "react";

interface RemoteAudioSinkProps {
  stream: MediaStream;
  /** The output device; "" is the default one. */
  speaker: string;
}

/** Somebody's sound. Their tile is silent, for it comes and goes with the layout. */
export function RemoteAudioSink({ stream, speaker }: RemoteAudioSinkProps) {
  const element = useRef<HTMLAudioElement>(null);
  useEffect(() => {
    const audio = element.current;
    if (!audio) return;
    audio.srcObject = stream;
    void audio.play().catch(() => {});
    return () => {
      audio.srcObject = null;
    };
  }, [stream]);
  useEffect(() => {
    void element.current?.setSinkId?.(speaker).catch(() => {});
  }, [speaker]);
  // biome-ignore lint/a11y/useMediaCaption: a call's speech is written down by its copilot
  return <audio ref={element} autoPlay hidden />;
}
