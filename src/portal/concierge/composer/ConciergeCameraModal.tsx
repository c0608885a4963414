/*
 * Takes one picture with the rear camera and hands it to whoever opened the dialog. The value of
 * the camera hook picks the content: "refused" leads to a fallback that points to Attach, and
 * anything else goes to the live view as its stream.
 */
import { LiveCamera, NoCamera, useRearCamera } from "../../../chat/attachments/LiveCamera";
import { Dialog } from "../../../ui/dialogs/Dialog";
import { PortalButton } from "../../../ui/primitives/PortalButton";

interface ConciergeCameraModalProps {
  /** Receives a JPEG image as a data address. */
  onCapture: (dataUrl: string) => void;
  onClose: () => void;
}

/** Photographs something for the House to look at. */
export function ConciergeCameraModal({ onCapture, onClose }: ConciergeCameraModalProps) {
  const camera = useRearCamera();
  return (
    <Dialog flush holds label="Camera · show the House" width={560} onClose={onClose}>
      {camera === "refused" ? (
        <NoCamera>
          <p>Camera unavailable on this device — use Attach to upload a photo instead.</p>
          <PortalButton small onClick={onClose}>
            Cancel
          </PortalButton>
        </NoCamera>
      ) : (
        <LiveCamera
          stream={camera}
          onCancel={onClose}
          onPicture={(dataUrl) => {
            // The picture is handed over before the close, so the opener has it by the time it
            // takes the dialog away.
            onCapture(dataUrl);
            onClose();
          }}
        />
      )}
    </Dialog>
  );
}
