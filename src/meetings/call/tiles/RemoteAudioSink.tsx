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
    const play = () => void audio.play().catch(() => {});
    play();
    // Some browsers let nothing sound until the member has pressed something.
    const pressed = new AbortController();
    document.addEventListener("click", play, { once: true, signal: pressed.signal });
    return () => {
      pressed.abort();
      audio.srcObject = null;
    };
  }, [stream]);
  useEffect(() => {
    void element.current?.setSinkId?.(speaker).catch(() => {});
  }, [speaker]);
  // biome-ignore lint/a11y/useMediaCaption: a call's speech is written down by its copilot
  return <audio ref={element} autoPlay hidden />;
}
