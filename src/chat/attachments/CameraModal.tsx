import { type ChangeEvent, useRef, useState } from "react";
import { Dialog } from "../../ui/dialogs/Dialog";
import { useFocusWhen } from "../../ui/focus/useFocusWhen";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { PortalButton } from "../../ui/primitives/PortalButton";
import styles from "./CameraModal.module.css";
import { chipLook } from "./chipLook";
import { pictureAsJpeg } from "./jpegPicture";
import { LiveCamera, NoCamera, useRearCamera } from "./LiveCamera";

interface CameraModalProps {
  /** Receives a JPEG image as a data address. */
  onCapture: (dataUrl: string) => void;
  onClose: () => void;
}

/** Photographs a page or an object. */
export function CameraModal({ onCapture, onClose }: CameraModalProps) {
  const camera = useRearCamera();
  const hand = (picture: string) => {
    onCapture(picture);
    onClose();
  };
  return (
    <div style={{ display: "contents", ...chipLook }}>
      <Dialog flush label="Camera" width={720} className={styles.camera} onClose={onClose}>
        {camera === "refused" ? (
          <DeviceCamera onPicture={hand} onCancel={onClose} />
        ) : (
          <LiveCamera stream={camera} onPicture={hand} onCancel={onClose} />
        )}
      </Dialog>
    </div>
  );
}

interface CameraViewProps {
  onPicture: (dataUrl: string) => void;
  onCancel: () => void;
}

/** Where the page may not use the camera, the device's own takes the picture. */
function DeviceCamera({ onPicture, onCancel }: CameraViewProps) {
  const chooser = useRef<HTMLInputElement>(null);
  const takePhoto = useFocusWhen<HTMLButtonElement>(true);
  const [error, setError] = useState("");
  const onChosen = async ({ target }: ChangeEvent<HTMLInputElement>) => {
    const file = target.files?.[0];
    target.value = "";
    if (!file) return;
    try {
      onPicture(await pictureAsJpeg(file));
    } catch {
      setError("That picture could not be read. Please take it again.");
    }
  };
  return (
    <div className={styles.view}>
      <NoCamera>
        <p>Camera unavailable — allow camera access or take a photo via device camera.</p>
        <PortalButton ref={takePhoto} primary onClick={() => chooser.current?.click()}>
          TAKE PHOTO VIA DEVICE CAMERA
        </PortalButton>
        <input ref={chooser} type="file" accept="image/*" capture="environment" hidden onChange={onChosen} />
        <ErrorStrip>{error}</ErrorStrip>
      </NoCamera>
      <footer className={styles.buttons}>
        <PortalButton onClick={onCancel}>CANCEL</PortalButton>
      </footer>
    </div>
  );
}
