/*
 * Draws a call's buttons: the bar below the stage and, for a compact window, the sheet with what
 * the bar has no room for. The small button components read the parts of the call's state that
 * they show, and pass a press on to the media or recording code or to the state itself. Which
 * panels are open is kept by the caller and comes in as open and toggle. The share, effects,
 * devices and record buttons serve both the bar and the sheet, so a change to one shows in both.
 */
import { useFocusKept } from "../../../ui/focus/useFocusKept";
import { enumerateCallDevices, flipCamera, toggleCamera, toggleMicrophone } from "../media/callMedia";
import { canShareScreen, toggleScreenShare } from "../media/screenShare";
import { stopCallRecording } from "../recording/callRecording";
import { type CallSession, useCall, useIsOver } from "../session/callState";
import { CallControlButton } from "../tiles/CallControlButton";
import styles from "./CallControls.module.css";

/** What can be open over the stage. */
export type CallPanel = "host" | "devices" | "background" | "more";

/**
 * What a button needs that opens a panel. The set is read-only because its owner replaces it
 * whole; toggle closes a panel that is open and opens one that isn't.
 */
interface ControlProps {
  call: CallSession;
  open: ReadonlySet<CallPanel>;
  toggle: (panel: CallPanel) => void;
}

function ShareButton({ call }: { call: CallSession }) {
  const sharing = useCall(call, (state) => state.sharing);
  // Stands after the hook, since React needs the same hooks in every render.
  if (!canShareScreen()) return null;
  const press = () => void toggleScreenShare(call);
  return <CallControlButton icon="screen" label="SHARE" active={sharing} aria-pressed={sharing} onClick={press} />;
}

function RecordButton({ call }: { call: CallSession }) {
  const isOn = useCall(call, (state) => state.recording === "on");
  const mayRecord = useCall(call, (state) => state.rights.can_record);
  // Whoever loses the right while recording still gets the button, as it is the way to stop. With
  // neither the right nor a running recording there is nothing to show.
  if (!mayRecord && !isOn) return null;
  // A press doesn't start a recording but moves the state to "asking". The button keeps saying
  // RECORD until the state is "on".
  const press = () => (isOn ? void stopCallRecording(call) : call.change({ recording: "asking" }));
  return <CallControlButton icon="record" label={isOn ? "STOP" : "RECORD"} rec={isOn} onClick={press} />;
}

function EffectsButton({ call, open, toggle }: ControlProps) {
  // Dimming counts as an effect of its own: mode "none" with a dim of 0.3 lights the button, also
  // while the panel is closed. A background without a dim value counts as 0.
  const isUsed = useCall(call, ({ background: { mode, dim = 0 } }) => mode !== "none" || dim > 0);
  const isOpen = open.has("background");
  return (
    <CallControlButton
      icon="sparkle"
      label="EFFECTS"
      active={isOpen || isUsed}
      aria-expanded={isOpen}
      onClick={() => toggle("background")}
    />
  );
}

function DevicesButton({ call, open, toggle }: ControlProps) {
  const audioOnly = useCall(call, (state) => state.audioOnly);
  const isOpen = open.has("devices");
  const press = () => {
    // Not awaited, so the panel opens at once and the devices may come in after it. The press that
    // closes the panel asks for them as well.
    void enumerateCallDevices(call);
    toggle("devices");
  };
  // Also lit with the panel closed while the call is audio only, so the member can see where that
  // was chosen.
  return (
    <CallControlButton
      icon="sliders"
      label="DEVICES"
      active={isOpen || audioOnly}
      aria-expanded={isOpen}
      onClick={press}
    />
  );
}

function FlipButton({ call }: { call: CallSession }) {
  const camOff = useCall(call, (state) => state.camOff);
  const isRear = useCall(call, (state) => state.facing === "environment");
  // With the camera off there is no picture to turn round.
  if (camOff) return null;
  const press = () => void flipCamera(call);
  return <CallControlButton icon="flip" label="FLIP CAM" active={isRear} aria-pressed={isRear} onClick={press} />;
}

interface MoreSheetProps extends ControlProps {
  /** What is chosen there takes its place. */
  onChosen: () => void;
  /**
   * Chooses the sign and the word of the view button, which name the view that a press leads to:
   * in the gallery it says SPEAKER.
   */
  isGallery: boolean;
  /** Absent while there is nobody to see in another way. */
  onView?: () => void;
}

/** What has no room in a phone's bar. */
export function MoreSheet({ isGallery, onView, onChosen, ...control }: MoreSheetProps) {
  const { call } = control;
  // A press reaches its button first and then bubbles up to the sheet, whose handler closes it.
  // DEVICES thus opens its panel and puts away the sheet in one press. A button that stopped the
  // event from bubbling would leave the sheet open.
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: its buttons are what is pressed
    <div className={styles.more} onClick={onChosen}>
      {onView && (
        <CallControlButton
          icon={isGallery ? "speaker" : "grid"}
          label={isGallery ? "SPEAKER" : "GALLERY"}
          active={isGallery}
          onClick={onView}
        />
      )}
      <ShareButton call={call} />
      <EffectsButton {...control} />
      <DevicesButton {...control} />
      <FlipButton call={call} />
      <RecordButton call={call} />
    </div>
  );
}

function MicrophoneButton({ call }: { call: CallSession }) {
  const muted = useCall(call, (state) => state.muted);
  // The icon shows how things are, the label what a press will do: a muted microphone has the sign
  // "mic-off" and the word UNMUTE.
  return (
    <CallControlButton
      icon={muted ? "mic-off" : "mic"}
      label={muted ? "UNMUTE" : "MUTE"}
      active={muted}
      onClick={() => toggleMicrophone(call)}
    />
  );
}

function CameraButton({ call }: { call: CallSession }) {
  const camOff = useCall(call, (state) => state.camOff);
  return (
    <CallControlButton
      icon={camOff ? "cam-off" : "cam"}
      label={camOff ? "START CAM" : "CAMERA"}
      active={camOff}
      onClick={() => void toggleCamera(call)}
    />
  );
}

interface CallControlsProps extends ControlProps {
  isCompact: boolean;
  onLeave: () => void;
}

/** The bar below the stage. */
export function CallControls({ isCompact, onLeave, ...control }: CallControlsProps) {
  const { call, open, toggle } = control;
  const unread = useCall(call, (state) => state.unreadChat);
  const panel = useCall(call, (state) => state.panel);
  const isRecording = useCall(call, (state) => state.recording === "on");
  // Read here as well, because in a compact window the share and record buttons are hidden in the
  // sheet. MORE then lights up in their place, and shows the recording mark only while the sheet
  // is closed.
  const isSharing = useCall(call, (state) => state.sharing);
  const isMore = open.has("more");
  // An empty panel means closed and "chat" has its own button, so any other value, such as
  // "transcript", belongs to the copilot.
  const isCopilot = panel !== "" && panel !== "chat";
  const isOver = useIsOver(call);
  // Microphone, camera and the panel buttons leave the bar when the call is over, and one of them
  // may have the focus. The bar itself can take it, thanks to its tabIndex of -1.
  const bar = useFocusKept<HTMLDivElement>(isOver);
  // CHAT opens the chat and clears the unread count in one change; pressed again it leaves the
  // chat open. COPILOT does toggle, and from the chat it goes to the transcript. Once the call is
  // over these two and LEAVE are what remains.
  return (
    // The copilot covers it in a small window, where nobody would see what a key presses.
    <div
      ref={bar}
      tabIndex={-1}
      role="toolbar"
      aria-label="Call"
      className={styles.bar}
      inert={isCompact && panel !== ""}
    >
      {!isOver && (
        <>
          <MicrophoneButton call={call} />
          <CameraButton call={call} />
        </>
      )}
      {!isOver && !isCompact && (
        <>
          <ShareButton call={call} />
          <EffectsButton {...control} />
          <DevicesButton {...control} />
          <RecordButton call={call} />
        </>
      )}
      <CallControlButton
        icon="chat"
        label={unread > 0 ? `CHAT (${unread})` : "CHAT"}
        active={panel === "chat"}
        aria-expanded={panel === "chat"}
        onClick={() => call.change({ panel: "chat", unreadChat: 0 })}
      />
      <CallControlButton
        icon="copilot"
        label="COPILOT"
        active={isCopilot}
        aria-expanded={isCopilot}
        onClick={() => call.change({ panel: isCopilot ? "" : "transcript" })}
      />
      {!isOver && isCompact && (
        <CallControlButton
          icon="more"
          label="MORE"
          active={isMore || isRecording || isSharing}
          rec={isRecording && !isMore}
          aria-expanded={isMore}
          onClick={() => toggle("more")}
        />
      )}
      <CallControlButton icon="leave" label="LEAVE" danger onClick={onLeave} />
    </div>
  );
}
