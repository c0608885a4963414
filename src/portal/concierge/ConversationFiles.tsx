import { useSyncExternalStore } from "react";
import { ChatFilesPanel } from "../../chat/exports/ChatFilesPanel";
import { exportChatPDF } from "../../chat/exports/transcriptDownloads";
import type { AiSurface } from "../../chat/stream/aiStreamTypes";
import { Dialog } from "../../ui/Dialog";
import { PortalButton } from "../../ui/primitives/PortalButton";
import type { ThreadMessages } from "../state/threadMessages";
import styles from "./ConversationFiles.module.css";
import { conversationTranscript } from "./conversationTranscript";

const TITLE = "Concierge";

interface ConversationFilesProps {
  messages: ThreadMessages;
  clientName: string;
  surface: AiSurface;
  onClose: () => void;
}

/** Takes the conversation out of the terminal: to the printer, as a file, or into the vault. */
export function ConversationFiles({ messages, clientName, surface, onClose }: ConversationFilesProps) {
  // The beginning of a long conversation may still be arriving; each part of it makes a fresh panel, which takes it in.
  const [oldest] = useSyncExternalStore(messages.onList, messages.ids);

  const transcript = () => conversationTranscript(messages, clientName);

  return (
    <Dialog flush label="Save or export conversation" title={TITLE} width={640} onClose={onClose}>
      <ChatFilesPanel key={oldest} transcript={transcript} title={TITLE} source={surface} />
      <div className={styles.choices}>
        <PortalButton disabled={!oldest} onClick={() => exportChatPDF(transcript(), { title: TITLE })}>
          Print
        </PortalButton>
      </div>
    </Dialog>
  );
}
