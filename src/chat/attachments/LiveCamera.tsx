import { type ReactNode, useEffect, useRef, useState } from "react";
import { canvasReadsTrue } from "../../shell/canvasReadsTrue";
import { useFocusWhen } from "../../ui/focus/useFocusWhen";
import { PortalButton } from "../../ui/primitives/PortalButton";
import styles from "./CameraModal.module.css";
import { videoFrame } from "./jpegPicture";

/** The rear camera's picture while the view is open; null until it is there, "refused" when there is none. */
export function useRearCamera(): MediaStream | "refused" | null {
  const [camera, setCamera] = useState<MediaStream | "refused" | null>(null);
  useEffect(() => {
    let stream: MediaStream | undefined;
    let isOpen = true;
    const release = () => {
      for (const track of stream?.getTracks() ?? []) track.stop();
    };
    const start = async () => {
      // A frame is taken by way of a canvas.
      if (!canvasReadsTrue()) return setCamera("refused");
      try {
        stream = await navigator.mediaDevices.getUserMedia({ video: { facingMode: "environment" } });
        if (isOpen) setCamera(stream);
        else release();
      } catch {
        if (isOpen) setCamera("refused");
      }
    };
    void start();
    return () => {
      isOpen = false;
      release();
    };
  }, []);
  return camera;
}

/** Stands where the picture would be. */
export const NoCamera = ({ children }: { children: ReactNode }) => <div className={styles.unavailable}>{children}</div>;

interface LiveCameraProps {
  stream: MediaStream | null;
  onPicture: (dataUrl: string) => void;
  onCancel: () => void;
}

/** What the camera sees, and the way to keep it. */
export function LiveCamera({ stream, onPicture, onCancel }: LiveCameraProps) {
  const video = useRef<HTMLVideoElement>(null);
  // Before its first frame the camera would give a black picture.
  const [isLive, setIsLive] = useState(false);
  const capture = useFocusWhen<HTMLButtonElement>(isLive);
  useEffect(() => {
    if (video.current) video.current.srcObject = stream;
  }, [stream]);

  return (
    <div className={styles.view}>
      <video
        ref={video}
        autoPlay
        muted
        playsInline
        className={styles.picture}
        aria-label="What the camera sees"
        onLoadedData={() => setIsLive(true)}
      />
      <footer className={styles.buttons}>
        <PortalButton onClick={onCancel}>Cancel</PortalButton>
        <PortalButton
          ref={capture}
          primary
          disabled={!isLive}
          onClick={() => {
            if (video.current) onPicture(videoFrame(video.current));
          }}
        >
          Capture
        </PortalButton>
      </footer>
    </div>
  );
}
