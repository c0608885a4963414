/*
 * Lets the member choose microphone, camera and speaker, flip the camera and go audio only. One
 * mixed list of devices comes from the call's state, and each DeviceList picks its own kind from
 * it. Microphone and camera go through callMedia, which opens the device and writes the outcome
 * back to the state that is read here; a speaker is just noted in the state.
 */
import { SelectField } from "../../../ui/fields/Field";
import { SpacedLabel } from "../../../ui/primitives/SpacedLabel";
import { WordButton } from "../../../ui/primitives/WordButton";
import styles from "../screen/CallPanel.module.css";
import { type CallSession, useCall } from "../session/callState";
import { flipCamera, selectCamera, switchMicrophone, toggleAudioOnly } from "./callMedia";

interface DeviceListProps {
  kind: MediaDeviceKind;
  label: string;
  /** Before each device's name; and what stands for one that has none. */
  beginning: string;
  otherwise: string;
  devices: readonly MediaDeviceInfo[];
  /**
   * A device's id; callMedia empties it when the microphone or camera in use is lost.
   */
  chosen: string;
  onChoose: (id: string) => void;
}

function DeviceList({ kind, label, beginning, otherwise, devices, chosen, onChoose }: DeviceListProps) {
  // Browsers withhold names until permission is given. The number counts within one kind, since
  // the filter runs first: a second nameless camera is "Camera 2" even after three microphones.
  const options = devices
    .filter((device) => device.kind === kind)
    .map((device, at) => ({
      value: device.deviceId,
      label: device.label ? `${beginning}: ${device.label}` : `${otherwise} ${at + 1}`,
    }));
  if (options.length === 0) return null;
  return (
    <div className={styles.select}>
      <SelectField
        label={label}
        labelHidden
        options={options}
        value={chosen}
        onChange={({ target }) => onChoose(target.value)}
      />
    </div>
  );
}

/** Which devices the call uses. */
export function DevicesPanel({ call, isCompact }: { call: CallSession; isCompact: boolean }) {
  const devices = useCall(call, (state) => state.devices);
  const microphone = useCall(call, (state) => state.microphone);
  const camera = useCall(call, (state) => state.camera);
  const speaker = useCall(call, (state) => state.speaker);
  // Switching it off also turns the camera on again if that is off, by way of toggleCamera.
  const audioOnly = useCall(call, (state) => state.audioOnly);
  // Follows the last flip that succeeded; choosing a camera from the list leaves `facing` as it
  // was.
  const isRear = useCall(call, (state) => state.facing === "environment");
  // Hides the flip button, because a flip ends in takeCamera, which sets camOff to false: it would
  // turn on a camera that the member had turned off.
  const camOff = useCall(call, (state) => state.camOff);
  return (
    <section aria-label="Devices" className={styles.panel}>
      <SpacedLabel>DEVICES</SpacedLabel>
      <div className={styles.row}>
        <DeviceList
          kind="audioinput"
          label="Microphone device"
          beginning="Mic"
          otherwise="Microphone"
          devices={devices}
          chosen={microphone}
          onChoose={(id) => void switchMicrophone(call, id)}
        />
        <DeviceList
          kind="videoinput"
          label="Camera device"
          beginning="Cam"
          otherwise="Camera"
          devices={devices}
          chosen={camera}
          onChoose={(id) => void selectCamera(call, id)}
        />
        {"setSinkId" in HTMLMediaElement.prototype && (
          <DeviceList
            kind="audiooutput"
            label="Speaker output device"
            beginning="Speaker"
            otherwise="Output"
            devices={devices}
            chosen={speaker}
            onChoose={(id) => call.change({ speaker: id })}
          />
        )}
        {isCompact && !camOff && (
          <WordButton aria-pressed={isRear} onClick={() => void flipCamera(call)}>
            ⟲ FLIP CAM
          </WordButton>
        )}
        <WordButton aria-pressed={audioOnly} onClick={() => void toggleAudioOnly(call)}>
          {audioOnly ? "✓ AUDIO ONLY" : "AUDIO ONLY"}
        </WordButton>
      </div>
    </section>
  );
}
