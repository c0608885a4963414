import { useState } from "react";
import { useAction } from "../../session/actions/useAction";
import { getStoredToken } from "../../session/sessionStore";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { pause } from "../../shell/pause";
import { PanelHead } from "../../ui/panels/PanelHead";
import { ErrorStrip, NoticeStrip } from "../../ui/primitives/ErrorStrip";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { SaveToVaultDialog } from "../../vault/documents/SaveToVaultDialog";
import { NOTICED_MS } from "../thread/readOut";
import styles from "./ChatFilesPanel.module.css";
import type { ChatExportRow } from "./chatTranscript";
import { exportChatServer, type ServerExportFormat } from "./transcriptDownloads";
import { chatContent } from "./transcriptFiling";

const FORMATS: readonly ServerExportFormat[] = ["pdf", "docx", "xlsx"];

interface ChatFilesPanelProps {
  /** Asked once: the panel keeps the conversation as it was when it opened. Undefined while it hasn't been read. */
  transcript: () => readonly ChatExportRow[] | undefined;
  title?: string;
  /** The surface that the conversation was held on, by name or as a record of its own. */
  source: string | Record<string, unknown>;
}

/** Takes a conversation out of the chat: as a file, or into the vault. */
export function ChatFilesPanel({ transcript, title = "Chat transcript", source }: ChatFilesPanelProps) {
  const [read] = useState(transcript);
  const rows = read ?? [];
  const { run, busy, told } = useAction();
  const [saving, setSaving] = useState(false);
  const [saved, setSaved] = useState("");
  const disabled = busy || rows.length === 0;

  const exportAs = (format: ServerExportFormat) =>
    run(async () => {
      await exportChatServer(API_BASE_URL, getStoredToken(), format, rows, { title });
    }, "The export failed. Please retry.");

  return (
    <section className={styles.panel}>
      <PanelHead title="Save or export conversation" />
      {read ? (
        <p>
          {rows.length} messages selected from this conversation. Choose a format or review a Vault destination before
          saving.
        </p>
      ) : null}
      <div className={styles.choices}>
        {FORMATS.map((format) => (
          <PortalButton key={format} disabled={disabled} onClick={() => exportAs(format)}>
            Export {format.toUpperCase()}
          </PortalButton>
        ))}
        <PortalButton disabled={disabled} onClick={() => setSaving(true)}>
          Save to Vault
        </PortalButton>
      </div>
      <ErrorStrip>{told.error}</ErrorStrip>
      <NoticeStrip>
        {!read
          ? "The messages of this conversation have not been read yet."
          : rows.length > 0
            ? saved
            : "There are no messages to export in this conversation."}
      </NoticeStrip>
      <SaveToVaultDialog
        open={saving}
        onClose={() => setSaving(false)}
        onSaved={({ name, id }) => {
          // Firefox doesn't read out what changes in the same step as the dialog above it closes.
          void pause(NOTICED_MS).then(() => setSaved(`Saved as ${name} · ${id}`));
        }}
        defaultName={title}
        title={title}
        source={typeof source === "string" ? { surface: source } : source}
        buildContent={(format) => chatContent(format, rows, { title })}
      />
    </section>
  );
}
